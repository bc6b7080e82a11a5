/*
 * Compares a fixed list of profile fields with the values last handed out and returns those that
 * differ. Init opens the gate, by the device's signal or by a timer; until then GetUserAttribute
 * returns an empty table. After that it reads each field by name from KVDUserData and remembers in
 * _told what it returns, so a second call without changes returns nothing. That memory lasts as
 * long as the process, so after a restart whatever differs from a new player's values is returned
 * again.
 */
#include "services/profile/KVDUserAttributeMgr_New.h"

#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
// Each name must be a field of ProfileRecord: ValueOfField looks at the field's type without
// asking whether one was found.
constexpr const char* ATTRIBUTES[] = {"u_player_id",
                                      "u_player_email",
                                      "u_pass_state",
                                      "u_fb_like_state",
                                      "u_tag",
                                      "u_tag_list",
                                      "u_ltv",
                                      "u_skill_level",
                                      "u_abtest",
                                      "u_testlist",
                                      "u_abtest_list",
                                      "u_total_memory",
                                      "u_lv_max",
                                      "u_lv_times_start",
                                      "u_lv_times_complete",
                                      "u_lv_times_failed",
                                      "u_lv_times_revive",
                                      "u_day",
                                      "u_day_n",
                                      "u_day_gap",
                                      "u_day_cohort",
                                      "u_iap_prediction",
                                      "kv_firebase_iap_prediction",
                                      "u_iap_times",
                                      "u_iap_amount",
                                      "u_iap_max",
                                      "u_origin_network",
                                      "u_origin_campaign",
                                      "u_origin_adgroup",
                                      "u_origin_creative",
                                      "u_adjust_id",
                                      "u_adjust_cost_type",
                                      "u_adjust_cost_amount",
                                      "u_adjust_cost_currency",
                                      "u_qz_userid",
                                      "u_tend_iap",
                                      "u_tend_ad_video",
                                      "u_tend_ad_ngs",
                                      "u_tend_recall",
                                      "u_rfm",
                                      "u_rfm_recency",
                                      "u_rfm_frequency",
                                      "u_rfm_monetary",
                                      "u_ad_ngs_times",
                                      "u_ad_video_times",
                                      "u_share_times",
                                      "u_open_times",
                                      "u_online_times",
                                      "u_lv_times_complete_d3",
                                      "u_lv_times_complete_d7",
                                      "u_lv_times_start_d3",
                                      "u_lv_times_start_d7"};

// Amounts count in hundredths.
Value ValueOfField(const FieldRef& field) {
  // Whatever is neither int nor double is read as a string, so a listed field of another type
  // needs a case of its own.
  switch (field.type->kind) {
    case Type::Int: return field.As<int>();
    case Type::Double: return KVUtil::GetFloatBy2Decimal(field.As<double>());
    default: return field.As<std::string>();
  }
}
// What analytics takes for granted of a new player. The four tendencies are always told once.
bool IsNew(std::string_view name, const Value& value) {
  // u_iap_times at 0 is held back and first told at 1, while u_tend_iap is told even at 0.
  return !name.starts_with("u_tend_") && (value == Value(0) || value == Value(0.0) || value == Value(""));
}
}  // namespace

std::span<const char* const> KVDUserAttributeMgr_New::Names() { return ATTRIBUTES; }

void KVDUserAttributeMgr_New::Init() {
  // Signal and timer set the same flag and nothing clears it, so it does not matter which comes
  // first.
  KVUCallback::Instance().AddListener(CODE_ATTRIBUTES_READY, [this](const std::string&) { _isReady = true; });
  Start(_life, KVUtil::IE_DelayTimeFunc(10, [this] { _isReady = true; }));
}

Table KVDUserAttributeMgr_New::GetUserAttribute() {
  Table changed;
  // _told is left alone here, so changes made before the gate opens come out with the first call
  // after it.
  if (!_isReady) return changed;
  for (const char* name : ATTRIBUTES) {
    const Value now = ValueOfField(KVDUserData::GetInstance().Field(name));
    const Value* before = _told.Find(name);
    // IsNew is asked only for a name not told yet. Once u_iap_times was told as 1, a return to 0
    // is a change and is told too.
    if (before ? *before == now : IsNew(name, now)) continue;
    // Whoever drops the returned table loses these values until they change again.
    changed[name] = _told[name] = now;
  }
  return changed;
}
}  // namespace Korvo
