#include "engine/Device.h"

#include <emscripten.h>

extern "C" {
void TellLanguage(char* to, std::size_t room);
void TellSystem(char* to, std::size_t room);
void TellCopied(char* to, std::size_t room);
int PageMemory();
void CopyText(const char* text);
bool OpenAddress(const char* address);
void UnsafeEdges(float* edges);
}

static std::string Ask(void (*tell)(char* to, std::size_t room)) {
  char text[10'000] = "";
  tell(text, sizeof text);
  return text;
}

std::string Device::Language() { return Ask(TellLanguage); }
std::string Device::System() { return Ask(TellSystem); }
int Device::Memory() { return PageMemory(); }
bool Device::HasThreads() { return true; }  // the browser draws, not this page
double Device::Uptime() { return emscripten_get_now() / 1000; }

void Device::Copy(const std::string& text) { CopyText(text.c_str()); }
std::string Device::Copied() { return Ask(TellCopied); }
bool Device::OpenPage(const std::string& address) { return OpenAddress(address.c_str()); }

Edges Device::Unsafe() {
  float edges[4];
  UnsafeEdges(edges);
  return {edges[0], edges[1], edges[2], edges[3]};
}
