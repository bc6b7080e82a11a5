#include "engine/ProgressBar.h"
#include "engine/Text.h"
#include "player/IAPManager.h"
#include "ui/parts/AnswerPop.h"

// What is seen where a phone would show an ad or its store.

// It counts as watched after a few seconds or when it is skipped, and not if it is closed. Second argument: whether it
// brings a reward, and so may be refused.
class UIAdCard final : public AnswerPop<bool> {
 public:
  void OnOpen() override {
    AnswerPop::OnOpen();
    GameTime::Pause(shown, "ad");
    btnClose->SetActive(Arg<bool>(1));
    constexpr float SECONDS = 5;
    Tween::Value(shown, 0, 1, [this](float share) { progress->SetValue(share); })
        .For(SECONDS)
        .Ease(EEase::Linear)
        .Unscaled()
        .OnDone([this] { OnClickSkip(); });
  }
  void OnClickSkip() { Give(true); }

  FIELDS_OF(AnswerPop, progress, btnClose)
  ACTIONS(&UIAdCard::OnClickSkip)

 private:
  Bound<ProgressBar> progress;
  Bound<Object> btnClose;
};
EXPORT_CLASS(UIAdCard)

// Second argument: the IapCfg.
class UIStoreCard final : public AnswerPop<bool> {
 public:
  void OnOpen() override {
    AnswerPop::OnOpen();
    price->SetText(IAPManager::GetPrice(Arg<int>(1)));
  }
  void OnClickBuy() { Give(true); }

  FIELDS_OF(AnswerPop, price)
  ACTIONS(&UIStoreCard::OnClickBuy)

 private:
  Bound<Text> price;
};
EXPORT_CLASS(UIStoreCard)
