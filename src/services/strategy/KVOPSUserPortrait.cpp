/*
 * Answers questions about the player by name and writes changes back into his profile. A whole
 * number is looked for among the computed values, the resources, the properties set by the game
 * and the profile fields, in this order; floats and texts come from fields of a fitting type,
 * apart from the paid sum and the group states. Changes reach only profile fields, and the sign of
 * a clause decides how two lists, texts and ints are changed. Group states need stateOfGroup to be
 * set from outside.
 */
#include "services/strategy/KVOPSUserPortrait.h"

#include "services/device/Device.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
// Kept out of `computed`, whose functions return int, while this value is a float.
constexpr std::string_view MONETARY = "paid_30_days";

KVDUserData& My() { return KVDUserData::GetInstance(); }
// Of the levels begun lately, how many were won.
int WinRate(int KVDUserData::*wins, int KVDUserData::*starts) {
  const KVDUserData& my = My().Fresh();
  // Whole percent, rounded down: 7 wins of 9 starts give 77. Without starts the answer is 0, which
  // avoids a division by zero.
  return my.*starts ? my.*wins * 100 / my.*starts : 0;
}
// Thousandths as a whole number, because `computed` holds only ints: "1.2345" becomes 1234.
int Micros(int code) { return static_cast<int>(KVUtil::ParseDouble(Channel::Invoke(code)) * 1000); }
}  // namespace

// The functions run anew at every question, so two questions may get different answers; "random"
// draws a new number from 1 to 100 each time.
KVOPSUserPortrait::KVOPSUserPortrait() {
  computed = {
      {"days_since_install", [] { return My().GetDay(); }},
      {"days_played", [] { return My().GetDayN(); }},
      {"cohort", [] { return My().GetCohort(); }},
      {"rfm", [] { return My().GetRFM(); }},
      {"recency", [] { return My().GetCurrentRecency(); }},
      {"frequency", [] { return My().GetCurrentFrequency(); }},
      {"today_starts", [] { return My().GetTodayStartTimes(); }},
      {"today_wins", [] { return My().GetTodayPlayTimes(); }},
      {"today_interstitials", [] { return My().GetTodayNgsTimes(); }},
      {"today_videos", [] { return My().GetTodayVideoTimes(); }},
      {"today_purchases", [] { return My().GetTodayIapTimes(); }},
      {"today_minutes", [] { return My().GetTodayOnlineTime(); }},
      {"wins_3_days", [] { return My().Fresh().u_lv_times_complete_d3; }},
      {"wins_7_days", [] { return My().Fresh().u_lv_times_complete_d7; }},
      {"starts_3_days", [] { return My().Fresh().u_lv_times_start_d3; }},
      {"starts_7_days", [] { return My().Fresh().u_lv_times_start_d7; }},
      {"win_rate_3_days",
       [] { return WinRate(&KVDUserData::u_lv_times_complete_d3, &KVDUserData::u_lv_times_start_d3); }},
      {"win_rate_7_days",
       [] { return WinRate(&KVDUserData::u_lv_times_complete_d7, &KVDUserData::u_lv_times_start_d7); }},
      {"seconds_in_game",
       [] { return static_cast<int>(KVUTime::Instance().GetTimestampToUTC() - My().m_Long_StartTimes); }},
      {"seconds_since_interstitial", [] { return KVOPersona::Instance().GetGapNgs(); }},
      {"seconds_since_video", [] { return KVOPersona::Instance().GetGapVideo(); }},
      {"interstitial_ecpm", [] { return Micros(CODE_INTERSTITIAL_ECPM); }},
      {"video_ecpm", [] { return Micros(CODE_VIDEO_ECPM); }},
      {"video_ready", [] { return static_cast<int>(Channel::Ask(CODE_HAS_VIDEO)); }},
      {"version", [] { return KVUtil::ParseInt(DeviceQueries::UTGetVersionCode()); }},
      {"hour", [] { return KVUNetworkTime::GetHour(KVUTime::Instance().GetLocalTime()); }},
      {"weekday", [] { return KVUNetworkTime::GetWeek(KVUTime::Instance().GetLocalTime()); }},
      {"week_local", [] { return KVUNetworkTime::GetOnWeekOfYear(KVUTime::Instance().GetLocalTime()); }},
      {"week_utc", [] { return KVUNetworkTime::GetOnWeekOfYear(KVUTime::Instance().GetUTCTime()); }},
      {"random", [] { return KVUtil::GetRandomRange(1, 100); }},
  };
}

int KVOPSUserPortrait::GetUserPortraitByInt(const std::string& key) const {
  if (const auto* compute = computed.Find(key)) return (*compute)();
  // Only a count above 0 ends the search. A resource at 0 goes on to the property and then to the
  // field of that name.
  if (const int left = KVDEvent::Instance().GetResLastCount(key); left > 0) return left;
  if (const int property = My().GetDynamicUserProperty(key); property > 0) return property;
  // These run before the field is read, so that the question is answered from prepared counters.
  if (key.starts_with("c_lv_times_start_pre")) My().InitAllLvTimesStartPre();
  if (key.starts_with("c_lv_consume_pre")) My().InitAllLvConsumePre();
  const FieldRef field = My().Field(key);
  // A field of another type gives 0 here, even if it holds a number.
  return field.type && field.type->kind == Type::Int ? field.As<int>() : 0;
}

float KVOPSUserPortrait::GetUserPortraitByFloat(const std::string& key) const {
  if (key == MONETARY) return My().GetCurrentMonetary();
  const FieldRef field = My().Field(key);
  if (!field.type) return 0;
  // An Int field is not converted and gives 0, so the caller has to ask by the field's own type.
  return field.type->kind == Type::Float    ? field.As<float>()
         : field.type->kind == Type::Double ? static_cast<float>(field.As<double>())
                                            : 0;
}

std::optional<std::string> KVOPSUserPortrait::GetUserPortraitByStr(const std::string& key) const {
  // "state_shop" asks for the state of "shop". As long as stateOfGroup is not set, the answer is
  // an empty text and not a missing one.
  if (key.starts_with(GROUP)) return stateOfGroup ? stateOfGroup(key.substr(GROUP.size())) : std::string();
  const FieldRef field = My().Field(key);
  return field.type && field.type->kind == Type::Text ? std::optional(field.As<std::string>()) : std::nullopt;
}

bool KVOPSUserPortrait::Knows(const std::string& key) const {
  const auto& resources = KVDUserData::RESOURCES;
  // Only the name is looked up; no function of `computed` is run.
  return computed.Contains(key) || key == MONETARY || key.starts_with(GROUP) || My().Field(key).type ||
         std::find(std::begin(resources), std::end(resources), key) != std::end(resources);
}

void KVOPSUserPortrait::SetUserPortraitByFormat(const Clauses& action) {
  // Clauses take effect one after another, so two that each add 3 to a field of 10 leave 16.
  for (const KVOMathModel& clause : action) SetUserPortrait(clause.KEY, clause.VALUE, clause.SYMBOL);
}

void KVOPSUserPortrait::SetUserPortrait(const std::string& key, const std::string& value, ESign sign) {
  if (key == "u_tag_list" || key == "u_abtest_list") {
    if (sign == ESign::Contains) My().AddListByUserAttribute(key, value);
    if (sign == ESign::NotContains) My().RemoveListByUserAttribute(key, value);
    if (sign == ESign::Equal) My().RemoveAllListByUserAttribute(key, value);
    if (sign == ESign::AddRandom) My().AddRandomListByUserAttribute(key, value);
    // Left whatever the sign was, so these two lists are not overwritten as plain values below.
    return;
  }
  const FieldRef field = My().Field(key);
  // A name that is no profile field changes nothing, and the caller is not told.
  if (!field.type) return;
  switch (field.type->kind) {
    case Type::Text: {
      std::string& text = field.As<std::string>();
      // Contains puts the new text in front: "b" added to "a" gives "ba".
      text = sign == ESign::Contains ? value + text : sign == ESign::RandomText ? KVUtil::GetRandomStr(value) : value;
      break;
    }
    case Type::Int: {
      // Worked out in 64 bits, so two ints cannot overflow before the result is clamped. Contains
      // adds, NotContains subtracts and other signs set: 10 with "3" becomes 13, 7 or 3.
      const std::int64_t change = KVUtil::ParseInt(value), before = field.As<int>();
      const std::int64_t after = sign == ESign::NotContains ? before - change
                                 : sign == ESign::Contains  ? before + change
                                                            : change;
      constexpr std::int64_t MOST = 2'000'000'000;  // a counter can still go on from there
      // 1,999,999,999 plus 5 stops at 2,000,000,000.
      field.As<int>() = static_cast<int>(std::clamp(after, -MOST, MOST));
      break;
    }
    // For the kinds from here on the sign is not looked at; the value replaces what was there.
    case Type::Int64: field.As<std::int64_t>() = KVUtil::ParseLong(value); break;
    case Type::Float: field.As<float>() = KVUtil::ParseFloat(value); break;
    case Type::Double: field.As<double>() = KVUtil::ParseDouble(value); break;
    default: break;
  }
}
}  // namespace Korvo
