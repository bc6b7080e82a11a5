#include "config/Progress.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/PlayerModule.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"
#include "ui/parts/RedTipsView.h"

namespace {
bool IsUnlocked(int unlock) { return unlock == 0 || UnlockManager::GetIsUnlockById(unlock); }

// A row of either table.
struct Choice {
  int id = 0, unlock = 0;
  std::string_view name;
  std::string picture;
  ERedType red{};
};
template <class Row>
std::vector<Choice> ChoicesOf(const std::vector<Row>& rows, ERedType red) {
  std::vector<Choice> choices;
  for (const Row& row : rows)
    choices.push_back({row.ID, row.UnlockID, row.Name, row.Atlas + "/" + row.Sprite, red + row.ID});
  std::stable_sort(choices.begin(), choices.end(), [](const Choice& a, const Choice& b) {
    return std::pair(!IsUnlocked(a.unlock), a.id) < std::pair(!IsUnlocked(b.unlock), b.id);
  });
  return choices;
}
}  // namespace

// A picture or a frame to choose: in use, locked, new.
class ProfileItem final : public Component {
 public:
  void Show(const Choice& choice) {
    picture->SetSprite(choice.picture);
    locked->SetActive(!IsUnlocked(choice.unlock));
    redView->Show(choice.red);
  }
  Toggle& Choose() { return *object->Get<Toggle>(); }
  FIELDS_OF(Component, picture, applied, locked, redView)

  Bound<Image> picture;
  Bound<Object> applied, locked;
  Bound<RedTipsView> redView;
};
EXPORT_CLASS(ProfileItem)

// The picture that others see, and the frame around it. Nothing changes before it is applied.
class UIChangeHeadPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::HeadChanged>([this] { ShowChoice(); });
    AddListener<EGameEvent::FrameChanged>([this] { ShowChoice(); });
    OnTab(true);
  }

  void OnTab(bool on) {
    if (!on) return;
    const bool isFrame = frameToggle->on;
    _choices = isFrame ? ChoicesOf(HeadFrameConfig::GetList(), ERedType::FRAME_0)
                       : ChoicesOf(HeadConfig::GetList(), ERedType::HEAD_0);
    ShowRows(isFrame ? headTemp : frameTemp, std::vector<Choice>());
    _items = ShowRows(isFrame ? frameTemp : headTemp, _choices, [this](ProfileItem& item, const Choice& choice) {
      item.Show(choice);
      item.Choose().changed.Set(shown, [this, id = choice.id](bool on) {
        if (!on) return;
        Select(id);
        UIExtension::Swell(preview, {.12f, .12f}, .3f);
      });
    });
    scroll->SetNormalized({0, 1});
    Select(Current());
  }

  void Apply() {
    frameToggle->on ? PlayerModule::Instance().ChangeFrame(_selected) : PlayerModule::Instance().ChangeHead(_selected);
  }

  FIELDS_OF(WindowBase, preview, avatar, frame, headName, lockTip, lock, applyButton, appliedButton, headTemp,
            frameTemp, frameToggle, scroll)
  ACTIONS(&UIChangeHeadPop::OnTab, &UIChangeHeadPop::Apply)

 private:
  int Current() const {
    const PlayerModule& player = PlayerModule::Instance();
    return frameToggle->on ? player.FrameId() : player.HeadId();
  }
  // The player has looked at it, so it is no longer new.
  void Select(int id) {
    frameToggle->on ? Log::Info("OnFrameSelected id:{0}", id) : Log::Info("OnHeadSelected id:{0}", id);
    _selected = id;
    ShowChoice();
    frameToggle->on ? PlayerModule::Instance().OnFrameSelected(id) : PlayerModule::Instance().OnHeadSelected(id);
  }

  void ShowChoice() {
    const bool isFrame = frameToggle->on;
    const PlayerModule& player = PlayerModule::Instance();
    ShowPlayer(*frame, *avatar, isFrame ? _selected : player.FrameId(), isFrame ? player.HeadId() : _selected);
    frame->object->SetActive(isFrame);
    avatar->object->scale = isFrame ? glm::vec2{.64f, .64f} : glm::vec2{1, 1};

    const int current = Current();
    for (std::size_t i = 0; i < _choices.size(); ++i) {
      const Choice& choice = _choices[i];
      _items[i]->applied->SetActive(choice.id == current);
      _items[i]->Choose().SetOn(choice.id == _selected, false);
      if (choice.id != _selected) continue;
      const bool isOpen = IsUnlocked(choice.unlock), isApplied = choice.id == current;
      headName->SetText(Util::GetLocalize(choice.name));
      appliedButton->SetActive(isApplied);
      applyButton->SetActive(isOpen && !isApplied);
      lock->SetActive(!isOpen && !isApplied);
      if (!isOpen) lockTip->SetText(UnlockManager::GetUnlockTip(choice.unlock));
    }
  }

  std::vector<Choice> _choices;
  std::vector<ProfileItem*> _items;
  int _selected = 0;
  Bound<Image> avatar, frame;
  Bound<Text> headName, lockTip;
  Bound<Object> preview, lock, applyButton, appliedButton;
  Bound<ProfileItem> headTemp, frameTemp;
  Bound<Toggle> frameToggle;
  Bound<ScrollView> scroll;
};
EXPORT_CLASS(UIChangeHeadPop)
