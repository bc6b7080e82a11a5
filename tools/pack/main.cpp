#include "engine/Log.h"

int main() {
  Log::Info("pack");
  return 0;
}
