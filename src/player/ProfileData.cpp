#include "player/ProfileData.h"

#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/PlayerModule.h"
#include "player/TowerModule.h"
#include "player/VIPModule.h"

ProfileData ProfileData::GenerateSelfData(ELevelMode mode, int level) {
  PlayerModule& player = PlayerModule::Instance();
  const LevelModule& levels = LevelModule::Instance();
  ProfileData data{.ID = player.ID(),
                   .Name = player.Name(),
                   .HeadId = player.HeadId(),
                   .FrameId = player.FrameId(),
                   .VipLevel = VIPModule::Unlocked() ? VIPModule::Instance().CurLevel() : -1,
                   .TopWave = LevelModule::NumberOf(level) * 100 + levels.GetLevelData(level).TopWave,
                   .Star = levels.GetTotalStarByMode(mode)};
  for (const HeroData* hero : CollectModule::Instance().HeroList())
    if (hero->IsUnlock) data.Heroes[hero->ID] = hero->Level;
  for (const TowerData* tower : TowerModule::Instance().TowerList()) {
    if (!tower->Unlock) continue;
    if (tower->TowerType == ETowerType::Skill) data.Skills.push_back(tower->TowerId);
    if (tower->TowerType == ETowerType::Tower) data.Towers[tower->TowerId] = tower->Level;
  }
  return data;
}
