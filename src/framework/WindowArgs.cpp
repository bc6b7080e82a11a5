#include "framework/WindowArgs.h"

#include "engine/Log.h"

void WindowArgs::TellWrongKind(std::size_t index, std::string_view wanted) {
  Log::Error("a window was opened with another argument {0} than the {1} it reads", index, wanted);
}
