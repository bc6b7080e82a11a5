#pragma once
#include <gtest/gtest.h>

#include "services/actions/KorvoSDK.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"

namespace Korvo {
// A player of Wednesday, 13 March 2024, 15:20, whose clock goes as the test says.
class Strategy : public testing::Test, protected HeardByDevice {
 protected:
  static constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;

  Strategy() {
    Listen();
    KVUTime::Instance().deviceClock = [this] { return now; };
    KVUTime::Instance().SetDebug(true);  // the device's clock counts
    StandIn::Instance().isDebug = true;
    KorvoSDK::Init({});
    KVUTime::Instance().SetDebug(true);
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }
  // Items go by their ID, which is their group as well.
  static KVOPSItemModel Item(const std::string& id, const std::string& condition = {}) {
    KVOPSItemModel item;
    item.ID = item.GROUP = id;
    item.ACTION = "opsEvent";
    item.CONDITION = condition;
    return item;
  }
  static std::string At(const std::string& place) {
    const auto item = KorvoSDK::OPSGetItem(place);
    return item ? item->Model().ID : "";
  }

  Game game;
  std::int64_t now = *KVUTime::GetUTCTimeByDate("2024-03-13 15:20:00");
};
}  // namespace Korvo
