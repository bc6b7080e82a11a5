#pragma once
#include "engine/Event.h"
#include "engine/Singleton.h"
#include "engine/Task.h"
#include "services/profile/ProfileRecord.h"

namespace Korvo {
// The one profile: what the services know of the player, with the rules by which its counters go. Everybody reads and
// writes its fields in place; Save keeps them.
class KVDUserData final : public Singleton<KVDUserData>, public ProfileRecord {
 public:
  static constexpr const char *STR_SAVE_KEY = "KVCLocalData", *ARCHIVE_KEY = "KVCArchive";
  static constexpr char SEPARATOR = ',';  // between the parts of a joined list
  static constexpr const char* RESOURCES[] = {"res_coin", "res_gem", "res_ticket", "res_energy"};

  KVDUserData();
  static KVDUserData& GetInstance() { return Instance(); }
  void SetData(const std::string& text);  // another profile's text; one that nobody understands changes nothing
  void Save();
  void SaveSoon();  // at the end of this frame, with all that still happens in it

  FieldRef Field(std::string_view name);  // of the record; no type if there is none
  void SetUserAttribute();                // to Channel::m_UserDataList

  // ---- a new day, and what was paid and seen lately. Every reader looks whether the date has changed.
  void InitCommonProperties();
  KVDUserData& Fresh() {
    InitCommonProperties();
    return *this;
  }
  int GetTodayStartTimes() { return Fresh().today_lv_times_start; }
  int GetTodayPlayTimes() { return Fresh().today_lv_times_complete; }
  int GetTodayNgsTimes() { return Fresh().today_ad_ngs_times; }
  int GetTodayVideoTimes() { return Fresh().today_ad_video_times; }
  int GetTodayIapTimes() { return Fresh().today_iap_times; }
  int GetCurrentRecency() { return Fresh().u_rfm_recency; }
  int GetCurrentFrequency() { return Fresh().u_rfm_frequency; }
  float GetCurrentMonetary() { return static_cast<float>(Fresh().u_rfm_monetary); }
  void SetPaySuccess(double amounts);  // in dollars
  int GetRFM();

  // ---- days
  int GetDay();     // since the game was installed
  int GetDayN();    // on how many he played
  int GetCohort();  // whole days since the first start

  // ---- minutes with the game in front of him
  void StartOnLineTime();
  void StopOnLineTime();
  int GetOnLineTime() const;  // seconds since it was started
  int GetTodayOnlineTime() { return Fresh().today_online_times + GetOnLineTime() / 60; }
  int GetCurrentOnlineTimes() const { return u_online_times + GetOnLineTime() / 60; }

  // ---- levels
  void AddLvMainStart();
  void AddLvMainComplete();
  void GetDayLvStart();  // counts the last days anew, as the next one
  void GetDayLvComplete();
  void AddLvTimesStartPre(int lv);
  void InitAllLvTimesStartPre();
  void InitAllLvConsumePre();
  int AddLvTimesSuccess(int lv, std::string_view topic, std::string_view mode);  // which try this is
  void SetlvTimesSuccess(int lv, std::string_view topic);

  // ---- lists by key: what is there is replaced
  void AddABTest(const std::string& id, const std::string& variant);  // but this one is added
  void AddEventUploadOnce(const std::string& key, int value);
  void AddEventUploadOnceDay(const std::string& key, int value);
  void AddDynamicUserProperty(const std::string& key, int value);
  int GetDynamicUserProperty(std::string_view key) const;
  void AddUCustomAttr(const std::string& key, const std::string& value);
  void AddAIHelpTags(const std::string& key, const std::string& value);
  void RemoveParams(std::string_view key);
  void SetResLastCount(const std::string& resource, int count);  // what the player has of one of RESOURCES

  // ---- the two lists of tags, "u_tag_list" and "u_abtest_list"
  void AddListByUserAttribute(std::string_view name, const std::string& value);
  void AddRandomListByUserAttribute(std::string_view name, const std::string& value);  // one of "a|b"
  void RemoveListByUserAttribute(std::string_view name, const std::string& value);
  void RemoveAllListByUserAttribute(std::string_view name, const std::string& value);  // and adds this one

  // ---- notifications: when one comes first, and how often after that, in seconds
  void AddPush(int ID, std::int64_t firstTime, std::int64_t repeatingTime);
  std::vector<std::string> GetPush(int ID) const;  // nothing, or both
  void RemovePush(int ID);

  // ---- the groups of the strategy
  KVOPSLoopModel* GetEffectiveTime(std::string_view group, std::string_view id = {});
  void RemoveEffectiveTime(std::string_view group);

 private:
  Task<> SaveLater();
  void Listen();
  void UpdateDayGap();
  void CountMinutes();
  std::vector<std::string>* ListOf(std::string_view name);
  void Join(std::string_view name);

  Life _life;
  std::unordered_map<std::string_view, FieldRef> _fields;  // there are hundreds, and each event asks for dozens
  std::int64_t _onlineSince = -1;
  bool _isSaving = false, _isDayGapSure = false;
  int _startBefore = -1;  // the date of the start before this one
};

// The first entry with that key.
template <class List, class Key>
auto FindKey(List& list, const Key& key) {
  return std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.key == key; });
}
template <class Model, class Key, class Value>
void SetKey(std::vector<Model>& list, const Key& key, const Value& value) {
  if (const auto found = FindKey(list, key); found != list.end())
    found->value = value;
  else
    list.push_back({key, value});
}
template <class Model, class Key>
auto ValueOf(const std::vector<Model>& list, const Key& key) -> decltype(Model::value) {
  const auto found = FindKey(list, key);
  return found != list.end() ? found->value : decltype(Model::value){};
}
}  // namespace Korvo
