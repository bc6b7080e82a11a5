// What analytics hears of levels.
#include <cmath>
#include <numeric>

#include "services/base/KVUtil.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
constexpr const char *MAIN = "main", *SIDE = "side";
constexpr const char* TEXTS[] = {"lv_text_1", "lv_text_2", "lv_text_3", "lv_text_4", "lv_text_5", "lv_text_6"};

KVDUserData& Profile() { return KVDUserData::GetInstance(); }
template <int KVSEventTaskModel::*Count>
void AddToTasks() {
  for (KVSEventTaskModel& task : Profile().m_EventTaskLists) ++(task.*Count);
}
}  // namespace

void KVDEvent::task_period_video_times() { AddToTasks<&KVSEventTaskModel::task_period_video_times>(); }
void KVDEvent::task_period_ngs_times() { AddToTasks<&KVSEventTaskModel::task_period_ngs_times>(); }

bool KVDEvent::IsMainLine() const { return _level.topic.empty() || _level.topic == MAIN; }
bool KVDEvent::IsCounted() const { return IsMainLine() || _level.topic == SIDE; }

void KVDEvent::BeginLevel(int lv, const std::string& topic, const std::string& mode, const Table& extras) {
  _level = {.lv = lv, .topic = topic, .mode = mode, .startedAt = KVUTime::Instance().GetSystemTime()};
  for (const char* text : TEXTS)
    if (const Value* value = extras.Find(text)) _level.texts[text] = *value;
  _level.attempt = Profile().AddLvTimesSuccess(lv, topic, mode);
  _stillSince = -1;
  _frames = {.isOn = true, .missed = GameTime::Behind()};
}

void KVDEvent::onLvStart(int lv, const std::string& topic, const std::string& mode, const Table& extras) {
  BeginLevel(lv, topic, mode, extras);
  KVDUserData& my = Profile();
  if (IsMainLine()) {
    AddToTasks<&KVSEventTaskModel::task_period_lv_start>();
    my.u_lv_maxStart = std::max(my.u_lv_maxStart, lv);
    my.AddLvTimesStartPre(lv);
  }
  if (IsCounted()) {
    ++my.u_lv_times_start;
    my.InitCommonProperties();
    ++my.today_lv_times_start;
    my.AddLvMainStart();
  }
  if (const Value* tag = extras.Find("u_tag")) my.u_tag = tag->ToText();
  PostEvent("lv_start", {{"lv", lv}, {"lv_topic", topic}, {"lv_mode", mode}, {"lv_times", _level.attempt}}, extras);
  Start(_life, ReportPrediction());
}

void KVDEvent::onRestart(int lv, const std::string& topic, const std::string& mode, const Table& extras) {
  BeginLevel(lv, topic, mode, extras);
  Profile().SaveSoon();  // as events do
}

// What each of the events below tells of the level that runs.
Table KVDEvent::OfLevel(bool withFrames) {
  Table event = _level.texts;
  if (_level.lv > 0) event["lv"] = _level.lv;
  if (!_level.topic.empty()) event["lv_topic"] = _level.topic;
  if (!_level.mode.empty()) event["lv_mode"] = _level.mode;
  event["lv_times"] = _level.attempt;
  event["lv_cost_time"] = GetLevelSeconds();
  event["lv_revive_times"] = _level.revives;
  if (withFrames) event["lv_frames"] = GetFrameStatsJson();
  return event;
}

void KVDEvent::onLvRevive(const Table& extras) {
  ++_level.revives;
  if (IsCounted()) ++Profile().u_lv_times_revive;
  Table event = OfLevel(false);
  if (_level.failureMark > 0) event["lv_failure"] = _level.failureMark;
  PostEvent("lv_revive", std::move(event), extras);
}

void KVDEvent::onLvFailed(const Table& extras) {
  KVDUserData& my = Profile();
  if (IsCounted()) {
    ++my.c_lv_times_failed;
    my.c_lv_times_winning = 0;
    ++my.u_lv_times_failed;
  }
  const Value* mark = extras.Find("lv_failure");
  _level.failureMark = mark ? KVUtil::ParseInt(mark->ToText()) : -1;
  PostEvent("lv_failed", OfLevel(true), extras);
}

void KVDEvent::onLvComplete(const Table& extras) {
  KVDUserData& my = Profile();
  ++my.current_playTimes;
  if (IsMainLine()) {
    if (my.u_lv_max < _level.lv) {
      my.u_lv_max = my.u_lv_maxComplte = _level.lv;
      if (my.u_lv_max % 5 == 0) resResport();
    }
    AddToTasks<&KVSEventTaskModel::task_period_lv_complete>();
  }
  if (IsCounted()) {
    ++my.c_iap_gap_lv;
    ++my.c_lv_times_winning;
    my.InitCommonProperties();
    ++my.today_lv_times_complete;
    ++my.u_lv_times_complete;
    my.AddLvMainComplete();
  }
  my.SetlvTimesSuccess(_level.lv, _level.topic);
  PostEvent("lv_complete", OfLevel(true), extras);
  Start(_life, ReportPrediction());
  if (IsCounted()) my.c_lv_consume = my.c_lv_times_failed = 0;
}

void KVDEvent::onLvQuit(const Table& extras) { PostEvent("lv_quit", OfLevel(true), extras); }

int KVDEvent::GetLevelSeconds() const {
  return static_cast<int>((KVUTime::Instance().GetSystemTime() - _level.startedAt - _level.paused) / 1000);
}

// ---- how smoothly it ran

// What the player sees: pictures in real time, whatever speed the battle has.
void KVDEvent::UpdateFrame() {
  if (!_frames.isOn) return;
  constexpr int SLOW = 30;
  constexpr std::size_t KEPT = 10;
  Frames& my = _frames;
  const GameTime::Missed missed = GameTime::Behind(), before = std::exchange(my.missed, missed);
  my.inSecond += 1 - static_cast<int>(missed.pictures - before.pictures);
  my.second += GameTime::UnscaledDelta() + static_cast<float>(missed.seconds - before.seconds);
  if (my.second < 1 - GameTime::FRAME / 2) return;  // sums of frames are not exact
  const int sample = static_cast<int>(std::round(static_cast<float>(my.inSecond) / my.second));
  ++my.samples;
  my.slow += sample < SLOW;
  my.lowest.insert(std::upper_bound(my.lowest.begin(), my.lowest.end(), sample), sample);
  if (my.lowest.size() > KEPT) my.lowest.pop_back();
  my.count += std::exchange(my.inSecond, 0);
  my.time += std::exchange(my.second, 0);
}

std::string KVDEvent::GetFrameStatsJson() {
  if (!std::exchange(_frames.isOn, false)) return {};
  const Frames& my = _frames;
  const float time = my.time + my.second;
  const int sum = std::accumulate(my.lowest.begin(), my.lowest.end(), 0);
  return KVUtil::GetJsonByHashtable(
      Table{{"average", time > 0 ? static_cast<int>(std::round(static_cast<float>(my.count + my.inSecond) / time)) : 0},
            {"slow", my.samples ? static_cast<double>(my.slow) / my.samples : 0.0},
            {"low", my.lowest.empty() ? 0 : sum / static_cast<int>(my.lowest.size())}});
}
}  // namespace Korvo
