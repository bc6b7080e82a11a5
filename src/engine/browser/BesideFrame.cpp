#include "engine/BesideFrame.h"

const std::launch BESIDE = std::launch::deferred;
