#include "engine/Log.h"

int main() {
  Log::Info("Hearthwall");
  return 0;
}
