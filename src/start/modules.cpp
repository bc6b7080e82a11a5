#include "start/modules.h"

#include "battle/core/PlayerSide.h"
#include "battle/run/BattleModule.h"
#include "framework/SettingModule.h"
#include "player/ActivityManager.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/ChallengeModule.h"
#include "player/CollectModule.h"
#include "player/GuideModule.h"
#include "player/IAPManager.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/OfflineRewardModule.h"
#include "player/PassportModule.h"
#include "player/PlayerModule.h"
#include "player/PlayerReport.h"
#include "player/RankingModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/ShopModule.h"
#include "player/SignModule.h"
#include "player/StaminaModule.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "player/VIPModule.h"
#include "tutorial/GuideTriggers.h"

template <class... Modules>
static void Start() {
  (Modules::Instance(), ...);
}

// The game was killed between the end of a battle and its reward, or as the player was asked whether he goes on for
// Gems.
static void PayLastBattle() {
  BattleModule& battle = BattleModule::Instance();
  const BattleData* run = battle.Data();
  if (run && run->State == EBattleState::HomeDead) {
    const PlayerSide player(run->Type);
    player.PassLevel(run->Level, false, battle.Settle(false, player.TopWave(run->Level)));
  }
  if (run && run->State >= EBattleState::HomeDead) battle.ClearBattleData();
  const std::vector<RewardShow> rewards = battle.TakeSettleReward();
  if (!rewards.empty()) RewardManager::GetReward(rewards);
}

void StartPlayerModules() {
  Start<PlayerModule, VIPModule, BagModule, BattleModule, SettingModule, CollectModule, TowerModule, LevelModule,
        LevelModes, ShopModule, TalentModule, TimesModule, SignModule, OfflineRewardModule, ActivityModule,
        PassportModule, ChallengeModule, StaminaModule, RankingModule, BaseCultivateModule, UnlockManager,
        ActivityManager, RedManager, IAPManager, PlayerReport>();
  GuideModule::Instance().InitData();
  GuideTriggers::Instance().InitData();
  PayLastBattle();
}
