#pragma once
#include <functional>

#include "engine/Task.h"

namespace Korvo {
// What the device tells the services by itself, and the questions it asks the player when he begins: consent first,
// then whether he may be told things while he is away.
class Startup {
 public:
  static void Listen();
  static Task<> AskForConsent();
  // Once, when all is asked, or after 20 seconds. Who comes later hears nothing.
  static void AddPermissionListener(std::function<void()> heard);
};
}  // namespace Korvo
