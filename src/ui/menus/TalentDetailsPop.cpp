#include "engine/Screen.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TalentModule.h"
#include "ui/parts/CostItem.h"
#include "ui/parts/TalentGains.h"

// One talent, above where it was touched, or below if there is no room: what it brings and what it costs. Arguments:
// its TalentCfg, the next one without it, and the upper and lower edge of that place in the interface's world.
class TalentDetailsPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    constexpr float HEIGHT = 430;  // with its icon
    if (HasArg<glm::vec2>(1)) {
      const auto edge = [this](int i) { return panelRoot->Parent()->ToLocal(Arg<glm::vec2>(i)).y; };
      const bool isAbove = edge(1) + HEIGHT <= Screen::Size().y / 2;
      panelRoot->position = {0, isAbove ? edge(1) : edge(2) - HEIGHT};
      arrow->SetActive(isAbove);
    }
    _talent = TalentConfig::Get(HasArg<int>(0) ? Arg<int>(0) : TalentModule::Instance().CurTalentId());
    AddListener<EGameEvent::PropChange>([this] { Refresh(); });
    Refresh();
  }

  // Whatever is in the way, the player hears of it.
  void OnClickEnable() {
    if (!_talent) return;
    TalentModule::Instance().UnLock(_talent->ID, [this] {
      OnClickClose();
      AudioManager::PlayAudio(EAudio::Upgrade);
    });
  }

  FIELDS_OF(WindowBase, panelRoot, arrow, imgIconBG, imgIcon, effectIcon, textName, textAttr, costTemp, goUnlock,
            goUnlocked, btnUnlock)
  ACTIONS(&TalentDetailsPop::OnClickEnable)

 private:
  bool IsNext() const { return _talent->ID == TalentModule::Instance().CurTalentId(); }
  BagModule::Costs Price() const { return BagModule::ToCosts(_talent->CostType, _talent->CostValue); }

  void Refresh() {
    if (!_talent) return;
    const bool isLearned = TalentModule::Instance().IsUnlocked(_talent->ID);
    goUnlock->SetActive(!isLearned);
    goUnlocked->SetActive(isLearned);
    effectIcon->SetActive(!isLearned && IsNext());
    imgIconBG->SetSprite(isLearned || IsNext() ? "talent/tf_xiaokuang_1" : "talent/tf_xiaokuang_0");
    imgIcon->SetSprite(_talent->Icon);
    textName->SetText(fmt::format("{}. {}", _talent->ID, Util::GetLocalize(_talent->Name)));
    textAttr->SetText(GainsOf(*_talent));
    ShowRows(costTemp, Price());
    btnUnlock->grey = IsNext() && BagModule::Instance().IsEnough(Price()) ? 0.f : 1.f;
  }

  const TalentCfg* _talent = nullptr;
  Bound<Object> panelRoot, arrow, effectIcon, goUnlock, goUnlocked, btnUnlock;
  Bound<Image> imgIconBG, imgIcon;
  Bound<Text> textName, textAttr;
  Bound<CostItem> costTemp;
};
EXPORT_CLASS(TalentDetailsPop)
