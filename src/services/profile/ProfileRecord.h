/*
 * Plain data about a player: a large record of counters, amounts, times, texts and lists, with
 * small models as the elements of some of the lists. Nothing here computes or checks; other code
 * reads and writes the public members, and FIELDS is handed the member names of each struct. The
 * initialisers give a new profile its values, and several of them are not zero. Members that look
 * related, such as a flag and its amount, are independent, so whoever changes one has to keep the
 * other in step. Copying the record copies its strings and lists too, which passing it by
 * reference avoids.
 */
#pragma once
#include <cstdint>

#include "services/base/KVUtil.h"

namespace Korvo {
// Element of lists such as m_UResList. A vector neither sorts nor merges, so nothing here stops a
// key from occurring twice: code that wants one entry per key has to look for the key before it
// adds a pair.
struct KVSKeyIValueModel {
  std::string key;
  int value = 0;
  FIELDS(key, value)
};
// With a number as key, a default pair is {0, 0}. That looks just like a real entry for key 0, so
// it can't serve as a mark for a missing one.
struct KVIKeyIValueModel {
  int key = 0, value = 0;
  FIELDS(key, value)
};
struct KVOPSPayModel {
  // A float carries about seven significant digits: 9.99 is held as roughly 9.9899998, and at
  // 16777216 adding 1 changes nothing. Don't compare amounts for exact equality with decimal
  // prices.
  float amounts = 0;
  std::int64_t times = 0;
  FIELDS(amounts, times)
};
// How far a group of the strategy is in its rhythm of open and closed times; see strategy/.
struct KVOPSLoopModel {
  std::string id, group;
  bool isPauseStartTime = false, isPauseCDTime = false;
  // These begin at 0, so a test such as now >= endTime already holds for a group whose times were
  // never set. With 64 bits they can go beyond 2147483647, where an int ends.
  std::int64_t startTime = 0, endTime = 0, outsideEndTime = 0;
  bool isExecuteOnce = false;
  int times = 0, showCount = 0;
  // isLocalZone is the one flag of this model that starts as true; the other four start as false.
  // A model filled with zeros instead of these defaults would differ in just this point.
  bool isResetActivate = false, isLocalZone = true;
  // FIELDS gets only the names written here, so a new member has to be added both above and in
  // this list.
  FIELDS(id, group, isPauseStartTime, isPauseCDTime, startTime, endTime, outsideEndTime, isExecuteOnce, times,
         showCount, isResetActivate, isLocalZone)
};
// Everything starts at 0, so a fresh element can be counted up without further setup. The amount
// is a float and rounds as in KVOPSPayModel.
struct KVSEventTaskModel {
  int task_period_lv_complete = 0, task_period_lv_start = 0;
  float task_period_iap_amount = 0;
  int task_period_iap_times = 0, task_period_video_times = 0, task_period_ngs_times = 0;
  FIELDS(task_period_lv_complete, task_period_lv_start, task_period_iap_amount, task_period_iap_times,
         task_period_video_times, task_period_ngs_times)
};

// What the services know of the player, in the order in which it is stored. Names and order never change: stored
// profiles, events and the strategy's conditions use them. Some are only written by the strategy.
struct ProfileRecord {
  int USER_I_DAY_LASTOPEN = 0, USER_I_TIMES_PLAY = 0;
  std::int64_t m_Long_Test = 0;
  // m_Int_DayN starts at 1 while its neighbours start at 0, so a new profile reads 1 there before
  // any code has written to it.
  int m_Int_DayGapOpen = 0, m_Int_DayN = 1, m_Int_OpenTimes = 0, m_Int_Cohort = 0;
  float USER_F_MAX_IAP = 0;
  int USER_I_AILV_EXE_VERSION = 0, USER_I_AILV_SOCRE = 0, USER_I_AILV_CONFIG_TYPE = 0, USER_I_OFFLINE_TIME = 0,
      USER_I_REAL_LEVEL = 0;
  std::string USER_S_INSTANCE_VERSION;
  int USER_I_LV = 0, USER_I_MAX_LV = 0;
  // 64 bits wide, unlike the int members around them: reading them into an int would cut off
  // values above 2147483647.
  std::int64_t USER_I_GAP_NGS = 0, USER_I_GAP_VIDEO = 0;
  std::string USER_S_TOPIC, USER_S_EVENT_ID, USER_S_TAG, USER_S_PLATFORM;
  int USER_I_TEND_IAP = 0, USER_I_TEND_VIDEO = 0, USER_I_TEND_NGS = 0;
  std::string USER_S_NETWORK, USER_S_CAMPAIGN, USER_S_ADGROUP, USER_S_CREATIVE, USER_S_COUNTRY;
  // Recency starts at 100 rather than 0, and so does u_rfm_recency further down. The two are
  // separate members, so a new default has to be set in both places if new profiles are to stay
  // consistent.
  int USER_I_RECENCY = 100, USER_I_FREQUENCY = 0;
  float USER_F_MONETARY = 0;
  int USER_I_RFM = 0, USER_I_RFM_R = 0, USER_I_RFM_F = 0, USER_I_RFM_M = 0, USER_I_DSA = 0;
  float USER_F_LTV = 0;
  int USER_I_THREE_NGS_TIMES = 0, USER_I_THREE_VIDEO_TIMES = 0, USER_I_DSA_D = 0, USER_I_DSA_S = 0, USER_I_DSA_A = 0,
      USER_I_FIREBASE_IAP = 0, USER_I_IAP_PREDICTION = 0;
  std::int64_t USER_I_INSTALL_TIME = 0;
  std::vector<KVSKeyIValueModel> USER_LIST_LV_TIMES;
  std::vector<KVSKeySValueModel> USER_LIST_LV_SUCCESS;
  std::string m_Push_Language;
  int current_startTimes = 0;
  std::string current_userConfig;
  // Nothing here resets the today_ members, and they stand in three places: here, at today_ltv,
  // and from today_lv_times_complete to today_online_times. Code that clears them together has to
  // reach all three.
  int current_playTimes = 0, current_maxLevel = 0, current_level = 0, __lastRefreshTotayTime = 0, today_startTimes = 0,
      today_playTimes = 0, today_ngsTimes = 0, today_videoTimes = 0;
  std::vector<KVOPSPayModel> m_List_PayModel;
  int current_onlineTimes = 0;
  // Bare values without a key. The lists have no limit of their own, so whoever appends to them
  // also decides how large the record grows.
  std::vector<std::int64_t> m_List_NgsTimes, m_List_VideoTimes;
  double today_ltv = 0, current_ltv = 0;
  std::string m_TT_Openid;
  // True from the start, so code that tests it sees true until somebody writes false;
  // m_IsNewPushVer below behaves alike.
  bool m_Bool_FirstMigrate = true;
  std::vector<KVOPSLoopModel> m_List_EffectiveTime;
  std::vector<KVSKeyIValueModel> m_List_Times;
  std::vector<std::string> m_List_TAG;
  bool m_Bool_IsNGS = false, m_Bool_IsTimeDebug = false, m_IsUMP = false;
  int m_LastOpenData = 0, m_OnlineParametersVersion = 1;
  std::string m_OnlineParametersData;
  // -1000 instead of 0 lets a reader tell a profile that was never written to from one with a
  // status of 0.
  int mistplayAttribution = 0, m_QueryCloudStorageStatus = -1000;
  std::vector<KVSKeySValueModel> m_List_Params;
  std::string m_DLCustomValue;
  int u_lv_maxStart = 0;
  std::vector<KVIKeyIValueModel> m_List_LvTimesStartPre;
  int u_lv_maxComplte = 0;
  std::vector<KVIKeyIValueModel> m_List_LvConsumePre;
  std::vector<KVSKeySValueModel> m_List_AIHelpTags;
  std::string m_Facebook_Token;
  std::vector<KVSKeySValueModel> m_List_Push;
  bool m_IsNewPushVer = true;
  std::vector<std::string> m_List_PGSUnlock;
  std::vector<KVSKeyIValueModel> m_List_PGSIncrement, m_List_PGSTotalQuantity, m_List_PGSCurrentQuantity;
  int m_EventVersion = 0;
  std::vector<KVSKeyIValueModel> m_KVStorageILists;
  std::vector<KVSKeySValueModel> m_KVStorageSLists;
  std::string m_Geo;
  int m_Int_IsOpenATT = 0, m_Int_DayGapInstall = 0;
  std::int64_t m_Long_StartTimes = 0;
  std::vector<KVSEventTaskModel> m_EventTaskLists;
  std::vector<KVSKeyIValueModel> m_LvMainCompleteList, m_LvMainStartList;
  int m_Int_CompleteDays = 0, m_Int_StartDays = 0;
  std::vector<KVSKeySValueModel> m_ABTestTagList;
  std::vector<KVSKeyIValueModel> m_UResList, m_EventUploadOnce, m_EventUploadOnceDay, m_ResLastCount,
      m_DynamicUserProperty;
  std::vector<std::string> m_UTagList, m_UAbTestList;
  // The ad group and the all group share the same four endings, so a new ending needs a member in
  // each and two more names in FIELDS. In a float small additions would get lost: near 100000
  // neighbouring floats are about 0.0078 apart, so adding 0.0005 would change nothing. A double
  // still keeps it.
  double korvo_ad_revenue_0005 = 0, korvo_ad_revenue_001 = 0, korvo_ad_revenue_002 = 0, korvo_ad_revenue_010 = 0,
         korvo_all_revenue_0005 = 0, korvo_all_revenue_001 = 0, korvo_all_revenue_002 = 0, korvo_all_revenue_010 = 0;
  // First of five pairs of a flag and an amount, the last one ending in _div3. Nothing ties the
  // two halves together: writing an amount leaves its flag as it was, so code that changes a pair
  // has to write both.
  bool is_korvo_all_revenue_ltv_020 = false;
  double korvo_all_revenue_ltv_020 = 0;
  bool is_korvo_all_revenue_ltv_050 = false;
  double korvo_all_revenue_ltv_050 = 0;
  bool is_korvo_all_revenue_ltv_100 = false;
  double korvo_all_revenue_ltv_100 = 0;
  bool is_korvo_all_revenue_ltv_200 = false;
  double korvo_all_revenue_ltv_200 = 0;
  bool is_korvo_all_revenue_ltv_200_div3 = false;
  double korvo_all_revenue_ltv_200_div3 = 0, korvo_aj_ad_revenue_010 = 0, korvo_aj_ltv_revenue = 0;
  std::vector<KVIKeyIValueModel> m_List_LvPropConsumePre;
  std::vector<KVSKeySValueModel> m_List_UCustomAttr;
  int m_Ad_Free_Date = 0;
  // These can identify a player, so whatever logs or passes on the whole record carries them
  // along.
  std::string u_player_id, u_player_email;
  int u_fb_like_state = 0, u_pass_state = 0;
  // u_tag_list is a single text while m_UTagList above is a vector of texts. Neither is derived
  // from the other here, so a change to one doesn't show in the other until code writes it there.
  std::string u_tag, u_tag_list;
  double u_ltv = 0;
  int u_skill_level = 0;
  std::string u_abtest, u_testlist, u_abtest_list;
  double u_total_memory = 0;
  std::string u_custom_attr;
  int u_lv_max = 0, u_lv_times_start = 0, u_lv_times_complete = 0, u_lv_times_failed = 0, u_lv_times_revive = 0,
      u_day = 0, u_day_n = 0, u_day_gap = 0, u_day_cohort = 0, u_iap_prediction = 0, u_iap_times = 0;
  double u_iap_amount = 0, u_iap_max = 0;
  std::string u_origin_network, u_origin_campaign, u_origin_adgroup, u_origin_creative, u_adjust_id, u_adjust_cost_type;
  double u_adjust_cost_amount = 0;
  std::string u_adjust_cost_currency, u_qz_userid;
  int u_tend_iap = 0, u_tend_ad_video = 0, u_tend_ad_ngs = 0, u_tend_recall = 0, u_rfm = 0, u_rfm_recency = 100,
      u_rfm_frequency = 0;
  double u_rfm_monetary = 0;
  int u_ad_ngs_times = 0, u_ad_video_times = 0, u_share_times = 0, u_open_times = 0, u_online_times = 0,
      today_lv_times_complete = 0, today_lv_times_start = 0, today_ad_ngs_times = 0, today_ad_video_times = 0,
      today_iap_times = 0, today_online_times = 0, kv_install_data = 0;
  std::string kv_platform, kv_country;
  int kv_version = 0;
  // The text "0", not an empty one: a test with empty() is false even for a new profile.
  std::string kv_tag = "0";
  int kv_version_first = 0;
  std::string kv_lanuage;
  // kv_ad_is_load is an int that starts at 1, while the other numbers in this declaration start at
  // 0. Zeroing the group would therefore not restore its defaults.
  int kv_firebase_iap_prediction = 0, kv_current_week = 0, kv_current_day_hour = 0, kv_current_utc_year_week = 0,
      kv_current_local_year_week = 0, kv_video_gap = 0, kv_ngs_gap = 0, kv_start_gap = 0, kv_ad_is_load = 1,
      kv_video_ecpm = 0, kv_ngs_ecpm = 0, res_xxx = 0, xxxLine = 0, kv_rfm_r = 0, kv_rfm_f = 0, kv_rfm_m = 0,
      u_lv_times_complete_d3 = 0, u_lv_times_complete_d7 = 0, u_lv_times_start_d3 = 0, u_lv_times_start_d7 = 0;
  std::string u_res_list;
  // c_iap_gap_lv starts high, so a condition such as "less than 5" fails for a new profile. With a
  // default of 0 it would hold at once.
  int c_iap_gap_lv = 10000, c_lv_times_failed = 0, c_lv_times_winning = 0, c_lv_difficulty = 0,
      c_lv_times_start_pre3 = 0, c_lv_times_start_pre5 = 0, c_lv_times_start_pre7 = 0, c_lv_times_start_pre10 = 0,
      c_lv_times_start_pre20 = 0, c_lv_times_start_pre30 = 0, c_pass_lv = 0, c_lv_consume = 0, c_lv_consume_pre1 = 0,
      c_lv_consume_pre3 = 0, c_lv_consume_pre5 = 0, c_lv_consume_pre10 = 0, c_lv_prop_consume = 0;
  double u_res_coin_amount = 0, u_res_coin_use_amount = 0, u_res_coin_iap_amount = 0;
  // Last here and last in FIELDS. A new member goes behind it in both lists; anywhere else it
  // would shift the place of all that follow.
  int TEMP_I_DAY_LASTOPEN = 0;

  // Same order as the declarations above. Compare both lists after a change: a swap of two members
  // of one type, such as u_tag and u_tag_list, is easy to overlook.
  FIELDS(USER_I_DAY_LASTOPEN, USER_I_TIMES_PLAY, m_Long_Test, m_Int_DayGapOpen, m_Int_DayN, m_Int_OpenTimes,
         m_Int_Cohort, USER_F_MAX_IAP, USER_I_AILV_EXE_VERSION, USER_I_AILV_SOCRE, USER_I_AILV_CONFIG_TYPE,
         USER_I_OFFLINE_TIME, USER_I_REAL_LEVEL, USER_S_INSTANCE_VERSION, USER_I_LV, USER_I_MAX_LV, USER_I_GAP_NGS,
         USER_I_GAP_VIDEO, USER_S_TOPIC, USER_S_EVENT_ID, USER_S_TAG, USER_S_PLATFORM, USER_I_TEND_IAP,
         USER_I_TEND_VIDEO, USER_I_TEND_NGS, USER_S_NETWORK, USER_S_CAMPAIGN, USER_S_ADGROUP, USER_S_CREATIVE,
         USER_S_COUNTRY, USER_I_RECENCY, USER_I_FREQUENCY, USER_F_MONETARY, USER_I_RFM, USER_I_RFM_R, USER_I_RFM_F,
         USER_I_RFM_M, USER_I_DSA, USER_F_LTV, USER_I_THREE_NGS_TIMES, USER_I_THREE_VIDEO_TIMES, USER_I_DSA_D,
         USER_I_DSA_S, USER_I_DSA_A, USER_I_FIREBASE_IAP, USER_I_IAP_PREDICTION, USER_I_INSTALL_TIME,
         USER_LIST_LV_TIMES, USER_LIST_LV_SUCCESS, m_Push_Language, current_startTimes, current_userConfig,
         current_playTimes, current_maxLevel, current_level, __lastRefreshTotayTime, today_startTimes, today_playTimes,
         today_ngsTimes, today_videoTimes, m_List_PayModel, current_onlineTimes, m_List_NgsTimes, m_List_VideoTimes,
         today_ltv, current_ltv, m_TT_Openid, m_Bool_FirstMigrate, m_List_EffectiveTime, m_List_Times, m_List_TAG,
         m_Bool_IsNGS, m_Bool_IsTimeDebug, m_IsUMP, m_LastOpenData, m_OnlineParametersVersion, m_OnlineParametersData,
         mistplayAttribution, m_QueryCloudStorageStatus, m_List_Params, m_DLCustomValue, u_lv_maxStart,
         m_List_LvTimesStartPre, u_lv_maxComplte, m_List_LvConsumePre, m_List_AIHelpTags, m_Facebook_Token, m_List_Push,
         m_IsNewPushVer, m_List_PGSUnlock, m_List_PGSIncrement, m_List_PGSTotalQuantity, m_List_PGSCurrentQuantity,
         m_EventVersion, m_KVStorageILists, m_KVStorageSLists, m_Geo, m_Int_IsOpenATT, m_Int_DayGapInstall,
         m_Long_StartTimes, m_EventTaskLists, m_LvMainCompleteList, m_LvMainStartList, m_Int_CompleteDays,
         m_Int_StartDays, m_ABTestTagList, m_UResList, m_EventUploadOnce, m_EventUploadOnceDay, m_ResLastCount,
         m_DynamicUserProperty, m_UTagList, m_UAbTestList, korvo_ad_revenue_0005, korvo_ad_revenue_001,
         korvo_ad_revenue_002, korvo_ad_revenue_010, korvo_all_revenue_0005, korvo_all_revenue_001,
         korvo_all_revenue_002, korvo_all_revenue_010, is_korvo_all_revenue_ltv_020, korvo_all_revenue_ltv_020,
         is_korvo_all_revenue_ltv_050, korvo_all_revenue_ltv_050, is_korvo_all_revenue_ltv_100,
         korvo_all_revenue_ltv_100, is_korvo_all_revenue_ltv_200, korvo_all_revenue_ltv_200,
         is_korvo_all_revenue_ltv_200_div3, korvo_all_revenue_ltv_200_div3, korvo_aj_ad_revenue_010,
         korvo_aj_ltv_revenue, m_List_LvPropConsumePre, m_List_UCustomAttr, m_Ad_Free_Date, u_player_id, u_player_email,
         u_fb_like_state, u_pass_state, u_tag, u_tag_list, u_ltv, u_skill_level, u_abtest, u_testlist, u_abtest_list,
         u_total_memory, u_custom_attr, u_lv_max, u_lv_times_start, u_lv_times_complete, u_lv_times_failed,
         u_lv_times_revive, u_day, u_day_n, u_day_gap, u_day_cohort, u_iap_prediction, u_iap_times, u_iap_amount,
         u_iap_max, u_origin_network, u_origin_campaign, u_origin_adgroup, u_origin_creative, u_adjust_id,
         u_adjust_cost_type, u_adjust_cost_amount, u_adjust_cost_currency, u_qz_userid, u_tend_iap, u_tend_ad_video,
         u_tend_ad_ngs, u_tend_recall, u_rfm, u_rfm_recency, u_rfm_frequency, u_rfm_monetary, u_ad_ngs_times,
         u_ad_video_times, u_share_times, u_open_times, u_online_times, today_lv_times_complete, today_lv_times_start,
         today_ad_ngs_times, today_ad_video_times, today_iap_times, today_online_times, kv_install_data, kv_platform,
         kv_country, kv_version, kv_tag, kv_version_first, kv_lanuage, kv_firebase_iap_prediction, kv_current_week,
         kv_current_day_hour, kv_current_utc_year_week, kv_current_local_year_week, kv_video_gap, kv_ngs_gap,
         kv_start_gap, kv_ad_is_load, kv_video_ecpm, kv_ngs_ecpm, res_xxx, xxxLine, kv_rfm_r, kv_rfm_f, kv_rfm_m,
         u_lv_times_complete_d3, u_lv_times_complete_d7, u_lv_times_start_d3, u_lv_times_start_d7, u_res_list,
         c_iap_gap_lv, c_lv_times_failed, c_lv_times_winning, c_lv_difficulty, c_lv_times_start_pre3,
         c_lv_times_start_pre5, c_lv_times_start_pre7, c_lv_times_start_pre10, c_lv_times_start_pre20,
         c_lv_times_start_pre30, c_pass_lv, c_lv_consume, c_lv_consume_pre1, c_lv_consume_pre3, c_lv_consume_pre5,
         c_lv_consume_pre10, c_lv_prop_consume, u_res_coin_amount, u_res_coin_use_amount, u_res_coin_iap_amount,
         TEMP_I_DAY_LASTOPEN)
};
}  // namespace Korvo
