#include "config/Activities.h"
#include "config/ConfigLoader.h"
#include "config/ConstValue.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "config/Texts.h"
#include "config/Towers.h"

template <class T, auto Key>
[[gnu::used]] ConfigTable<T, Key>& ConfigTable<T, Key>::Instance() {
  static auto& table = *new ConfigTable;
  return table;
}

// Every table of the game, in the order in which they load. A new one goes to the end.
const std::vector<TableBase*>& ConfigLoader::Tables() {
  static const std::vector<TableBase*> tables = {
      &IapConfig::Instance(),           &VIPConfig::Instance(),
      &VipPrivilegeConfig::Instance(),  &ExchangeConfig::Instance(),
      &LevelConfig::Instance(),         &WaveConfig::Instance(),
      &WaveExpConfig::Instance(),       &OfflineRewardConfig::Instance(),
      &ChallengeConfig::Instance(),     &DragonLevelConfig::Instance(),
      &UnLockConfig::Instance(),        &QualityConfig::Instance(),
      &ShopTabConfig::Instance(),       &GoodsConfig::Instance(),
      &BuildingConfig::Instance(),      &BaseUpgradeConfig::Instance(),
      &TowerUpLevelConfig::Instance(),  &TowerMergeConfig::Instance(),
      &TowerInfoConfig::Instance(),     &LanguageConfig::Instance(),
      &TalentConfig::Instance(),        &HeadConfig::Instance(),
      &HeadFrameConfig::Instance(),     &ConstConfig::Instance(),
      &RewardedVideoConfig::Instance(), &InterstitialTriggerConfig::Instance(),
      &GuideConfig::Instance(),         &GuideTriggerConfig::Instance(),
      &MonsterConfig::Instance(),       &MonsterInfoConfig::Instance(),
      &SkillConfig::Instance(),         &BuffConfig::Instance(),
      &RandBuffConfig::Instance(),      &BulletConfig::Instance(),
      &AttributeConfig::Instance(),     &RankingRewardConfig::Instance(),
      &TimesConfig::Instance(),         &ActivityConfig::Instance(),
      &ActivityGiftConfig::Instance(),  &SevenDaySignConfig::Instance(),
      &RoleConfig::Instance(),          &RoleUpLevelConfig::Instance(),
      &GetWayConfig::Instance(),        &PassportConfig::Instance(),
      &PassportItemConfig::Instance(),  &PropConfig::Instance(),
      &PropPriceConfig::Instance(),     &LimitGainConfig::Instance(),
      &RewardBoxConfig::Instance(),     &RandBuildingConfig::Instance(),
      &AudioConfig::Instance(),         &LevelMusicConfig::Instance(),
  };
  return tables;
}
