#include "services/actions/FullScreenAds.h"

#include "engine/Time.h"
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/time/KVUTime.h"

namespace Korvo {
void FullScreenAds::LendSound(bool toAd) {
  if (DeviceQueries::UTIsIOS()) Channel::Invoke(toAd ? CODE_SOUND_TO_AD : CODE_SOUND_BACK);
}

void FullScreenAds::Init() {
  for (Kind* kind : {&_video, &_interstitial, &_splash})
    KVUCallback::Instance().AddListener(kind->show, [this, kind](const std::string& what) { OnCallback(*kind, what); });
}

bool FullScreenAds::StartLoading() {
  if (std::exchange(_isLoading, true)) return false;
  Channel::Invoke(CODE_LOAD_ADS);
  return true;
}

constexpr double PATIENCE = 5;  // then it is clear that none came

void FullScreenAds::Cover(bool isShown) {
  _coveredUntil = isShown ? GameTime::UnscaledNow() + PATIENCE : 0;
  if (cover) cover(isShown);
}
bool FullScreenAds::IsCovered() const { return GameTime::UnscaledNow() < _coveredUntil; }

// Takes the place of who waited before, unless he may still be answered.
bool FullScreenAds::Claim(Kind& kind, Request& request) {
  if (kind.request.answer && GameTime::UnscaledNow() < kind.askedAt + PATIENCE) {
    request.answer(KVResultAdType::fail);
    return false;
  }
  kind.waiting.End();
  kind.isSent = kind.isShown = false;
  kind.askedAt = GameTime::UnscaledNow();
  if (const Answer before = std::exchange(kind.request, std::move(request)).answer) before(KVResultAdType::fail);
  return true;
}

// Where there is no device each one comes and is seen to its end.
static Task<> Play(int code) {
  co_await UnscaledSeconds(1);
  for (const char* what : {"shown", "success"}) Channel::Raise(code, what);
}

void FullScreenAds::Show(Kind& kind) {
  kind.isSent = true;
  kind.request.begun();
  LendSound(true);
  if (&kind != &_video) KVDUserData::GetInstance().m_Bool_IsNGS = true;
  Channel::Invoke(kind.show, kind.request.node);
  if (KVUtil::IsEditor()) Start(kind.waiting, Play(kind.show));
}

void FullScreenAds::ShowSplash(Request request) {
  if (Claim(_splash, request)) Show(_splash);
}

void FullScreenAds::ShowInterstitial(Request request) {
  if (!Channel::Ask(CODE_HAS_INTERSTITIAL, request.node)) return request.answer(KVResultAdType::noAds);
  if (Claim(_interstitial, request)) Start(_interstitial.waiting, Announce());
}
Task<> FullScreenAds::Announce() {
  Cover(true);
  co_await UnscaledSeconds(1.5);
  Show(_interstitial);
}

void FullScreenAds::ShowVideo(Request request) {
  if (!Claim(_video, request)) return;
  if (!_isLoading && !Channel::Ask(CODE_HAS_VIDEO, _video.request.node)) return End(_video, KVResultAdType::noAds);
  Start(_video.waiting, WaitForVideo());
}
// One that has just come may be gone again, so it has to stay for a moment. The next may take some seconds.
Task<> FullScreenAds::WaitForVideo() {
  const auto isReady = [this] { return Channel::Ask(CODE_HAS_VIDEO, _video.request.node); };
  Cover(true);
  bool isThere = isReady();
  for (int i = 0; i < 5 && isThere; ++i) {
    co_await UnscaledSeconds(.1);
    isThere = isReady();
  }
  for (int i = 0; i < 8 && !isThere; ++i) {
    Cover(true);  // again, since it goes by itself
    co_await UnscaledSeconds(1);
    isThere = isReady();
  }
  if (isThere || Channel::Ask(CODE_HAS_VIDEO, "video"))  // one of any place is better than none
    Show(_video);
  else
    End(_video, KVResultAdType::noAds);
}

void FullScreenAds::End(Kind& kind, KVResultAdType result) {
  Cover(false);
  if (const Answer answer = std::exchange(kind.request, {}).answer) answer(result);
}

void FullScreenAds::OnCallback(Kind& kind, const std::string& what) {
  if (!kind.request.answer || !kind.isSent) return;
  const bool isVideo = &kind == &_video, isSeen = what == "success";
  KVLog::Log_Ads(isVideo ? "video " : "interstitial ", what);
  if (what == "shown" && !std::exchange(kind.isShown, true)) {
    Cover(false);
    if (!isVideo) Count(kind);
  }
  if (!isSeen && what != "failed") return;
  LendSound(false);
  if (isVideo && isSeen) Count(kind);
  if (!isVideo) KVDUserData::GetInstance().m_Bool_IsNGS = false;
  if (kind.isShown || isSeen) isVideo ? KVOPersona::Instance().SetGapVideo() : KVOPersona::Instance().SetGapNgs();
  End(kind, isSeen ? KVResultAdType::success : KVResultAdType::fail);
}

void FullScreenAds::Count(const Kind& kind) {
  KVDUserData& my = KVDUserData::GetInstance();
  const bool isVideo = &kind == &_video;
  my.InitCommonProperties();
  ++(isVideo ? my.u_ad_video_times : my.u_ad_ngs_times);
  ++(isVideo ? my.today_ad_video_times : my.today_ad_ngs_times);
  (isVideo ? my.m_List_VideoTimes : my.m_List_NgsTimes).push_back(KVUTime::Instance().GetLocalTime());
  isVideo ? KVDEvent::Instance().task_period_video_times() : KVDEvent::Instance().task_period_ngs_times();
  kind.request.done();
}
}  // namespace Korvo
