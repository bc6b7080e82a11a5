/*
 * Hands the game's wishes for the support chat to the device and brings the number of unread
 * messages back. Opening the chat first sends tags made afresh from KVDUserData, so they match the
 * player at that moment. Init has to run before unread counts are heard, but the listener may be
 * set before or after it.
 */
#include "services/actions/Support.h"

#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
struct Unread final : Singleton<Unread> {
  std::function<void(int)> heard;
};
}  // namespace

void Support::Init() {
  KVUCallback::Instance().AddListener(CODE_SUPPORT_UNREAD, [](const std::string& count) {
    // An empty payload is no count and is dropped, while "0" is passed on, so a listener can clear
    // its mark.
    if (!count.empty() && Unread::Instance().heard) Unread::Instance().heard(KVUtil::ParseInt(count));
  });
}

void Support::AIHelpOpenRPA(const std::string& process) {
  if (process.empty()) return KVLog::Log_Error("the support chat needs to know what it is about");
  KVOAIHelpMgr::Init();
  Channel::Invoke(CODE_SUPPORT, KVUtil::GetJsonByHashtable(Table{{"entry", process}, {"text", ""}}));
}
void Support::AIHelpLanguage(const std::string& language) { Channel::Invoke(CODE_SUPPORT_LANGUAGE, language); }
// Sends nothing by itself: the tag goes out with the others when KVOAIHelpMgr::Init next runs.
void Support::AIHelpAddTags(const std::string& key, const std::string& value) {
  KVDUserData::GetInstance().AddAIHelpTags(key, value);
}
void Support::AIHelpTags(std::span<const std::string> tags) {
  Channel::Invoke(CODE_SUPPORT_TAGS, fmt::to_string(fmt::join(tags, ",")));
}
void Support::AIHelpCustomData(const Table& data) {
  Channel::Invoke(CODE_SUPPORT_DATA, KVUtil::GetJsonByHashtable(data));
}
void Support::AIHelpUnreadMessageLisetner(std::function<void(int)> heard) {
  // One listener at a time; an empty function ends the listening.
  Unread::Instance().heard = std::move(heard);
}

void KVOAIHelpMgr::Init() { Support::AIHelpTags(Tags()); }
std::vector<std::string> KVOAIHelpMgr::Tags() {
  const KVDUserData& my = KVDUserData::GetInstance();
  // Someone who has bought nothing and has 12 as u_lv_max is sent as "free,level_12", with the
  // mail and the game's own tags behind.
  std::vector<std::string> tags = {my.u_iap_times < 1 ? "free" : "paid", KVUtil::Concat("level_", my.u_lv_max)};
  if (!my.u_player_email.empty()) tags.push_back("mail_" + my.u_player_email);
  for (const KVSKeySValueModel& tag : my.m_List_AIHelpTags) tags.push_back(tag.key + ":" + tag.value);
  return tags;
}
}  // namespace Korvo
