#include "engine/MappedFile.h"

#include <emscripten.h>

#include <cstdlib>

#include "engine/Engine.h"
#include "engine/Pack.h"

extern "C" const std::byte* TakeFile(const char* path, std::size_t* size);

MappedFile::MappedFile(const std::string& path) {
  std::size_t size = 0;
  if (const std::byte* start = TakeFile(path.c_str(), &size)) _bytes = {start, size};
}
MappedFile::~MappedFile() { std::free(const_cast<std::byte*>(_bytes.data())); }

// The page calls it between two frames, whenever it has fetched the next part of the pack.
extern "C" EMSCRIPTEN_KEEPALIVE void PartIsHere() {
  if (std::string problem = Engine::AddContent(GamePack().NextPart()); !problem.empty()) Log::Error("{0}", problem);
}
