#pragma once
#include "config/Progress.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// How far the player is in the tutorial: lessons of a few steps each, which stand in Guide.csv. What begins a lesson
// and ends a step is known to tutorial/; this tells of the step that is due by StartGuide, and hears of its end by
// CurrGuideOver.
//
// One lesson runs at a time. One that was interrupted by a kill begins again with its first step.
class GuideModule final : public DataBase<GuideModule> {
 public:
  struct Lesson {
    int group;
    const GuideTriggerCfg* trigger;  // what begins it
    std::vector<const ::GuideCfg*> steps;
  };

  void InitData() override;

  int CurrGuideId() const { return _currGuideId.Get(); }  // the step, 0 for none
  int CurrGuideGroup() const { return _currGuideGroup.Get(); }
  const ::GuideCfg* GuideCfg() const { return GuideConfig::Get(CurrGuideId()); }
  bool IsStartGuide() const { return _isStartGuide; }  // the step is on the screen
  bool IfGuideIsComplete(int group) const { return _completedGroups.Contains(group); }

  std::span<const Lesson> Lessons() const { return _lessons; }  // in the order of the table
  const Lesson* Running() const { return _isRunning ? Find(CurrGuideGroup()) : nullptr; }
  const ::GuideCfg* NextStep() const;  // of the lesson that runs
  void Begin(const Lesson& lesson);
  void StartGuide() { _isStartGuide = true; }
  void CompleteCurrGroup();  // also without the rest of its steps

  // Off for who needs no lessons, such as a script that plays; what runs ends.
  bool IsOpenGuide() const { return _isOpenGuide.Get(); }
  void SetOpenGuide(bool on);
  void ClearGuideData();  // a new player

 private:
  const Lesson* Find(int group) const;
  void OnCurrGuideOver();
  void ShowStep(const ::GuideCfg& step);
  Task<> AutoComplete(int step);

  SerializeInt _currGuideGroup{"GuideModule.CurrGuideGroup", 0}, _currGuideId{"GuideModule.CurrGuideId", 0};
  SerializeBool _isOpenGuide{"GuideModule.IsOpenGuide", true};
  SerializeList<int> _completedGroups{"GuideModule.CompletedGroups"};

  std::vector<Lesson> _lessons;
  bool _isRunning = false;  // a lesson has begun since the program started
  bool _isStartGuide = false;
};
