/*
 * Holds the player's profile in memory, reads it from storage on construction, and writes it back
 * as one JSON text to storage and to the archive. Callers change fields directly or through the
 * list methods; Save, or SaveSoon at the frame's end, keeps the result. Some text fields, such as
 * u_testlist, u_custom_attr and u_tag_list, are derived from lists and rebuilt by the methods that
 * change those lists, so a list changed elsewhere leaves its text behind.
 */
#include "services/profile/KVDUserData.h"

#include "engine/Json.h"
#include "services/base/KVLog.h"
#include "services/base/KVStorage.h"
#include "services/device/Archive.h"
#include "services/native/Channel.h"
#include "services/time/KVUTime.h"

namespace Korvo {
KVDUserData::KVDUserData() {
  // Comes before SetData because an accepted text replaces the whole record, this flag included.
  m_Bool_IsTimeDebug = KVUtil::IsEditor();
  const std::string text = KVStorage::GetString(STR_SAVE_KEY, "");
  SetData(text);
  Listen();
}

void KVDUserData::SetData(const std::string& text) {
  if (text.empty()) return;
  // Read into a record of its own, so a refused text leaves the live profile as it was. An
  // accepted one is moved into the same object, so the references in _fields keep pointing at the
  // right members.
  ProfileRecord read;
  const bool fits = FromJson(FieldRef{&TypeOf<ProfileRecord>::type, &read}, text);
  if (!fits) {
    KVLog::Log_Error("the profile is damaged; what was read lies under ", STR_SAVE_KEY, ".damaged");
    // The next Save writes over STR_SAVE_KEY, so the text is set aside first.
    KVStorage::SetString(std::string(STR_SAVE_KEY) + ".damaged", text);
  }
  // Another version may have meant something else by one of the names.
  if (fits || (text.starts_with('{') && FindJsonError(text) == text.npos))
    static_cast<ProfileRecord&>(*this) = std::move(read);
  KVUTime::Instance().SetDebug(m_Bool_IsTimeDebug);
  Archive::RestoreStatus(m_QueryCloudStorageStatus);
}

void KVDUserData::Save() {
  // Fresh turns the day before the rest of the minutes is counted, so time already played goes to
  // the day that ended. Both must happen before the text is made, or it would lack them.
  Fresh().CountMinutes();
  m_Long_Test = KVUTime::Instance().GetTimestampToLocal();
  m_Bool_IsTimeDebug = KVUTime::Instance().IsDebug();
  const std::string text = ToJson(static_cast<const ProfileRecord&>(*this));
  KVStorage::SetString(STR_SAVE_KEY, text);
  Archive::CloudArchiveSetData(ARCHIVE_KEY, text);
  Archive::CASaveLocal(ARCHIVE_KEY, text);
}

void KVDUserData::SaveSoon() {
  // exchange returns the old flag, so ten calls in one frame start one task.
  if (!std::exchange(_isSaving, true)) Start(_life, SaveLater());
}
Task<> KVDUserData::SaveLater() {
  co_await EndOfFrame();
  // Cleared before Save, so a request that comes up during saving starts a new task and is not
  // lost.
  _isSaving = false;
  Save();
}

FieldRef KVDUserData::Field(std::string_view name) {
  // Built on the first call. Name i has to belong to field i, and the keys are views, so the names
  // must live as long as the map.
  if (_fields.empty()) {
    std::vector<FieldRef> all;
    TypeOf<ProfileRecord>::type.fields(static_cast<ProfileRecord*>(this), all);
    for (std::size_t i = 0; i < all.size(); ++i) _fields[FieldNames()[i]] = all[i];
  }
  const auto found = _fields.find(name);
  return found != _fields.end() ? found->second : FieldRef{nullptr, nullptr};
}

void KVDUserData::SetUserAttribute() {
  if (!KVUtil::IsEditor()) return;
  for (const auto& [name, value] : Channel::Instance().m_UserDataList)
    if (!name.empty() && !value.empty() && !KVUtil::Amend(Field(name), value))
      KVLog::Log_Error("the profile has no ", name, " that could be ", value);
}

void KVDUserData::Listen() {
  KVUTime::Instance().ready.Add(_life, [this] { UpdateDayGap(); });
  Archive::StatusChanged().Add(_life, [this](int status) { m_QueryCloudStorageStatus = status; });
}

// ---- keyed lists

void KVDUserData::AddABTest(const std::string& id, const std::string& variant) {
  m_ABTestTagList.push_back({id, variant});
  u_testlist.clear();
  // The text holds the variants without their ids: "a" and then "b" give "a,b".
  for (const KVSKeySValueModel& test : m_ABTestTagList)
    u_testlist += (&test == &m_ABTestTagList.front() ? "" : std::string(1, SEPARATOR)) + test.value;
  SaveSoon();  // it holds for good, also after a kill; so do the next two
}
void KVDUserData::AddEventUploadOnce(const std::string& key, int value) {
  SetKey(m_EventUploadOnce, key, value);
  SaveSoon();
}
void KVDUserData::AddEventUploadOnceDay(const std::string& key, int value) {
  SetKey(m_EventUploadOnceDay, key, value);
  SaveSoon();
}
void KVDUserData::AddDynamicUserProperty(const std::string& key, int value) {
  SetKey(m_DynamicUserProperty, key, value);
}
int KVDUserData::GetDynamicUserProperty(std::string_view key) const { return ValueOf(m_DynamicUserProperty, key); }
void KVDUserData::AddUCustomAttr(const std::string& key, const std::string& value) {
  SetKey(m_List_UCustomAttr, key, value);
  u_custom_attr = KVUtil::GetJsonByList(m_List_UCustomAttr);
}
void KVDUserData::AddAIHelpTags(const std::string& key, const std::string& value) {
  SetKey(m_List_AIHelpTags, key, value);
}
void KVDUserData::RemoveParams(std::string_view key) {
  if (const auto found = FindKey(m_List_Params, key); found != m_List_Params.end()) m_List_Params.erase(found);
}
void KVDUserData::SetResLastCount(const std::string& resource, int count) {
  SetKey(m_ResLastCount, resource, count);
  Table all;
  for (const KVSKeyIValueModel& left : m_ResLastCount) all[left.key] = left.value;
  u_res_list = KVUtil::GetJsonByHashtable(all);
}

// ---- tags

std::vector<std::string>* KVDUserData::ListOf(std::string_view name) {
  return name == "u_tag_list" ? &m_UTagList : name == "u_abtest_list" ? &m_UAbTestList : nullptr;
}
void KVDUserData::Join(std::string_view name) {
  // To be called only after ListOf has found a list for this name: the result is used unchecked,
  // and a name other than u_tag_list is taken for u_abtest_list.
  std::string& joined = name == "u_tag_list" ? u_tag_list : u_abtest_list;
  joined = fmt::to_string(fmt::join(*ListOf(name), std::string(1, SEPARATOR)));
  KVLog::Log_Strategy_2(name, " = ", joined);
}

void KVDUserData::AddListByUserAttribute(std::string_view name, const std::string& value) {
  std::vector<std::string>* list = ListOf(name);
  // A repeated tag, an empty value or an unknown name leaves list and text untouched.
  if (!list || value.empty() || std::find(list->begin(), list->end(), value) != list->end()) return;
  list->push_back(value);
  Join(name);
}
void KVDUserData::AddRandomListByUserAttribute(std::string_view name, const std::string& value) {
  AddListByUserAttribute(name, KVUtil::GetRandomStr(value));
}
void KVDUserData::RemoveListByUserAttribute(std::string_view name, const std::string& value) {
  std::vector<std::string>* list = ListOf(name);
  // erase tells how many went, so the text is joined and logged again only if something did.
  if (list && std::erase(*list, value)) Join(name);
}
void KVDUserData::RemoveAllListByUserAttribute(std::string_view name, const std::string& value) {
  std::vector<std::string>* list = ListOf(name);
  if (!list) return;
  list->clear();
  if (!value.empty()) list->push_back(value);
  Join(name);
}

// ---- notifications

void KVDUserData::AddPush(int ID, std::int64_t firstTime, std::int64_t repeatingTime) {
  // First 3600 and repeat 86400 are kept as "3600&86400", which GetPush splits at the same sign.
  SetKey(m_List_Push, std::to_string(ID), fmt::format("{}&{}", firstTime, repeatingTime));
}
std::vector<std::string> KVDUserData::GetPush(int ID) const {
  const auto found = FindKey(m_List_Push, std::to_string(ID));
  return found == m_List_Push.end() ? std::vector<std::string>() : KVUtil::GetStringBySplit(found->value, '&', 2);
}
void KVDUserData::RemovePush(int ID) {
  const auto found = FindKey(m_List_Push, std::to_string(ID));
  if (found != m_List_Push.end()) m_List_Push.erase(found);
}

// ---- groups of the strategy

KVOPSLoopModel* KVDUserData::GetEffectiveTime(std::string_view group, std::string_view id) {
  // An empty id takes the group's first entry. The pointer leads into the list itself, so it must
  // not be used after the list grows or loses an entry.
  for (KVOPSLoopModel& loop : m_List_EffectiveTime)
    if (!loop.group.empty() && loop.group == group && (id.empty() || loop.id == id)) return &loop;
  return nullptr;
}
void KVDUserData::RemoveEffectiveTime(std::string_view group) {
  const auto found = std::find_if(m_List_EffectiveTime.begin(), m_List_EffectiveTime.end(),
                                  [&](const KVOPSLoopModel& loop) { return loop.group == group; });
  if (found != m_List_EffectiveTime.end()) m_List_EffectiveTime.erase(found);
}
}  // namespace Korvo
