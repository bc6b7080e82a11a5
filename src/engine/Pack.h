#pragma once
#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// One file with everything the game is made of, mapped into memory. Entries have names with folders:
//   table/cfg_talent   layout/level_3   template/UIMessageBox   picture/index   page/0   font/latin   sound/click
// What Find answers stays valid until the pack is closed; any thread may ask. A file with damage in its index or in a
// small entry is refused as a whole when it is opened; a large compressed entry then reads as absent with one log line.
class Pack {
 public:
  Pack();
  ~Pack();
  Pack(Pack&&) noexcept;
  Pack& operator=(Pack&&) noexcept;

  // Empty on success, otherwise one sentence that says what is wrong and what to do.
  std::string Open(const std::string& path);

  // What the other one holds is found in place of our own.
  void Cover(Pack newer);

  // A phone begins with the first part of the game and fetches the others while it is played. The first one names them
  // in the entry LATER, a line each: its file, then all that it holds.
  static constexpr std::string_view LATER = "later";
  bool IsComing(std::string_view name) const;  // it lies in one that is not here yet
  // The path of the next such one, beside our own: if possible one that holds something of `wanted`, else the first.
  // Empty if all are here.
  std::string NextPart(std::span<const std::string> wanted = {}) const;

  bool Contains(std::string_view name) const;
  std::span<const std::byte> Find(std::string_view name) const;  // empty if there is none
  std::string_view FindText(std::string_view name) const;
  // For what is large and needed once, such as a page of pixels: nothing of it stays in memory. False if there is no
  // sound entry of exactly that size.
  bool ReadInto(std::string_view name, std::span<std::byte> to) const;
  std::vector<std::string_view> Names(std::string_view prefix) const;  // sorted

 private:
  friend class PackReader;
  struct Impl;
  std::unique_ptr<Impl> _impl;
};

// The pack of the running game.
Pack& GamePack();

// ReadInto in steps of some 100 KB. The pack and the place that it is read to stay there until the end.
class PackReader {
 public:
  PackReader(const Pack& pack, std::string_view name, std::span<std::byte> to);
  ~PackReader();
  bool Next();                                // false once there is nothing more to do
  std::size_t Done() const { return _done; }  // bytes that are there
  bool IsSound() const { return _isSound; }   // in the end

 private:
  struct Stream;
  std::string _name;
  std::span<const std::byte> _from;  // what is left to read
  std::span<std::byte> _to;
  std::size_t _done = 0;
  std::unique_ptr<Stream> _stream;  // unpacks it, until all is done
  bool _isSound = false;
};

struct PackEntry {
  std::string name;
  std::vector<std::byte> bytes;
  bool compressed = false;  // the bytes come from Compress()
};
std::vector<std::byte> Compress(std::span<const std::byte> bytes, int level = 3);
// Writes a pack beside its place and renames it, so that a running game never sees half of one.
std::string WritePack(const std::string& path, std::vector<PackEntry> entries);  // empty on success
