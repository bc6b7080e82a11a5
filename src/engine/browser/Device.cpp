#include "engine/Device.h"

#include <emscripten.h>

double Device::Uptime() { return emscripten_get_now() / 1000; }
