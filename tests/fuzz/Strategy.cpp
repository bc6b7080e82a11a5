// What the studio sends from afar: a strategy, ad units, links and packets of time.
#include "engine/Json.h"
#include "services/actions/Support.h"
#include "services/strategy/Cipher.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPSNode.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUNtpTimeAsync.h"
#include "services/time/KVUTime.h"

using namespace Korvo;

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
  const std::string text(reinterpret_cast<const char*>(data), size);
  KVUNtpTimeAsync::Read({data, size});
  KVUTime::GetUTCTimeByDate(text);
  KVOPSLoopType::GetOPSInitTime(true, text);
  Decrypt(text, "key");
  Support::GetDeeplinkParameter(text);
  getWeightItem(ParseDic(text));
  KVOPSCondition::AnalyzingCondition(text);
  if (auto strategy = FromJson<KVOPStrategyModel>(text)) {
    KVOAutoCheckout::Check(*strategy);
    KVOPStrategy::Instance().Use(std::move(*strategy));
    for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode()) KVOPSNode().GetOPSItem(node.NODE);
  }
  return 0;
}
