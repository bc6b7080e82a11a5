#pragma once
#include <utility>
#include <vector>

#include "battle/controller/RunWorld.h"
#include "battle/controller/Settlement.h"

class ActorHeroBase;
class ActorHome;
class ActorTower;
class BattleModeBase;
class SkillBase;

// What the player brings into a battle, and what he takes home. The one place where the battle knows his modules.
class PlayerSide final : public RunWorld {
 public:
  explicit PlayerSide(const BattleModeBase& mode) : _mode(mode) {}

  // ---- brought along
  std::vector<int> Heroes() const;                        // ready to fight, by id
  std::vector<int> StandingBuffs(int level) const;        // of his heroes' levels and the chosen mode cards
  std::vector<std::pair<int, float>> TimedGains() const;  // buffs, and the seconds they still last
  int SpeedIndex() const;                                 // 1 once he has the faster speed
  bool IsUnlocked(int feature) const;
  int LockBonus() const;                  // how many more kinds of towers he may lock than usual
  bool IsWithoutAds() const;              // he paid for that
  void Equip(ActorTower& tower) const;    // what its kind has learned, and talents
  void Equip(ActorHome& home) const;      // talents, upgrades of the base, the Keeper's skills
  void Equip(ActorHeroBase& hero) const;  // his level, and talents
  void Equip(SkillBase& skill) const;     // one of those: its numbers at its level, and talents

  // ---- taken home
  int CurrLevel() const;  // the next to win
  int TopWave(int level) const;
  void PassWave(int level, int wave) const;
  void PassLevel(int level, bool isWin, const Settlement& result) const;
  void AddProp(int prop, int num) const;
  bool CanRevive() const;
  void ResetRefreshTimes() const;  // redraws of offers without pay

  // ---- what the run asks
  const BattleMap& Map() const override;
  void SaveBoard(BattleData& run) const override;
  int CountBuildings(int towerKind) const override;
  bool HeroesHaveSkill(int skill) const override;
  float HomeHealth() const override;
  float DragonProgress() const override;
  bool IsTowerUnlocked(int kind) const override;
  std::span<const int> UnlockedCards() const override;
  std::span<const int> FreshCards() const override;
  const GuideCfg* GuideStep() const override;
  bool IsGuided() const;  // that step is on the screen

 private:
  const BattleModeBase& _mode;
  mutable std::vector<int> _cards;
};
