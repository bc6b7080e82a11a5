// The queue of events, and what is common to all of them.
#include "services/events/KVDEvent.h"

#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/events/KVOITavrix.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/profile/Identity.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
constexpr double SEND_PACE = .15, STEP_PACE = .02;

// Fields of the profile that every event carries.
const std::string COMMON[] = {"u_ltv",
                              "u_lv_max",
                              "u_pass_state",
                              "u_tag",
                              "u_day_gap",
                              "u_iap_times",
                              "u_ad_ngs_times",
                              "u_ad_video_times",
                              "kv_firebase_iap_prediction",
                              "u_skill_level",
                              "c_iap_gap_lv",
                              "c_lv_consume",
                              "c_lv_times_failed",
                              "c_lv_times_winning",
                              "c_lv_difficulty",
                              "u_lv_times_complete_d3",
                              "u_lv_times_complete_d7",
                              "u_lv_times_complete",
                              "u_lv_times_start_d3",
                              "u_lv_times_start_d7",
                              "u_lv_times_start",
                              "u_lv_times_failed",
                              "u_lv_times_revive",
                              "u_abtest",
                              "u_day",
                              "u_day_n",
                              "u_day_cohort",
                              "u_rfm",
                              "u_rfm_recency",
                              "u_rfm_frequency",
                              "u_rfm_monetary",
                              "today_lv_times_complete",
                              "today_lv_times_start",
                              "today_ad_ngs_times",
                              "today_ad_video_times",
                              "today_iap_times",
                              "u_tend_iap",
                              "u_tend_recall",
                              "u_iap_max",
                              "u_tend_ad_video",
                              "u_tend_ad_ngs",
                              "c_lv_times_start_pre3",
                              "c_lv_times_start_pre5",
                              "c_lv_times_start_pre7",
                              "c_lv_times_start_pre10",
                              "c_lv_times_start_pre20",
                              "c_lv_times_start_pre30",
                              "c_pass_lv",
                              "u_res_list",
                              "c_lv_consume_pre1",
                              "c_lv_consume_pre3",
                              "c_lv_consume_pre5",
                              "c_lv_consume_pre10",
                              "u_iap_amount",
                              "u_origin_campaign",
                              "c_lv_prop_consume",
                              "u_custom_attr",
                              "u_player_email"};

// By which the fields above are up to date.
void Refresh(KVDUserData& profile) {
  profile.GetDay();
  profile.GetDayN();
  profile.GetCohort();
  profile.GetRFM();
  profile.InitCommonProperties();
  profile.InitAllLvTimesStartPre();
  profile.InitAllLvConsumePre();
}

Value ValueOfField(const FieldRef& field) {
  return field.type->kind == Type::Int      ? Value(field.As<int>())
         : field.type->kind == Type::Double ? Value(field.As<double>())
                                            : Value(field.As<std::string>());
}
}  // namespace

void KVDEvent::Init() {
  common["lv_topic_main"] = "main";
  // The level's clock stands still while he is away or interrupted; a call may be both. Who comes back is not
  // interrupted any more, whatever was said.
  Channel::CallBack().Add(_life, [this](int code, const std::string&) {
    switch (code) {
      case CODE_PAUSE: _isAway = true; return StopClock();
      case CODE_INTERRUPTED: return StopClock();
      case CODE_RESUME: _isAway = false; return StartClock();
      case CODE_INTERRUPTION_OVER:
        if (!_isAway) StartClock();
    }
  });
  KVDUserData::GetInstance().GetDayLvComplete();
  KVDUserData::GetInstance().GetDayLvStart();
  PostUserPropertyChanges();
}

void KVDEvent::StopClock() {
  if (_stillSince < 0) _stillSince = KVUTime::Instance().GetSystemTime();  // it may be said twice
}
void KVDEvent::StartClock() {
  if (_stillSince < 0) return;
  const std::int64_t lasted = KVUTime::Instance().GetSystemTime() - std::exchange(_stillSince, -1);
  _level.paused += lasted;
  KVLog::Log_Event("he was away or interrupted for ", lasted, " ms");
}

void KVDEvent::PostEvent(const char* name, Table event, const Table& extras) {
  KVDUserData& profile = KVDUserData::GetInstance();
  Table all{{"event_name", name}};
  for (const Table* part : {&std::as_const(event), &extras})
    for (const auto& [key, value] : *part) all[key] = value;
  if (const Value* config = all.Find("user_config")) profile.current_userConfig = config->ToText();
  if (KVLog::IsDebug()) KVLog::Log_Event(KVUtil::GetJsonByHashtable(all));  // what is its own
  PostUserPropertyChanges();

  Refresh(profile);
  const auto add = [&](const std::string& key, Value value) {
    const std::size_t before = all.size();
    if (Value& told = all[key]; all.size() > before) told = std::move(value);
  };
  if (_common.empty())
    for (const std::string& name : COMMON) _common.push_back(profile.Field(name));
  for (std::size_t i = 0; i < _common.size(); ++i) add(COMMON[i], ValueOfField(_common[i]));
  add("u_online_times", profile.GetCurrentOnlineTimes());
  add("today_online_times", profile.GetTodayOnlineTime());
  for (const auto& [key, value] : common) add(key, value);

  const auto shared = std::make_shared<const Table>(std::move(all));
  Enqueue({GAEVENT, {}, shared});
  _steps.emplace_back(shared, 0);
  profile.SaveSoon();  // or a kill would take back what it has counted
  if (!std::exchange(_isStepping, true)) Start(_life, StepPaced());
}

void KVDEvent::PostUserPropertyChanges() {
  Table changed = KVDUserAttributeMgr_New::Instance().GetUserAttribute();
  for (const KVSKeyIValueModel& property : KVDUserData::GetInstance().m_DynamicUserProperty) {
    const Value* told = _toldProperties.Find(property.key);
    if (!told || *told != Value(property.value)) changed[property.key] = _toldProperties[property.key] = property.value;
  }
  if (!changed.empty()) Enqueue(USEREVENT, KVUtil::GetJsonByHashtable(changed));
}

void KVDEvent::Enqueue(EnumEvent kind, std::string token, Table event) {
  Enqueue({kind, std::move(token), std::make_shared<const Table>(std::move(event))});
}
void KVDEvent::Enqueue(Event event) {
  _events.push_back(std::move(event));
  if (!std::exchange(_isSending, true)) Start(_sending, SendPaced());
}

Task<> KVDEvent::SendPaced() {
  while (!_events.empty()) {
    co_await Seconds(SEND_PACE);
    if (_events.empty()) break;  // the game went away meanwhile
    const Event event = std::move(_events.front());
    _events.pop_front();
    Send(event);
  }
  _isSending = false;
}

Task<> KVDEvent::StepPaced() {
  while (!_steps.empty()) {
    co_await Seconds(STEP_PACE);
    if (!_steps.empty()) TakeStep();
  }
  _isStepping = false;
}

void KVDEvent::TakeStep() {
  const auto event = _steps.front().first;
  const std::size_t step = _steps.front().second++;
  if (step + 1 >= steps.size()) _steps.pop_front();
  if (step < steps.size()) steps[step](*event);
}

void KVDEvent::SendAllEvent() {
  while (!_steps.empty()) TakeStep();
  _sending.End();
  _isSending = false;
  for (const Event& event : std::exchange(_events, {})) Send(event);
}

void KVDEvent::Send(const Event& event) const {
  KVOITavrix* adapter = KVOTavrixBridge::Instance.get();
  switch (event.kind) {
    case USEREVENT:
      if (event.token.empty()) break;
      Channel::Invoke(CODE_USER_PROPERTIES, event.token);
      if (adapter && (DeviceQueries::UTIsTiktok() || DeviceQueries::UTIsWeixin() || DeviceQueries::UTIsDouyin()))
        adapter->SetUserProperties(event.token);
      break;
    case GAEVENT: {
      const std::string json = KVUtil::GetJsonByHashtable(*event.table);
      Channel::Invoke(CODE_EVENT, json);
      const Value* name = event.table->Find("event_name");  // comes first, if it has one
      if (!adapter || !name) break;
      const std::size_t rest = json.find(',');
      adapter->TrackEvent(name->ToText(), rest == json.npos ? std::string() : '{' + json.substr(rest + 1));
      break;
    }
    case ADJUST: Identity::GAAdjustEvent(event.token); break;
    case ADJUST_PARAMS: Identity::GAAdjustCustom(event.token, *event.table); break;
    case FIREBASE:
      if (firebase && !event.token.empty()) firebase(event.token);
      break;
  }
}
}  // namespace Korvo
