#include "app/Touch.h"

Task<> Touch(void (*how)(int finger, glm::vec2 at), int finger, glm::vec2 at) {
  how(finger, at);
  co_return;
}
