/*
 * Sets the profile up when the game starts and decides by rules whether something may come at a
 * node. The decision rests on three counts: times per day, stored by SetClickByNode; the last
 * showing, kept in memory by SetShowByNode; and the questions, counted by AnalyzingCalculation
 * itself. Callers must therefore report shows and clicks, or the daily cap and the rest have
 * nothing to go by. Tags and the stamps of the last ngs and video lie in the profile.
 */
#include "services/profile/KVOPersona.h"

#include "engine/Json.h"
#include "services/base/KVLog.h"
#include "services/base/KVStorage.h"
#include "services/device/Archive.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/profile/Identity.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
KVDUserData& Profile() { return KVDUserData::GetInstance(); }

// How often something was done at a place on one day. Survives a restart, or a cap would count for one start only.
struct DoneToday {
  int date = 0;
  OrderedMap<std::string, int> times;
  FIELDS(date, times)
};
constexpr const char* DONE_KEY = "KVCNodes";
DoneToday ReadDone() {
  // Text that cannot be read counts as nothing done. Counts of another date are dropped from the
  // result, while storage keeps them until SetClickByNode writes.
  DoneToday done = FromJson<DoneToday>(KVStorage::GetString(DONE_KEY, "{}")).value_or(DoneToday());
  if (const int today = KVUTime::Instance().GetCurrentDate(); done.date != today) done = {today, {}};
  return done;
}

template <class List>
void KeepNewest(List& list, std::size_t most) {
  // New entries go to the end, so the front is the oldest: of 53 with a limit of 50 the first
  // three go.
  if (list.size() > most) list.erase(list.begin(), list.end() - static_cast<std::ptrdiff_t>(most));
}

std::string NameOfPlatform() {
  // The first yes wins, so the narrower names stand before ios and android, which may be true of
  // the same device.
  const std::pair<bool (*)(), const char*> PLATFORMS[] = {
      {DeviceQueries::UTIsWeixin, "weixin"},  {DeviceQueries::UTIsDouyin, "douyin"},
      {DeviceQueries::UTIsTiktok, "tiktok"},  {DeviceQueries::UTIsRustore, "rustore"},
      {DeviceQueries::UTIsAmazon, "amazon"},  {DeviceQueries::UTIsDT, "dt"},
      {DeviceQueries::UTIsWindows, "uwp"},    {DeviceQueries::UTIsIOS, "ios"},
      {DeviceQueries::UTIsAndroid, "android"}};
  for (const auto& [isIt, name] : PLATFORMS)
    if (isIt()) return name;
  return Profile().kv_platform;
}

void ReadAttribution() {
  KVDUserData& my = Profile();
  my.u_origin_network = Identity::GaAdjustGetAttribution("network");
  my.u_origin_campaign = Identity::GaAdjustGetAttribution("campaign");
  my.u_origin_adgroup = Identity::GaAdjustGetAttribution("adgroup");
  my.u_origin_creative = Identity::GaAdjustGetAttribution("creative");
  my.kv_country = Identity::GaAdjustGetAttribution("country");
  my.u_adjust_cost_type = Identity::GaAdjustGetAttribution("cost_type");
  my.u_adjust_cost_amount = KVUtil::ParseDouble(Identity::GaAdjustGetAttribution("cost_amount"));
  my.u_adjust_cost_currency = Identity::GaAdjustGetAttribution("cost_currency");
  // More than a log line: GetAdjustId stores the id in the profile if there is none yet.
  KVLog::Log_Adjust("the player is ", Identity::GetAdjustId());
}
}  // namespace

void KVOPersona::InitData() {
  const KVUTime& clock = KVUTime::Instance();
  KVDUserData& my = Profile();
  constexpr int EVENT_VERSION = 4;
  my.m_EventVersion = std::max(my.m_EventVersion, EVENT_VERSION);

  const int today = clock.GetCurrentDate();
  // Below 1 means that no install date was noted yet; later starts keep the date and version
  // written here.
  if (my.kv_install_data < 1) {
    my.kv_install_data = today;
    my.USER_S_INSTANCE_VERSION = DeviceQueries::UTGetVersionCode();
  }
  my.m_Int_DayGapInstall = clock.GetDistanceDay(my.kv_install_data);
  my.m_Long_StartTimes = clock.GetTimestampToUTC();
  if (my.USER_I_INSTALL_TIME <= 0) my.USER_I_INSTALL_TIME = my.m_Long_StartTimes;
  // Has to come before USER_I_DAY_LASTOPEN is overwritten below. Without an earlier date, or with
  // a clock set back, the old gap stays.
  if (my.USER_I_DAY_LASTOPEN >= 1 && today >= my.USER_I_DAY_LASTOPEN)
    my.m_Int_DayGapOpen = KVUTime::GetGapDay(my.USER_I_DAY_LASTOPEN, today);
  my.USER_I_DAY_LASTOPEN = today;
  ++my.u_open_times;
  my.USER_I_GAP_NGS = my.USER_I_GAP_VIDEO = 0;

  my.kv_platform = NameOfPlatform();
  my.kv_version_first = KVUtil::ParseInt(my.USER_S_INSTANCE_VERSION);
  if (my.kv_version_first < 1) my.kv_version_first = KVUtil::ParseInt(DeviceQueries::UTGetVersionCode());
  my.kv_lanuage = DeviceQueries::UTGetLanguageCode();
  my.u_qz_userid = Archive::CloudArchiveGetUserId();
  my.u_total_memory = KVUtil::ParseDouble(DeviceQueries::UTGetTotalMemory());
  // Until this has run, the u_origin_ fields hold what the stored profile had.
  Start(_life, KVUtil::IE_DelayTimeFunc(5, ReadAttribution));  // the device needs a moment to know

  Channel::Invoke(CODE_PROFILE_READY, TRUE_TEXT);
  Channel::Invoke(CODE_MAY_LOAD_ADS, my.kv_ad_is_load == 1 ? TRUE_TEXT : FALSE_TEXT);
  if (my.m_Ad_Free_Date != today) {
    my.m_Ad_Free_Date = today;
    Channel::Invoke(CODE_DAILY);
  }

  // Trimmed at the start alone; within a run the lists may grow past this. The sums in KVDUserData
  // look back 7 days and 30 levels at most, so 50 days and 100 levels leave room.
  KeepNewest(my.USER_LIST_LV_SUCCESS, 50);
  KeepNewest(my.m_List_LvTimesStartPre, 100);
  KeepNewest(my.m_List_LvConsumePre, 50);
  KeepNewest(my.m_LvMainCompleteList, 50);
  KeepNewest(my.m_LvMainStartList, 50);
  KeepNewest(my.m_List_LvPropConsumePre, 50);
}

int KVOPersona::TimesToday(const std::string& node) const {
  const DoneToday done = ReadDone();
  const int* times = done.times.Find(node);
  return times ? *times : 0;
}

bool KVOPersona::AnalyzingCalculation(const std::string& node, const Calculation& rules) {
  if (node.empty() || rules.empty()) return true;
  const auto rule = [&](const char* name) {
    const std::string* text = rules.Find(name);
    int value = 0;
    // A rule that is missing or no whole number gives nothing, and its check below is skipped.
    return text && ParseInt(*text, value) ? std::optional(value) : std::nullopt;
  };
  const auto refuse = [](const auto&... why) {
    KVLog::Log_Strategy_1(why...);
    return false;
  };
  // initTimes is used only while the node has no counter, so changing it later in the run has no
  // effect.
  if (!_nodes.Contains(node)) _nodes[node].hits = rule("initTimes").value_or(0);
  Counter& counter = _nodes[node];

  // Cap and rest come before the count, so a question they refuse does not move hits.
  if (const auto most = rule("maxTimes"))
    if (const int times = TimesToday(node); times >= *most)
      return refuse("may come ", *most, " times a day, and was there ", times, " times");
  if (const auto rest = rule("cdSeconds"); rest && counter.shownAt >= 0)
    if (const std::int64_t ago = (KVUTime::Instance().GetSystemTime() - counter.shownAt) / 1000; ago && ago < *rest)
      return refuse("rests for ", *rest, " seconds, of which ", ago, " have passed");
  ++counter.hits;
  // With hitGapTimes 3 and initTimes 0 the third and sixth counted questions pass; with initTimes
  // 2 the first one does. A gap of 0 switches the rule off and avoids dividing by zero.
  if (const auto gap = rule("hitGapTimes"); gap && *gap && counter.hits % *gap)
    return refuse("comes one time in ", *gap, ", and this is time ", counter.hits);
  return true;
}

void KVOPersona::SetShowByNode(const std::string& node) { _nodes[node].shownAt = KVUTime::Instance().GetSystemTime(); }
// These are the times that maxTimes limits, not the showings. The first click of a new day writes
// a record without the old counts, since ReadDone has dropped them.
void KVOPersona::SetClickByNode(const std::string& node) {
  DoneToday done = ReadDone();
  ++done.times[node];
  KVStorage::SetString(DONE_KEY, ToJson(done));
}

void KVOPersona::SetOPSTAG(const std::string& id, const std::string& tag) {
  const std::string text = KVUtil::ConcatKey({id, tag});
  if (IsContainsTag(text)) return;
  Profile().m_List_TAG.push_back(text);
  Profile().SaveSoon();
}
void KVOPersona::RemoveOPSTag(const std::string& id, const std::string& tag) {
  // Id and tag must be joined as in SetOPSTAG, or the entry is not found. No save is asked for, so
  // the removal is kept with the next one.
  std::erase(Profile().m_List_TAG, KVUtil::ConcatKey({id, tag}));
}
bool KVOPersona::IsContainsTag(const std::string& idAndTag) const {
  const auto& tags = Profile().m_List_TAG;
  return std::find(tags.begin(), tags.end(), idAndTag) != tags.end();
}

static int SecondsSince(std::int64_t time) {
  // Milliseconds are cut to whole seconds: 1999 gives 1.
  return static_cast<int>((KVUTime::Instance().GetSystemTime() - time) / 1000);
}
void KVOPersona::SetGapNgs() { Profile().USER_I_GAP_NGS = KVUTime::Instance().GetSystemTime(); }
void KVOPersona::SetGapVideo() { Profile().USER_I_GAP_VIDEO = KVUTime::Instance().GetSystemTime(); }
int KVOPersona::GetGapNgs() const { return SecondsSince(Profile().USER_I_GAP_NGS); }
int KVOPersona::GetGapVideo() const { return SecondsSince(Profile().USER_I_GAP_VIDEO); }
}  // namespace Korvo
