#include "config/Skills.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Pointer.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "ui/Texts.h"

// A help that the player may take into the battles of a mode.
class LevelModeBuffView final : public Component {
 public:
  void Show(int id) {
    _id = id;
    const BuffCfg* buff = BuffConfig::Get(id);
    if (!buff) return;
    imgIcon->SetSprite(buff->Icon);
    textDesc->SetText(BuffExt::GetDesc(*buff));
  }
  int Id() const { return _id; }
  void SetSelected(bool on) {
    imgSelect->SetActive(on);
    imgSelect2->SetActive(on);
  }
  FIELDS_OF(Component, imgIcon, textDesc, imgSelect, imgSelect2)

 private:
  Bound<Image> imgIcon;
  Bound<Text> textDesc;
  Bound<Object> imgSelect, imgSelect2;
  int _id = 0;
};
EXPORT_CLASS(LevelModeBuffView)

// How hard the levels are, and what helps there. Nothing is chosen before OK.
class UILevelModePop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (std::size_t i = 0; i < rectModes.size(); ++i)
      rectModes[i]->Get<Button>()->clicked.Add(life, [this, i] { Turn(static_cast<int>(i)); });
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::LanguageChange>([this] { Refresh(); });
    _mode = static_cast<int>(LevelModes::Instance().CurMode());
    Refresh();
    PlaceCards(0);
  }

  void OnClickOK() {
    LevelModes::Instance().SaveLevelModeData(static_cast<ELevelMode>(_mode), _selected);
    OnClickClose();
  }
  void OnClickLeft() { Turn(Other(-1)); }
  void OnClickRight() { Turn(Other(1)); }
  void OnEndDrag(const PointerEvent& event) override {
    constexpr float SHORTEST = 10;
    const float way = event.screen.x - event.start.x;
    if (std::abs(way) > SHORTEST) Turn(Other(way > 0 ? -1 : 1));
  }

  FIELDS_OF(WindowBase, panel, rectModes, textTips, buffTemp, pointTemp, goEmpty)
  ACTIONS(&UILevelModePop::OnClickOK, &UILevelModePop::OnClickLeft, &UILevelModePop::OnClickRight)

 private:
  int Other(int by) const {
    const int count = static_cast<int>(rectModes.size());
    return (_mode + by + count) % count;
  }

  void Turn(int mode) {
    if (mode == _mode) return;
    _mode = mode;
    Refresh();
    PlaceCards(.5f);
  }

  void Refresh() {
    const auto mode = static_cast<ELevelMode>(_mode);
    _selected = LevelModes::Instance().GetLevelModeData(mode).SelectBuff;
    textTips->SetText(Util::GetLocalize(fmt::format("level_mode_tips_{}", _mode)));
    for (std::size_t i = 0; i < rectModes.size(); ++i)
      rectModes[i]->GetBelow<Text>()->SetText(LevelModes::GetModeName(static_cast<ELevelMode>(i)));

    const LevelModes::ModeBuffs buffs = LevelModes::GetModeBuffs(mode);
    _max = buffs.max;
    goEmpty->SetActive(_max < 1);
    _rows = ShowRows(buffTemp, buffs.pool, [this](LevelModeBuffView& row, int id) {
      row.Show(id);
      row.object->Get<Button>()->clicked.Set(shown, [this, id] { Select(id); });
    });
    FitPanel((_rows.size() + 1) / 2);
    ShowSelected();
  }
  // It ends below the last help. The cards stay where they are.
  void FitPanel(std::size_t lines) {
    constexpr float HIGHEST = 1010, WITHOUT = 692, LINE = 106;
    panel->size.y = WITHOUT + LINE * static_cast<float>(std::max<std::size_t>(lines, 1));
    panel->position.y = (HIGHEST - panel->size.y) / 2;
  }

  void Select(int id) {
    if (std::erase(_selected, id) == 0) {
      if (static_cast<int>(_selected.size()) >= _max) return Util::FloatTips("level_buff_max_tips");
      _selected.push_back(id);
    }
    ShowSelected();
  }
  void ShowSelected() {
    for (LevelModeBuffView* row : _rows) row->SetSelected(std::count(_selected.begin(), _selected.end(), row->Id()));
    ShowRows(pointTemp, std::vector<int>(static_cast<std::size_t>(std::max(_max, 0))),
             [this](Image& point, int, int i) {
               point.SetSprite(i < static_cast<int>(_selected.size()) ? "common/point" : "common/point_off");
             });
  }

  // The one that is shown stands in front; the others wait smaller and pale at its sides.
  void PlaceCards(float seconds) {
    constexpr float SIDE = 190, BACK = -18;
    for (int i = 0; i < static_cast<int>(rectModes.size()); ++i) {
      Object* card = rectModes[static_cast<std::size_t>(i)];
      const bool isFront = i == _mode;
      Tween::Stop(card);
      const glm::vec2 place = isFront ? glm::vec2{0, 0} : glm::vec2{i == Other(1) ? SIDE : -SIDE, BACK};
      Tween::Move(card, place).For(seconds).Unscaled();
      Tween::Scale(card, isFront ? 1 : .6f).For(seconds).Unscaled();
      card->SetSiblingIndex(isFront ? static_cast<int>(rectModes.size()) : 0);
      card->grey = isFront ? 0 : .6f;
      Clips* figure = card->GetBelow<Clips>();
      figure->speed = isFront ? 1 : 0;
      figure->Stop();
      if (!isFront) continue;
      figure->Play("chuchang", false, false);
      figure->Then("daiji", true);
    }
  }

  Bound<Object> panel;
  std::vector<Bound<Object>> rectModes;
  Bound<Text> textTips;
  Bound<LevelModeBuffView> buffTemp;
  Bound<Image> pointTemp;
  Bound<Object> goEmpty;
  int _mode = 0, _max = 0;
  std::vector<int> _selected;
  std::vector<LevelModeBuffView*> _rows;
};
EXPORT_CLASS(UILevelModePop)
