#pragma once
#include "config/Progress.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

class ActorBuilding;
struct DamageData;

// The tutorial: lessons of a few steps each. The steps stand in Guide.csv, what begins a lesson in GuideTrigger.csv.
// This module knows where the player is; GuideWindow shows the step and says CurrGuideOver when he has done it.
//
// - One lesson runs at a time. What becomes due in a battle meanwhile is forgotten, the menu looks again after each.
// - One that was interrupted by a kill begins again with its first step, as soon as its moment comes again.
// - It never outlives what it is about: it ends with its wave and with its battle, and when it cannot be shown.
class GuideModule final : public DataBase<GuideModule> {
 public:
  using Parameters = std::vector<int>;
  using Test = std::function<bool(const Parameters&)>;  // whether a trigger's parameters are those of this moment

  void InitData() override;

  int CurrGuideId() const { return _currGuideId.Get(); }  // the step, 0 for none
  int CurrGuideGroup() const { return _currGuideGroup.Get(); }
  const ::GuideCfg* GuideCfg() const { return GuideConfig::Get(CurrGuideId()); }
  bool IsStartGuide() const { return _isStartGuide; }  // the step is on the screen
  bool IfGuideIsComplete(int group) const { return _completedGroups.Contains(group); }

  void StartGuide() { _isStartGuide = true; }
  void CompleteCurrGroup();  // also without the rest of its steps

  // Off for who needs no lessons, such as a script that plays; what runs ends.
  bool IsOpenGuide() const { return _isOpenGuide.Get(); }
  void SetOpenGuide(bool on);
  void ClearGuideData();  // a new player

  // ---- what the step points at. A list is shorter if something is not to be had, and has a nullptr for what has gone
  // in the meantime.
  static Object* FindRoot(std::string_view name);                // a window that is shown, or an object of the scene
  Task<Object*> WaitUI(std::string name, double seconds) const;  // until nothing covers it
  Task<std::vector<Object*>> GetClickTargets() const;            // at rest, so that their places are final
  Task<std::vector<Object*>> GetMoveTargets() const;

 private:
  struct Lesson {
    int group;
    EGuideTriggerType type;  // of what begins it
    std::vector<const ::GuideCfg*> steps;
  };
  const Lesson* Find(int group) const;
  const Lesson* Running() const { return _isRunning ? Find(CurrGuideGroup()) : nullptr; }

  // ---- what begins a lesson
  bool IsOpen(const Lesson& lesson) const;  // it may still begin
  bool CanTrigger(const Lesson& lesson, const Test& test) const;
  void TryStartGroup(EGuideTriggerType type, Test test);
  Task<> StartGroup(const Lesson* lesson, Test test);
  void TryMain();
  Task<> OnWave();
  void OnNoValidGrid();
  void OnBattleOver();
  void ListenToBattle();
  void OnHpChange(const DamageData& hit);

  // ---- what ends a step
  void OnCurrGuideOver();
  void ShowStep(const ::GuideCfg& step);
  Task<> AutoComplete(int step);
  void OnPlaceBuilding(const ActorBuilding& building);
  void CheckMerge();

  Task<std::vector<Object*>> GetTargets(std::string root, std::vector<std::string> paths) const;

  SerializeInt _currGuideGroup{"GuideModule.CurrGuideGroup", 0}, _currGuideId{"GuideModule.CurrGuideId", 0};
  SerializeBool _isOpenGuide{"GuideModule.IsOpenGuide", true};
  SerializeList<int> _completedGroups{"GuideModule.CompletedGroups"};

  std::vector<Lesson> _lessons;  // in the order of the table
  std::vector<int> _waiting;     // groups that are about to begin
  bool _isRunning = false;       // a lesson has begun since the program started
  bool _isStartGuide = false;
  Life _battle, _battleEvents;  // lessons that wait in a battle; the listeners there
};
