#pragma once
#include <cstddef>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Pack.h"

// Where a problem lies. Line and column count from 1; without them the whole file is meant.
struct Place {
  std::string file;  // below the content folder
  int line = 0, column = 0;
};

// What the steps of the packer share. They run one after the other in the order of main.cpp; inside a step every
// function here may be called from several threads.
class Packer {
 public:
  using Bytes = std::vector<std::byte>;

  Packer(std::filesystem::path content, std::filesystem::path packages, std::filesystem::path memory);

  const std::filesystem::path content;   // what people edit
  const std::filesystem::path packages;  // npm packages by name: packages / "@fontsource/fredoka"

  // Files of a folder and all folders in it, below the content folder and sorted: Files("templates", ".xml").
  std::vector<std::string> Files(const std::string& folder, std::string_view ending) const;
  std::string Read(const std::string& file);  // reports what cannot be read

  void Add(PackEntry entry);
  // One problem with the content. All of them are printed at the end, and no pack is written.
  void Report(const Place& place, std::string reason);

  // Names that one content file gives and another uses, whichever step comes first. The kind is what a field's type
  // refers to: "Picture", "Text", "Template", "Sound", "PropCfg". A name that nobody defined is a problem.
  // Define answers false if somebody did before.
  bool Define(std::string_view kind, std::string_view name);
  void Refer(std::string_view kind, std::string_view name, const Place& place);
  // A name that somebody will define later and that may be used until then.
  void Await(std::string_view kind, std::string_view name, const Place& place);

  // What `make` answered in an earlier run for the same key, or its answer now. The key holds all that the result
  // depends on, and MADE_BY for the code of `make` (CMakeLists.txt). Where that fails it answers nothing.
  std::optional<Bytes> Remember(std::string_view key, const std::function<std::optional<Bytes>()>& make);
  // Calls work(0) to work(count - 1) on all cores and answers when the last one is done.
  void Each(std::size_t count, const std::function<void(std::size_t)>& work);

  // The end: writes the pack, or answers all problems, one a line and sorted by place.
  std::string Write(const std::string& path);

 private:
  struct Problem {
    Place place;
    std::string reason;
  };
  struct Use {
    std::string kind, name;
    Place place;
  };

  std::filesystem::path _memory;
  std::mutex _guard;
  std::vector<PackEntry> _entries;
  std::vector<Problem> _problems;
  std::map<std::string, std::set<std::string, std::less<>>, std::less<>> _defined;
  std::vector<Use> _uses, _awaited;
};

// The place of a character of a file's text.
Place PlaceIn(const std::string& file, std::string_view text, std::size_t offset);
Packer::Bytes BytesOf(std::string_view text);
