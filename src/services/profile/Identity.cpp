/*
 * Writes what the game knows of the player straight into the one KVDUserData profile and asks the
 * device, through Channel, where he came from. The setters change memory and don't save, so their
 * values reach storage with the profile's next Save. The id is kept in the profile, attribution
 * answers per key for the run of the process. In the editor the id is made here and attribution is
 * read from profile fields.
 */
#include "services/profile/Identity.h"

#include "engine/Random.h"
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
KVDUserData& Profile() { return KVDUserData::GetInstance(); }

struct Attribution final : Singleton<Attribution> {
  std::map<std::string, std::string> byKey;
};

// Without a device his profile says who sent him: see Channel::m_UserDataList.
std::string OfProfile(const std::string& key) {
  if (key == "id") return Identity::GetAdjustId();
  // The first prefix that gives an existing field wins, even if that field is empty: "network" is
  // found as u_origin_network, and the other two are not tried.
  for (const char* kind : {"u_origin_", "u_adjust_", "kv_"})
    if (const FieldRef field = Profile().Field(kind + key); field.type) return ToText(field);
  return {};
}
}  // namespace

void Identity::UserPlayerId(const std::string& id) { Profile().u_player_id = id; }
void Identity::UserPlayerEmail(const std::string& address) { Profile().u_player_email = address; }
void Identity::UserTag(const std::string& tag) { Profile().u_tag = tag; }
void Identity::UAddTag(const std::string& tag) { Profile().AddListByUserAttribute("u_tag_list", tag); }
void Identity::URemoveTag(const std::string& tag) { Profile().RemoveListByUserAttribute("u_tag_list", tag); }
void Identity::UserPassState(int state) { Profile().u_pass_state = state; }
void Identity::UserPassLevel(int steps) { Profile().c_pass_lv = steps; }
void Identity::UserSkillLevel(int level) { Profile().u_skill_level = level; }
void Identity::UserHasReached(int level) { Profile().u_lv_max = std::max(Profile().u_lv_max, level); }
void Identity::UCustomAttr(const std::string& key, const std::string& value) { Profile().AddUCustomAttr(key, value); }
void Identity::GamePlaytimes() { ++Profile().USER_I_TIMES_PLAY; }
void Identity::SetPlaytimes(int times) {
  if (KVUtil::IsEditor()) Profile().USER_I_TIMES_PLAY = times;
}
int Identity::UserTimesIap() { return Profile().u_iap_times; }

std::string Identity::GetAdjustId() {
  std::string& id = Profile().u_adjust_id;
  // id refers to the field itself, so this assignment stores the answer; an empty answer leaves
  // the field empty.
  if (id.empty()) id = KVUtil::IsEditor() ? NewId() : Channel::Invoke(CODE_USER_ID);
  return id;
}

std::string Identity::NewId() {
  std::string id;
  for (int i = 0; i < 4; ++i) id += fmt::format("{:08x}", Random::Looks().Next());
  // From back to front, so that no insertion shifts a place still to come: 32 hex digits become
  // groups of 8, 4, 4, 4 and 12.
  for (const std::size_t dash : {20, 16, 12, 8}) id.insert(dash, "-");
  return id;
}
std::string Identity::GaAdjustGetAttribution(const std::string& key) {
  if (key.empty()) return {};
  if (KVUtil::IsEditor()) return OfProfile(key);
  // An unknown key gets an empty entry here, and empty counts as unanswered, so the device is
  // asked again next time.
  std::string& value = Attribution::Instance().byKey[key];
  if (value.empty()) value = Channel::Invoke(CODE_ATTRIBUTION, key);
  return value;
}

void Identity::GAAdjustEvent(const std::string& token) {
  if (!token.empty()) Channel::Invoke(CODE_ATTRIBUTION_EVENT, token);
}
void Identity::GAAdjustCustom(const std::string& token, Table event) {
  // A token that the event already carries wins over the argument.
  if (!event.Contains("token")) event["token"] = token;
  const std::string text = KVUtil::GetJsonByHashtable(event);
  KVLog::Log_Event("attribution ", text);
  Channel::Invoke(CODE_ATTRIBUTION_CUSTOM, text);
}
void Identity::GAAdjustTrackSubsessionStart() {
  if (DeviceQueries::UTIsIOS()) Channel::Invoke(CODE_SUBSESSION);
}
void Identity::GAAdjustTrackSubsessionEnd() {
  if (DeviceQueries::UTIsIOS()) Channel::Invoke(CODE_SUBSESSION_OVER);
}
}  // namespace Korvo
