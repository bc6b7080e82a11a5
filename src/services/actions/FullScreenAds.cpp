#include "services/actions/FullScreenAds.h"

#include "engine/Time.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/time/KVUTime.h"

namespace Korvo {
void FullScreenAds::Init() {
  _video = {.isReady = CODE_HAS_VIDEO, .show = CODE_VIDEO};
  _interstitial = {.isReady = CODE_HAS_INTERSTITIAL, .show = CODE_INTERSTITIAL};
  for (Kind* kind : {&_video, &_interstitial})
    KVUCallback::Instance().AddListener(kind->show, [this, kind](const std::string& what) { OnCallback(*kind, what); });
}

bool FullScreenAds::StartLoading() {
  if (std::exchange(_isLoading, true)) return false;
  Channel::Invoke(CODE_LOAD_ADS);
  return true;
}

// Takes the place of who waited before, unless he may still be answered.
bool FullScreenAds::Claim(Kind& kind, Answer& answer) {
  constexpr double PATIENCE = 5;
  if (kind.answer && GameTime::UnscaledNow() < kind.askedAt + PATIENCE) {
    answer(KVResultAdType::fail);
    return false;
  }
  const Answer before = std::exchange(kind.answer, std::move(answer));
  kind.askedAt = GameTime::UnscaledNow();
  if (before) before(KVResultAdType::fail);
  return true;
}

void FullScreenAds::Show(Kind& kind, const std::string& node, const Begun& begun) {
  begun();
  Channel::Invoke(kind.show, node);
}

void FullScreenAds::ShowInterstitial(const std::string& node, Begun begun, Answer answer) {
  if (!Channel::Ask(CODE_HAS_INTERSTITIAL, node)) return answer(KVResultAdType::noAds);
  if (Claim(_interstitial, answer)) Show(_interstitial, node, begun);
}

void FullScreenAds::ShowVideo(const std::string& node, Begun begun, Answer answer) {
  if (!Claim(_video, answer)) return;
  if (Channel::Ask(CODE_HAS_VIDEO, node)) return Show(_video, node, begun);
  if (!_isLoading) return End(_video, KVResultAdType::noAds);
  _waiting.End();
  Start(_waiting, WaitForVideo(node, std::move(begun)));
}

Task<> FullScreenAds::WaitForVideo(std::string node, Begun begun) {
  if (cover) cover(true);
  constexpr int TRIES = 8;
  bool isReady = false;
  for (int i = 0; i < TRIES && !isReady; ++i) {
    co_await UnscaledSeconds(1);
    isReady = Channel::Ask(CODE_HAS_VIDEO, node);
  }
  if (cover) cover(false);
  if (isReady)
    Show(_video, node, begun);
  else
    End(_video, KVResultAdType::noAds);
}

void FullScreenAds::End(Kind& kind, KVResultAdType result) {
  kind.isShown = false;
  if (const Answer answer = std::exchange(kind.answer, {})) answer(result);
}

void FullScreenAds::OnCallback(Kind& kind, const std::string& what) {
  if (what == "shown") kind.isShown = true;
  const bool isSeen = what == "success" && kind.isShown;
  if (!isSeen && what != "failed") return;
  KVLog::Log_Ads(&kind == &_video ? "video " : "interstitial ", what);
  if (isSeen) {
    KVDUserData& my = KVDUserData::GetInstance();
    const bool isVideo = &kind == &_video;
    my.InitCommonProperties();
    ++(isVideo ? my.u_ad_video_times : my.u_ad_ngs_times);
    ++(isVideo ? my.today_ad_video_times : my.today_ad_ngs_times);
    (isVideo ? my.m_List_VideoTimes : my.m_List_NgsTimes).push_back(KVUTime::Instance().GetLocalTime());
    isVideo ? KVOPersona::Instance().SetGapVideo() : KVOPersona::Instance().SetGapNgs();
    isVideo ? KVDEvent::Instance().task_period_video_times() : KVDEvent::Instance().task_period_ngs_times();
  }
  End(kind, isSeen ? KVResultAdType::success : KVResultAdType::fail);
}
}  // namespace Korvo
