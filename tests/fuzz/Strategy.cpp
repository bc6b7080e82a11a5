// The studio's own documents from afar: a strategy, which then decides and acts, ad units, and a link that opened the
// game.
#include "engine/Json.h"
#include "services/actions/AdUnits.h"
#include "services/actions/KVDeepLinkNew.h"
#include "services/actions/KVOPSEvent.h"
#include "services/actions/KVOPSItem.h"
#include "services/actions/KVOPushMgr.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLvList.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

using namespace Korvo;

// Check only looks at the strategy and so comes before Use, which takes it over by move.
static void Live(KVOPStrategyModel strategy) {
  KVOAutoCheckout::Check(strategy);
  KVOPStrategy::Instance().Use(std::move(strategy));
  // The second pass meets the same strategy a day later, with whatever the first one left in the
  // profile and the singletons.
  for (int day = 0; day < 2; ++day) {
    for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode())
      if (auto choice = KVOPSNode().GetOPSItem(node.NODE)) {
        KVOPSItem item(std::move(*choice));
        item.ActionShow();
        item.ActionClick();
      }
    const Table event{{"event_name", "lv_complete"}, {"lv", 3}};
    KVOPSEvent::TrackEvent(event);
    KVOPSABTest::ABTest(event);
    KVDEvent::Instance().SendAllEvent();
    KVOPSLvList::GetLvSuffix(7);
    for (const KVOPSPushModel& push : KVOPStrategy::Instance().GetPushList()) KVOPushMgr::GetStartSeconds(push);
    // The capture reads the old clock once, while the new one is being made, so it holds a fixed
    // number: 1'710'000'000 becomes 1'710'086'400. Asking deviceClock inside the body would make
    // the clock call itself.
    KVUTime::Instance().deviceClock = [now = KVUTime::Instance().deviceClock() + 86'400] { return now; };
  }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
  // The singletons outlive a run, and Live leaves the clock two days ahead, so clock and profile
  // are set back before anything reads them.
  KVUTime::Instance().deviceClock = [] { return 1'710'000'000; };
  static_cast<ProfileRecord&>(KVDUserData::GetInstance()) = {};
  const std::string text(reinterpret_cast<const char*>(data), size);
  KVDeepLinkNew::GetDeeplinkParameter(text);
  StandIn::Instance().onlineConfig["ad_units"] = text;
  StandIn::Instance().language = "de-DE";
  AdUnits::InitMultiAdUnits();
  if (auto strategy = FromJson<KVOPStrategyModel>(text)) Live(std::move(*strategy));
  return 0;
}
