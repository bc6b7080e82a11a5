#pragma once
#include "battle/flow/BattleModeBase.h"
#include "config/Levels.h"

// A level: waves out of its table, each with a building phase before it.
class BattleModeMain final : public BattleModeBase {
 public:
  BattleModeMain() : BattleModeBase(EBattleType::Main) {}
  void Revive() override;
  std::string GetShowWave() const override;
  void Meet(int monster) override;

 protected:
  void OnStart() override;
  void CreateWave(bool isRecover, bool needBuilding) override;

 private:
  const WaveCfg* GetWave(int wave) const;
  void DealBoxes(const WaveCfg& row);
  const LevelCfg* _levelCfg = nullptr;
};

// The monsters of a group, such as "2101|6;2110|1". A boss always speaks, and so do as many others as are asked for.
void GenerateGroup(const ListText<" ;|", MonsterCfg>& group, int line, int speakers, BattleWaves::Queue& queue);
