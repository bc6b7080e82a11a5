#pragma once
#include "engine/Fields.h"
#include "engine/Task.h"

// Newer tables and maps than those the game came with. A catalogue names them:
//
//   {"version": "1.0.0", "files": [{"name": "winter.pack", "size": 81234, "sha256": "9f86d0..."}]}
//
// - The files lie beside the catalogue. Those that are not here yet are fetched and kept.
// - Nothing is used before its size and sum are right, it holds only tables and maps, and the game can read them. A
//   catalogue for another version counts for nothing.
// - Without an answer the catalogue of last time holds, so who is offline plays with what he has. A new one is kept
//   only when all its files have come.
//
//   pack --update PACK FOLDER     writes both for the tables and maps of a pack
struct ContentFile {
  std::string name;
  std::int64_t size = 0;
  std::string sha256;
  FIELDS(name, size, sha256)

  ContentFile() = default;
  ContentFile(std::string fileName, const std::string& bytes);
};
struct ContentCatalogue {
  std::string version;
  std::vector<ContentFile> files;
  FIELDS(version, files)
};

class UpdateAA {
 public:
  // Its address, and the folder where the files are kept. Without one there is nothing to update.
  inline static std::string Catalogue, Folder;

  Task<bool> DoUpdate();  // false if something is missing that the catalogue names: then nothing is used
  static bool UseKept();  // what came last time; false if that is nothing
  float Progress() const { return _progress; }  // 0 to 1, 0 while nothing has come

 private:
  Task<bool> Fetch(std::vector<ContentFile> files);  // beside those in use; false if one does not come whole
  float _progress = 0;
};
