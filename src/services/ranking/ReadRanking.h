#pragma once
#include "services/ranking/KVRaninSDK.h"

namespace Korvo {
// The rows of an answer of the service; none if it is no such answer, or only a part of one.
KVRaninSDK::Rows ReadRanking(const std::string& bytes);
}  // namespace Korvo
