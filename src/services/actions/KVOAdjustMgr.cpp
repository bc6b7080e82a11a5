/*
 * Sends the device what attribution needs: whether ads are traced, the values for the country, and
 * word that the player is still playing. The first two read the tested config at each call and
 * keep no state. Play time needs Init first, to learn whether this player is tracked; then OnFrame
 * adds up active seconds and reports whenever enough have gathered.
 */
#include "services/actions/KVOAdjustMgr.h"

#include "engine/Pointer.h"
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/native/KVUCallback.h"
#include "services/profile/Identity.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
void KVOAdjustMgr::InitAdjustMopubEvent() {
  const std::string condition = DeviceQueries::UTGetTestedConfig("adjust_ad_track");
  // Without an entry the device is told nothing, which differs from a condition that is false:
  // then it gets FALSE_TEXT.
  if (condition.empty()) return;
  const bool isOn = KVOPSCondition::AnalyzingCondition(condition);
  KVLog::Log_Adjust("ads are traced: ", isOn);
  Channel::Invoke(CODE_TRACE_ADS, isOn ? TRUE_TEXT : FALSE_TEXT);
}

// "{US_price=2},{default_price=1}": the country's own value, or the one for all others.
void KVOAdjustMgr::InitAdjustFixedEvent() {
  const std::string country = DeviceQueries::UTGetOnlineCountryCode(),
                    values = DeviceQueries::UTGetTestedConfig("adjust_publisher");
  if (country.empty() || values.empty()) return KVLog::Log_Adjust("no values for this country");
  const auto all = ParseDic(values);
  Table chosen;
  // Each name falls back by itself. For US, "{US_price=2},{default_price=1},{default_share=5}"
  // gives price 2 and share 5, and leaves limit out.
  for (const char* name : {"price", "share", "limit"}) {
    const std::string* value = all.Find(KVUtil::ConcatKey({country, name}));
    if (!value || value->empty()) value = all.Find(KVUtil::ConcatKey({"default", name}));
    if (value && !value->empty()) chosen[name] = *value;
  }
  const std::string text = KVUtil::GetJsonByHashtable(chosen);
  KVLog::Log_Adjust("for ", country, ": ", text);
  Channel::Invoke(CODE_PUBLISHER, text);
}

// ---- time played

void MistplayTimeTrackingAdjust::Init() {
  Identity::GAAdjustTrackSubsessionStart();
  _session = Identity::NewId();
  _isAttributed = KVDUserData::GetInstance().mistplayAttribution == 1;
  if (_isAttributed) return;
  KVUCallback::Instance().AddListener(CODE_LINK, [this](std::string network) {
    // The unsigned char keeps std::tolower within the range for which it is defined.
    std::transform(network.begin(), network.end(), network.begin(), [](unsigned char c) { return std::tolower(c); });
    _isAttributed = network == "mistplay";
    if (_isAttributed) KVDUserData::GetInstance().mistplayAttribution = 1;
  });
}

void MistplayTimeTrackingAdjust::OnFrame() {
  if (!_isAttributed) return;
  constexpr double PATIENCE = 30, PACE = 300;
  if (Pointer::Count() > 0) {
    _lastTouch = GameTime::Now();
    _isActive = true;
  }
  // A touch keeps the clock running for 30 seconds; after that, time counts again from the next
  // touch.
  if (GameTime::Now() - _lastTouch > PATIENCE) _isActive = false;
  if (_isActive) _seconds += static_cast<double>(GameTime::UnscaledDelta());
  if (_seconds <= _nextReport) return;
  // Moved on before sending, so that a missing token means another try 300 counted seconds later,
  // not one in every frame. A report at 300.02 puts the next one past 600.02.
  _nextReport = _seconds + PACE;
  SendPlaytimeEvent();
}

void MistplayTimeTrackingAdjust::SendPlaytimeEvent() {
  const std::string token = KVOPStrategy::Instance().GetAdjustToken("playtime");
  if (token.empty()) return KVLog::Log_Event("nobody wants to hear how long he plays");
  const std::string time = KVUTime::ToText(KVUTime::Instance().GetTimestampToLocal());
  KVLog::Log_Event("he plays: ", token, " ", time, " ", _session);
  Channel::Invoke(CODE_PLAYTIME, KVUtil::GetJsonByHashtable(Table{
                                     {"token", token}, {"time", time}, {"session", _session}, {"kind", "playtime"}}));
}
}  // namespace Korvo
