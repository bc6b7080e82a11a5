#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/towers/ActorTower.h"

// Buffs that give their numbers, or skills, to others. What is given stays given.
namespace {
bool Holds(const std::vector<int>& list, int value) { return std::find(list.begin(), list.end(), value) != list.end(); }

void GiveToTowers(const Attribute& attr) {
  const auto all = BattleManager::Actors().buildings.All();
  for (ActorBuilding* building : std::vector(all.begin(), all.end()))
    if (auto* tower = dynamic_cast<ActorTower*>(building)) tower->AddAttr(attr);
}

// To what heroes have learned from towers.
void GiveToTowerSkillsOfHeroes(const Attribute& attr) {
  const auto isOfTower = [](int skill) {
    const auto& towers = TowerInfoConfig::GetList();
    return std::any_of(towers.begin(), towers.end(), [=](const TowerInfoCfg& row) { return Holds(row.Skills, skill); });
  };
  for (const ActorHeroBase* hero : BattleManager::Actors().heroes.All())
    for (SkillBase* skill : hero->GetAllSkills())
      if (isOfTower(skill->ID())) skill->AddAttr(attr);
}
}  // namespace

// To the skills, buffs or actors that its row names.
class BuffAddAttr final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    ActorBase& actor = *GetActor();
    const std::vector<int>& ids = Cfg().TargetIDs;
    switch (Cfg().TargetType) {
      case EBuffTargetType::Skill:
        for (int id : ids)
          if (ids[0] == -1)
            for (SkillBase* skill : actor.GetAllSkills()) skill->AddAttr(Attr());
          else if (SkillBase* skill = actor.GetSkill(id))
            skill->AddAttr(Attr());
        break;
      case EBuffTargetType::Buff:
        for (int id : ids)
          if (BuffBase* buff = actor.GetBuff(id); buff && buff != this) buff->AddAttr(Attr());
        break;
      case EBuffTargetType::Self: actor.AddAttr(Attr()); break;
      case EBuffTargetType::SkillType:
        for (int type : ids)
          for (SkillBase* skill : actor.GetAllSkills())
            for (ESkillType own : skill->Cfg().Types)
              if (static_cast<int>(own) == type) skill->AddAttr(Attr());
        break;
      case EBuffTargetType::BuffEffectType:
        for (int type : ids)
          for (const auto& buff : actor.GetAllBuff())
            if (buff.get() != this && static_cast<int>(buff->EffectType()) == type) buff->AddAttr(Attr());
        break;
      case EBuffTargetType::TowerOccupation:
        if (IsForTowers()) GiveToTowers(Attr());
        break;
      case EBuffTargetType::SkillOccupation: GiveToTowerSkillsOfHeroes(Attr()); break;
      default: break;
    }
  }

 protected:
  void RegisterEvent() override {
    BuffBase::RegisterEvent();
    if (IsForTowers())
      BattleEvent::AddEvent<EBattleEvent::CreateTower>(life, [this](ActorTower& tower) { tower.AddAttr(Attr()); });
  }
  // Every layer gives all once more.
  bool StacksAttr() const override { return TriggerType() != ETriggerType::OnAdd; }

 private:
  bool IsForTowers() const {
    return Cfg().TargetType == EBuffTargetType::TowerOccupation && !Cfg().TargetIDs.empty() && Cfg().TargetIDs[0] == -1;
  }
};
EXPORT_BUFF(BuffAddAttr)

// To all towers or all heroes, and to every tower that comes.
class BuffGlobal final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    if (Cfg().TargetType == EBuffTargetType::TowerOccupation) GiveToTowers(Attr());
    if (Cfg().TargetType == EBuffTargetType::SkillOccupation) GiveToTowerSkillsOfHeroes(Attr());
  }

 protected:
  void RegisterEvent() override {
    BuffBase::RegisterEvent();
    BattleEvent::AddEvent<EBattleEvent::CreateTower>(life, [this](ActorTower& tower) { tower.AddAttr(Attr()); });
  }
};
EXPORT_BUFF(BuffGlobal)

// Skills, to its actor, or to the cannon of the home that BindID counts from 1.
class BuffAddSkill final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    ActorBase* receiver = GetActor();
    if (const auto* home = dynamic_cast<const ActorHome*>(receiver); home && Cfg().BindID > 0) {
      if (Cfg().BindID > std::ssize(home->homeTowers)) return;
      receiver = home->homeTowers[static_cast<std::size_t>(Cfg().BindID) - 1];
    }
    for (int skill : Cfg().Args) receiver->AddSkill(skill);
  }
};
EXPORT_BUFF(BuffAddSkill)

// Speeds up, or slows down, every enemy in its actor's range.
class BuffAreaSpeed final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnEnterRange(int enemy) override {
    OnOutRange(enemy);
    auto* actor = dynamic_cast<ActorEnemyBase*>(BattleManager::GetActor(enemy));
    if (actor && !actor->IsUnmoved()) _inside.emplace_back(enemy, actor->Hold(GetAttr(EAttr::SpeedBonus)));
  }
  void OnOutRange(int enemy) override {
    std::erase_if(_inside, [=](const auto& inside) { return inside.first == enemy; });
  }
  void Release() override {
    _inside.clear();
    BuffBase::Release();
  }

 private:
  std::vector<std::pair<int, std::shared_ptr<Life>>> _inside;  // each goes at another speed while his life lasts
};
EXPORT_BUFF(BuffAreaSpeed)
