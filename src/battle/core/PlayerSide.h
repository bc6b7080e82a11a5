#pragma once
#include <utility>
#include <vector>

#include "battle/run/Settlement.h"

class ActorBase;
class SkillBase;
struct GuideCfg;
struct TowerInfoCfg;

// What the player brings into a battle, and what he takes home. The one place where the battle knows his modules.
class PlayerSide {
 public:
  explicit PlayerSide(EBattleType type) : _type(type) {}

  // ---- brought along
  std::vector<int> Heroes() const;                        // ready to fight, by id
  std::vector<int> StandingBuffs(int level) const;        // of his heroes' levels and the chosen mode cards
  std::vector<std::pair<int, float>> TimedGains() const;  // buffs, and the seconds they still last
  int SpeedIndex() const;                                 // of a new run: 1 once he has watched all ads of a day for it
  bool IsUnlocked(int feature) const;
  int LockBonus() const;      // how many more kinds of towers he may lock than usual
  bool IsWithoutAds() const;  // he paid for that
  void EquipTower(ActorBase& tower, const TowerInfoCfg& kind) const;  // what its kind has learned, and talents
  void EquipHome(ActorBase& home) const;    // talents, upgrades of the base, the Keeper's skills
  void EquipHero(ActorBase& hero) const;    // his level, and talents
  void EquipSkill(SkillBase& skill) const;  // one of the Keeper's: its numbers at its level, and talents

  // ---- taken home
  int CurrLevel() const;  // the next to win
  int TopWave(int level) const;
  void PassWave(int level, int wave) const;
  void PassLevel(int level, bool isWin, const Settlement& result) const;
  void TakeTry() const;  // the battle against a dragon has begun
  void AddProp(int prop, int num) const;
  std::vector<RewardShow> OpenBox(int box) const;  // what is in it, not given yet
  bool CanRevive() const;
  void ResetRefreshTimes() const;  // redraws of offers without pay

  // ---- how far he is
  bool IsTowerUnlocked(int kind) const;
  std::vector<int> UnlockedCards() const;  // by upgrades of the base
  std::vector<int> FreshCards() const;     // those among them that no run has offered yet
  static bool IsVain(int card);            // a Ticket for who sees no ads
  const GuideCfg* GuideStep() const;
  bool IsGuided() const;  // that step is on the screen

 private:
  const EBattleType _type;
};
