#pragma once
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Clips.h"
#include "engine/Image.h"

class ActorEnemyDragonHead;

// The way of a dragon, by the share of it that lies behind: 0 is his hole, 1 the end of the road. Its corners are
// round.
class DragonRoad {
 public:
  DragonRoad() = default;
  explicit DragonRoad(std::span<const glm::vec2> points);
  float Length() const { return _length; }  // in units
  glm::vec2 At(float share) const;

 private:
  std::vector<glm::vec2> _points;
  std::vector<float> _way;  // from the hole to each of them
  float _length = 1;
};

// A piece of a dragon. He is balls on a string: the head (see below) draws the balls along the road, and each ball
// drags some pieces of its own that nobody sees. Towers aim at these as well; what hits them, the ball feels.
//
// A piece does not walk, and nothing pushes it off the string: its place is a share of the road, which the head says.
class ActorEnemyDragon : public ActorEnemyBase {
 public:
  static constexpr float Space = .1f;  // units from piece to piece

  Maybe<Sprite> load;           // what the ball carries
  Maybe<Object> basket, flame;  // flame: grey, but in a rage it burns
  Maybe<Object> turns;          // what looks where he goes
  FIELDS_OF(ActorEnemyBase, ball, load, basket, flame, turns)

  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void SetInfo(const CreateMonsterInfo& info) override;
  void OnUpdate() override;
  void Hide() override;

  bool hasJoined = false;                               // the line, after it came out of the hole
  bool IsMain() const { return _createInfo.Arg == 0; }  // a ball or the head
  float Progress() const { return _progress; }
  float PathLength() const { return _road ? _road->Length() : 1; }
  float UseProgress() const { return Space * static_cast<float>(_pieces) / PathLength(); }  // the share he covers
  void SetRoad(const DragonRoad& road);                                                     // begins at its hole
  virtual void SetProgress(float share, bool onlySelf);
  void SetHead(ActorEnemyDragonHead* head) { _head = head; }
  void SetNoControl(bool rages);
  void Clack();  // another ball bumped into it

  glm::vec2 WorldPos() const override { return _aim; }  // the middle of the ball
  glm::vec2 BodyPos() const override { return _aim; }
  bool IsAlive() const override { return _progress > 0 && ActorBase::IsAlive(); }
  const ActorEnemyBase* Whole() const override { return _nodeParent ? _nodeParent.Get() : this; }
  bool HasPieces() const override { return true; }
  // Some hits take a share of it, whichever piece they meet.
  double GetHpMax(bool isInit = false) const override {
    return _nodeParent ? _nodeParent->GetHpMax(isInit) : ActorEnemyBase::GetHpMax(isInit);
  }
  void SetPos(glm::vec2) override {}
  void SetPath(std::span<const glm::vec2>, bool) override {}
  void SetFlip(float x) override;
  std::shared_ptr<Life> Hold(float share) override;

  DamageData OnHurt(DamageData hit, std::string_view eff = {}, int soundID = 0) override;
  void OnDead(DamageData& hit) override;
  BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0) override;

 protected:
  void CreateStateMachine() override {}
  void CreateBuffs() override {}  // nobody has any in the hole
  virtual void CreateNodes();
  void DoOutShow() override {}
  std::string_view FallenLook() const override { return "eff_coil_fallen"; }

  Maybe<Clips> ball;

 private:
  void ShowLoad();

  const DragonRoad* _road = nullptr;
  int _pieces = 1;
  float _progress = 0, _fullSize = 1;
  glm::vec2 _aim{0, 0};
  Ref<ActorEnemyDragonHead> _head;
  Ref<ActorEnemyDragon> _nodeParent;
  std::vector<Ref<ActorEnemyDragon>> _listNodes;  // front to back
};

// Leads the balls of one road. He feels no hit. When some of his balls are gone he comes back to close the gap; at the
// end of the road he knocks at the home.
class ActorEnemyDragonHead final : public ActorEnemyDragon {
 public:
  Maybe<Object> steam;  // out of his ears, in a rage
  FIELDS_OF(ActorEnemyDragon, steam)

  bool hasMore = false;  // balls that are still in the hole

  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void OnUpdate() override;
  void AddBody(ActorEnemyDragon& body);
  bool IsInRage() const { return _rages; }
  bool IsClean() const;        // all balls that came are gone
  bool CanCreateBody() const;  // the last one has left the hole
  double GetLeftHP() const;
  void SetProgress(float share, bool onlySelf) override;
  // As far as that, if he is further on. speed: the share of the road that he goes in a second.
  void GotoBack(float share, float speed);
  std::shared_ptr<Life> Hold(float share) override;

  bool CanHit(int) const override { return false; }
  bool IsAlive() const override { return ActorBase::IsAlive(); }
  DamageData OnHurt(DamageData hit, std::string_view = {}, int = 0) override { return hit; }
  ActorBase* GetTarget() override;
  BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0) override;
  void RemoveBuff(int id) override;

  // ---- for his states
  bool CheckBack();                       // some balls are gone, and he has others
  float GetBackTo() const;                // his place once they have closed up
  bool DoBack(float backTo, float step);  // true when everybody is in his place
  Task<> Meet();                          // the ends have met

 protected:
  void CreateStateMachine() override;
  void CreateNodes() override {}  // who aimed at them would hurt nobody
  std::string_view FallenLook() const override { return {}; }

 private:
  void CheckBuff();
  std::vector<Ref<ActorEnemyDragon>> _listBody;  // front to back
  std::size_t _gap = 0;                          // where the last ball was lost
  std::map<float, std::weak_ptr<Life>> _held;    // by the share that he is slower
  bool _rages = false;
};
