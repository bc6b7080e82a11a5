#include "engine/Device.h"

#include <chrono>

static double SystemTime() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
static double ahead = 0;  // of the system

double Device::Time() { return SystemTime() + ahead; }
void Device::SetTime(double time) { ahead = time - SystemTime(); }
