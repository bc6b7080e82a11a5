#include "engine/Object.h"

namespace Korvo {
class GmRow;
class KVUIGm;
}  // namespace Korvo

// Components of the services that templates may name.
constexpr ClassEntry SERVICES_CLASSES[] = {Class<Korvo::GmRow>, Class<Korvo::KVUIGm>};

std::span<const ClassEntry> ServicesClasses() { return SERVICES_CLASSES; }
