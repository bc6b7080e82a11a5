// The small language of the strategy, and what else others tell the services as a text: points in time, packets of it.
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/time/KVUNtpTimeAsync.h"
#include "services/time/KVUTime.h"

using namespace Korvo;

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
  static_cast<ProfileRecord&>(KVDUserData::GetInstance()) = {};
  const std::string text(reinterpret_cast<const char*>(data), size);
  KVUNtpTimeAsync::Read({data, size});
  KVUTime::GetUTCTimeByDate(text);
  KVOPSLoopType::GetOPSInitTime(true, text);
  KVOPSLoopType::GetOPSNextTime(false, 1'710'000'000, text);
  getWeightItem(ParseDic(text));
  KVOPSCondition::AnalyzingCondition(text);
  KVOPSUserPortrait::Instance().SetUserPortraitByFormat(text);
  KVOPSUserPortrait::Instance().SetUserPortraitByFormat(ParseMathDic(text));
  KVOPSCondition::AnalyzingCondition(text);  // of what it has become
  return 0;
}
