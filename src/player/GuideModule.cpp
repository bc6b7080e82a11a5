#include "player/GuideModule.h"

#include "engine/Time.h"

void GuideModule::InitData() {
  Log::Info("GuideModule.InitData");
  _lessons.clear();
  for (const ::GuideCfg& step : GuideConfig::GetList()) {
    auto lesson =
        std::find_if(_lessons.begin(), _lessons.end(), [&](const Lesson& l) { return l.group == step.Group; });
    if (lesson == _lessons.end())
      lesson = _lessons.insert(lesson, {step.Group, GuideTriggerConfig::Get(step.TriggerId), {}});
    lesson->steps.push_back(&step);
  }
  const Lesson* interrupted = Find(CurrGuideGroup());
  _currGuideId.Set(interrupted ? interrupted->steps.front()->ID : 0);
  if (!interrupted) _currGuideGroup.Set(0);
  AddListener<EGameEvent::CurrGuideOver>([this] { OnCurrGuideOver(); });
}

const GuideModule::Lesson* GuideModule::Find(int group) const {
  const auto found =
      std::find_if(_lessons.begin(), _lessons.end(), [&](const Lesson& lesson) { return lesson.group == group; });
  return found == _lessons.end() ? nullptr : &*found;
}

void GuideModule::SetOpenGuide(bool on) {
  _isOpenGuide.Set(on);
  if (!on) CompleteCurrGroup();
}

void GuideModule::ClearGuideData() {
  _currGuideGroup.Set(0);
  _currGuideId.Set(0);
  _isOpenGuide.Set(true);
  _completedGroups.Clear();
  _isRunning = _isStartGuide = false;
  Log::Info("------clear guide data-----");
}

// ---- one step after the other

void GuideModule::Begin(const Lesson& lesson) {
  _isRunning = true;
  _currGuideGroup.Set(lesson.group);
  ShowStep(*lesson.steps.front());
}

// A later step with a trigger of its own is shown by whoever that is.
void GuideModule::ShowStep(const ::GuideCfg& step) {
  const bool isFirst = Find(step.Group)->steps.front() == &step;
  _currGuideId.Set(step.ID);
  if (isFirst || !step.TriggerId) GlobalEvent::DispatchEvent<EGameEvent::StartGuide>();
  if (step.AutoCompleteDelay > 0 && CurrGuideId() == step.ID) Start(life, AutoComplete(step.ID));
}

Task<> GuideModule::AutoComplete(int step) {
  co_await Seconds(GuideConfig::Get(step)->AutoCompleteDelay / 1000.);
  if (CurrGuideId() == step) GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}

void GuideModule::OnCurrGuideOver() {
  Log::Info("[{0}] OnCurrGuideOver: {1}", GameTime::Frame(), CurrGuideId());
  _isStartGuide = false;
  if (!Running()) return;
  const ::GuideCfg* next = NextStep();
  next ? ShowStep(*next) : CompleteCurrGroup();
}

const ::GuideCfg* GuideModule::NextStep() const {
  const Lesson* lesson = Running();
  if (!lesson) return nullptr;
  const auto now = std::find(lesson->steps.begin(), lesson->steps.end(), GuideCfg());
  return now == lesson->steps.end() || now + 1 == lesson->steps.end() ? nullptr : *(now + 1);
}

void GuideModule::CompleteCurrGroup() {
  const int group = CurrGuideGroup();
  if (!group) return;
  Log::Info("Guide group {0} completed", group);
  _isRunning = _isStartGuide = false;
  _completedGroups.Add(group);
  _currGuideGroup.Set(0);
  _currGuideId.Set(0);
  GlobalEvent::DispatchEvent<EGameEvent::GuideGroupCompleted>(group);
}

EXPORT_MODULE(GuideModule)
