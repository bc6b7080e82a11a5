#include "player/RankingModule.h"

#include "config/Activities.h"
#include "engine/BesideFrame.h"
#include "engine/Json.h"
#include "framework/SdkManager.h"
#include "framework/TimeHelper.h"
#include "player/LevelModule.h"
#include "player/PlayerModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/UnlockManager.h"
#include "services/actions/KorvoSDK.h"
#include "services/ranking/KVRaninSDK.h"

using Korvo::KorvoSDK;
using Korvo::KVRaninSDK;

static constexpr double REFRESH_AFTER = 300;  // seconds

void RankingModule::Init() {
  Log::Info("RankingModule.InitData");
  InitSDK();
  for (ELevelMode mode : LevelModule::MODES) UpdateRedDotState(mode);
  Log::Info("Ranking red dot states initialized");
  AddListener<EGameEvent::DayChange>([this] { Start(life, RenewRewards()); });
  AddListener<EGameEvent::PassWave>([this](int level) { UpdatePlayerRankingData(level); });
  Start(life, KeepSending());
}

// ---- the service

bool RankingModule::IsAsleep() { return !KVRaninSDK::Instance().IsConnected(); }

// Before each request: the phone may know the country later than the player.
bool RankingModule::InitSDK() {
  const std::string& id = PlayerModule::Instance().ID();
  const std::string country = KorvoSDK::UTGetCountryCode();
  if (id.empty() || country.empty()) return false;
  KVRaninSDK::Instance().setMonBehaviour(life);
  KVRaninSDK::Instance().Init(std::string(SdkManager::BundleId), id, country);
  if (!std::exchange(_sdkInitialized, true))
    Log::Info("RankingSDK init. bundleId: {0} country: {1}", SdkManager::BundleId, country);
  return true;
}

const char* RankingModule::GetRankingId(ELevelMode mode) {
  constexpr std::array IDS{"solo.global.norm.dungeon", "solo.global.hard.dungeon", "solo.global.hell.dungeon"};
  return IDS.at(IndexOf(mode));
}

// ---- the lists

bool RankingModule::ShouldRefresh(ELevelMode mode) const {
  // The clock may have been wrong then.
  return std::abs(TimeHelper::GetTimeStamp() - _lastRefreshTime.GetValue(IndexOf(mode))) >= REFRESH_AFTER;
}

Task<RankingModule::List> RankingModule::GetRankingData(ELevelMode mode, bool forceRefresh) {
  if (forceRefresh || ShouldRefresh(mode) || !IsReached(mode)) co_await RequestRankingData(mode);
  co_return GetCachedRankingData(mode);
}

Task<> RankingModule::RequestRankingData(ELevelMode mode) {
  if (IsAsleep()) co_return;
  Log::Info("Requesting ranking data for {0}", EnumName(mode));
  const std::size_t index = IndexOf(mode);
  Start(life, Send(mode));  // so that the list knows of it
  co_await Until([this, index] { return !_isSending[index]; });

  struct Answer {
    bool isSuccess = false;
    KVRaninSDK::Rows rows;
  };
  const Reply<Answer> reply;
  if (InitSDK())
    KVRaninSDK::Instance().FetchRanking(
        GetRankingId(mode), KorvoSDK::UTGetCountryCode(), 0, 100,
        [reply, mode](bool isSuccess, int code, const std::string& message, KVRaninSDK::Rows rows) {
          if (isSuccess)
            Log::Info("Fetch ranking data success, mode: {0}, code: {1}, message: {2}, count: {3}", EnumName(mode),
                      code, message, rows ? rows->size() : 0);
          else
            Log::Error("Fetch ranking data failed, mode: {0}, code: {1}, message: {2}", EnumName(mode), code, message);
          reply.Set({isSuccess, std::move(rows)});
        });
  else
    reply.Set({});
  Answer answer = co_await reply;
  _isUnreached[index] = !answer.isSuccess;
  _lastRefreshTime.SetValue(index, TimeHelper::GetTimeStamp());
  if (!answer.rows) co_return;  // nothing new

  const std::size_t sent = answer.rows->size();
  RankingLists::Rows rows = co_await BesideFrame([infos = std::move(*answer.rows)] { return ToRanking(infos); });
  if (rows.size() < sent) Log::Info("{0} rows of the ranking cannot be read", sent - rows.size());
  Log::Info("Ranking data loaded for {0}: {1} players", EnumName(mode), rows.size());
  UpdateRankingData(mode, std::move(rows));
}

void RankingModule::UpdateRankingData(ELevelMode mode, RankingLists::Rows rows) {
  for (const RankingData& row : rows)
    if (row.Info.ID == PlayerModule::Instance().ID()) {
      TakeOwnRow(mode, row);
      break;
    }
  _lists.Set(mode, std::move(rows));
  UpdateRewardState(mode);
  GlobalEvent::DispatchEvent<EGameEvent::RankingDataRefreshed>(mode);
}

int RankingModule::GetPlayerRank(ELevelMode mode) {
  const List list = GetCachedRankingData(mode);
  for (std::size_t i = 0; i < list->size(); ++i)
    if ((*list)[i].Info.ID == PlayerModule::Instance().ID()) return static_cast<int>(i) + 1;
  return -1;
}

// ---- the player's own row

RankingData RankingModule::GetPlayerRankingData(ELevelMode mode) const {
  const auto row = _playerRankingData.GetValue(IndexOf(mode));
  return row ? *row : RankingData{.Info = ProfileData::GenerateSelfData(mode, 0)};
}

// The list may be older than what he has reached, or newer if he plays on two phones.
void RankingModule::TakeOwnRow(ELevelMode mode, const RankingData& listed) {
  const std::size_t index = IndexOf(mode);
  auto row = _playerRankingData.GetValue(index);
  if (!row || listed.IsBetterThan(*row))
    row = listed;
  else if (row->IsBetterThan(listed))
    _isUnsent.SetValue(index, true);
  row->Rank = listed.Rank;
  _playerRankingData.SetValue(index, std::move(row));
}

void RankingModule::UpdatePlayerRankingData(int level) {
  const ELevelMode mode = LevelModule::ModeOf(level);
  const std::size_t index = IndexOf(mode);
  const auto saved = _playerRankingData.GetValue(index);
  RankingData row{.Rank = saved ? saved->Rank : -1, .Info = ProfileData::GenerateSelfData(mode, level)};
  const ProfileData before = saved ? saved->Info : row.Info;  // the first result is not news
  row.Info.TopWave = std::max(before.TopWave, row.Info.TopWave);
  _playerRankingData.SetValue(index, row);
  if (row.Info.TopWave == before.TopWave && row.Info.Star == before.Star) return;
  _lastRefreshTime.SetValue(index, 0);
  _isUnsent.SetValue(index, true);
  Start(life, Send(mode));
  GlobalEvent::DispatchEvent<EGameEvent::PlayerRankingDataChanged>(mode, row);
}

// Until the service has his best result or cannot be reached. He may win more meanwhile.
Task<> RankingModule::Send(ELevelMode mode) {
  const std::size_t index = IndexOf(mode);
  if (std::exchange(_isSending[index], true)) co_return;
  while (_isUnsent.GetValue(index)) {
    const RankingData row = GetPlayerRankingData(mode);
    if (!co_await UploadPlayerRankingData(mode, row)) break;
    _lastRefreshTime.SetValue(index, 0);
    if (!GetPlayerRankingData(mode).IsBetterThan(row)) _isUnsent.SetValue(index, false);
  }
  _isSending[index] = false;
}

Reply<bool> RankingModule::UploadPlayerRankingData(ELevelMode mode, const RankingData& data) {
  const bool isReady = !IsAsleep() && InitSDK();
  Log::Info("Uploading ranking data for {0}: Level={1}, Wave={2}, Stars={3} SDK Initialized: {4}", EnumName(mode),
            data.GetLevelId(), data.GetWave(), data.Info.Star, isReady);
  const Reply<bool> isThere;
  if (!isReady) {
    isThere.Set(false);
    return isThere;
  }
  const int hoursToMidnight = static_cast<int>(TimeHelper::GetZeroLeftSecond() / 3600) % 24;
  KVRaninSDK::Instance().CommitRankingScore(
      PlayerModule::Instance().ID(), GetRankingId(mode), {data.Info.TopWave, data.Info.Star, hoursToMidnight},
      ToIndentedJson(data.Info), true, [isThere, mode](bool isSuccess, int code, const std::string& message) {
        Log::Info("Commit ranking score result: {0}, code: {1}, message: {2}", isSuccess, code, message);
        if (isSuccess)
          Log::Info("Ranking data uploaded successfully for {0}", EnumName(mode));
        else
          Log::Error("Ranking data upload failed for {0}", EnumName(mode));
        isThere.Set(isSuccess);
      });
  return isThere;
}

Task<> RankingModule::KeepSending() {
  while (true) {
    for (ELevelMode mode : LevelModule::MODES)
      if (!IsAsleep() && _isUnsent.GetValue(IndexOf(mode))) Start(life, Send(mode));
    co_await UnscaledSeconds(REFRESH_AFTER);
  }
}

// ---- the gift of the day

bool RankingModule::CanClaimReward(ELevelMode mode) const {
  const auto claimed = static_cast<std::int64_t>(_lastClaimTime.GetValue(IndexOf(mode)));
  return TimeHelper::DayNumberOfDateTime(TimeHelper::GetDateTime(claimed)) !=
         TimeHelper::DayNumberOfDateTime(TimeHelper::GetDateTimeNow());
}

const RankingRewardCfg* RankingModule::GetRankingRewardConfig(ELevelMode mode) {
  const int rank = GetPlayerRank(mode);
  for (const RankingRewardCfg& row : RankingRewardConfig::GetList())
    if (row.Mode == mode && rank >= 1 && row.Min <= rank && rank <= row.Max) return &row;
  return nullptr;
}

void RankingModule::UpdateRewardState(ELevelMode mode) {
  const bool isOpen = mode == ELevelMode::Normal || UnlockManager::GetIsUnlockById(UnlockManager::LEVEL_MODES);
  SetRewardState(mode, isOpen && CanClaimReward(mode) && GetRankingRewardConfig(mode));
}

void RankingModule::SetRewardState(ELevelMode mode, bool state) {
  _rewardStates.SetValue(IndexOf(mode), state);
  UpdateRedDotState(mode);
  GlobalEvent::DispatchEvent<EGameEvent::RankingRewardStateChanged>(mode, state);
}

ERedType RankingModule::GetRedTypeForMode(ELevelMode mode) {
  return ERedType::RANKING_REWARD_NORMAL + static_cast<int>(mode);
}

void RankingModule::UpdateRedDotState(ELevelMode mode) const {
  RedManager::Instance().SetRed(GetRedTypeForMode(mode), GetRewardState(mode));
  const auto& states = _rewardStates.Get();
  RedManager::Instance().SetRed(ERedType::RANKING, std::count(states.begin(), states.end(), true) > 0);
}

Reply<bool> RankingModule::ClaimReward(ELevelMode mode) {
  const Reply<bool> given;
  Start(life, GiveReward(mode, given));
  return given;
}

Task<> RankingModule::GiveReward(ELevelMode mode, Reply<bool> given) {
  const std::size_t index = IndexOf(mode);
  if (_isClaiming[index]) co_return given.Set(false);
  if (!CanClaimReward(mode)) {
    Log::Warn("Cannot claim reward for {0}, already claimed today", EnumName(mode));
    co_return given.Set(false);
  }
  _isClaiming[index] = true;
  if (ShouldRefresh(mode)) co_await RequestRankingData(mode);
  _isClaiming[index] = false;
  const RankingRewardCfg* row = GetRankingRewardConfig(mode);
  if (!row) {
    Log::Warn("No reward config found for {0}", EnumName(mode));
    co_return given.Set(false);
  }
  RewardManager::GetReward(ToRewardShow(row->RewardId, row->RewardNum));
  Log::Info("Claimed ranking reward for {0}, reward config ID: {1}", EnumName(mode), row->ID);
  _lastClaimTime.SetValue(index, TimeHelper::GetTimeStamp());
  SetRewardState(mode, false);
  GlobalEvent::DispatchEvent<EGameEvent::RankingRewardClaimed>(mode, *row);
  given.Set(true);
}

Task<> RankingModule::RenewRewards() {
  for (ELevelMode mode : LevelModule::MODES) {
    if (ShouldRefresh(mode)) co_await RequestRankingData(mode);
    UpdateRewardState(mode);
  }
  Log::Info("Ranking red dots updated on day change");
}

EXPORT_MODULE(RankingModule)
