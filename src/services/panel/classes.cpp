/*
 * Gathers the components of the services in one table, fixed when the program is built, and hands
 * it out as a span. A new component needs a declaration above and an entry in the table.
 */
#include "engine/Object.h"

namespace Korvo {
class KVLongPressButton;
class KVUIAdLoading;
class KVUIAttribute;
class KVUIAttributes;
class KVUIGatekeeperSV;
class KVUIGm;
class KVUILogLine;
class KVUILogSV;
class KVUILogTags;
class KVUIOPSSV;
class KVUIPush;
class KVUIPushRecord;
class KVUISegment;
class KVUITestAd;
class KVUIVibratorSV;
}  // namespace Korvo

// Components of the services that templates may name.
constexpr ClassEntry SERVICES_CLASSES[] = {
    Class<Korvo::KVLongPressButton>, Class<Korvo::KVUIAdLoading>,    Class<Korvo::KVUIAttribute>,
    Class<Korvo::KVUIAttributes>,    Class<Korvo::KVUIGatekeeperSV>, Class<Korvo::KVUIGm>,
    Class<Korvo::KVUILogLine>,       Class<Korvo::KVUILogSV>,        Class<Korvo::KVUILogTags>,
    Class<Korvo::KVUIOPSSV>,         Class<Korvo::KVUIPush>,         Class<Korvo::KVUIPushRecord>,
    Class<Korvo::KVUISegment>,       Class<Korvo::KVUITestAd>,       Class<Korvo::KVUIVibratorSV>};

// The span points into the static table, so it stays valid for the whole run and takes its length
// from the array.
std::span<const ClassEntry> ServicesClasses() { return SERVICES_CLASSES; }
