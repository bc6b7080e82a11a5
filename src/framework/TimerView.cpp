#include "framework/TimerView.h"

#include "framework/TimeHelper.h"
#include "framework/Util.h"

void TimerView::OnCreated() {
  if (!txtTime) txtTime.target = object->Get<Text>();
}

void TimerView::Show(double left, ETimerText kind, TimerShow how) {
  _leftTime = left;
  _end = TimeHelper::GetTimeStamp() + left;
  _kind = kind;
  _how = std::move(how);
  object->SetActive(left > 0);
  if (left > 0) Write();
}

void TimerView::OnFrame() {
  if (_leftTime <= 0) return;
  const double left = std::max(0., _end - TimeHelper::GetTimeStamp());
  const double steps = std::trunc((_leftTime - left) / _how.interval);  // back if the clock was put right
  if (left > 0 && steps == 0) return;
  _leftTime = left > 0 ? _leftTime - steps * _how.interval : 0;
  Write();
  // Either call may hide this or show another time.
  const bool isOver = _leftTime <= 0;
  const auto step = _how.step, done = isOver ? _how.done : nullptr;
  if (isOver) _how.step = _how.done = nullptr;
  if (step) step();
  if (done) done();
  if (_how.autoHide && _leftTime <= 0) object->SetActive(false);
}

void TimerView::OnDisabled() {
  _leftTime = 0;
  _how = {};
}

void TimerView::Write() const {
  if (!txtTime) return;
  const float seconds = static_cast<float>(_leftTime);
  std::string text;
  switch (_kind) {
    case ETimerText::HM: text = TimeHelper::SecondsToHM(seconds); break;
    case ETimerText::MS: text = TimeHelper::SecondsToMS(seconds); break;
    case ETimerText::HMS: text = TimeHelper::SecondsToHMS(seconds); break;
    case ETimerText::DHMS: text = TimeHelper::SecondsToDHMS(seconds); break;
    case ETimerText::DHM: text = TimeHelper::SecondsToDHM(seconds); break;
    case ETimerText::Seconds: text = fmt::format("{:.0f}", std::ceil(_leftTime)); break;
  }
  txtTime->SetText(_how.format.empty() ? text : Util::Format(_how.format, text));
}

EXPORT_CLASS(TimerView)
