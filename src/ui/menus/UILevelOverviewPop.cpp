#include "config/Levels.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Pointer.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "ui/parts/MainTab.h"
#include "ui/parts/RewardItemView.h"

// A level in the album: its picture, its stars, and a box that waits. Three stars turn its frame to gold.
class LevelOverviewItem final : public Component {
 public:
  void Show(const LevelCfg& row) {
    const LevelModule& levels = LevelModule::Instance();
    const LevelData data = levels.GetLevelData(row.ID);
    const bool isAhead = LevelModule::NumberOf(row.ID) > levels.CurrLevel();
    constexpr const char* FRAMES[] = {"quality/frame_2", "quality/frame_5", "quality/frame_6"};
    background->SetSprite(data.Star >= 3 ? "quality/frame_7" : FRAMES[static_cast<int>(LevelModule::ModeOf(row.ID))]);
    icon->SetSprite(row.IconOverview);
    title->SetText(Util::GetLocalize("level_key", LevelModule::NumberOf(row.ID)));
    for (std::size_t i = 0; i < stars.size(); ++i)
      stars[i]->SetSprite(static_cast<int>(i) < data.Star ? "common/star" : "common/star_off");
    starsRoot->SetActive(!isAhead);
    lock->SetActive(isAhead);
    const bool isWaiting = std::count(data.BoxStatus.begin(), data.BoxStatus.end(), EBoxStatus::CanGetReceived);
    if (std::exchange(_level, row.ID) == row.ID && box->IsActive() && !isWaiting) Start(active, Cheer());
    box->SetActive(isWaiting);
  }
  std::function<void()> tapped;  // also when it is the selected one already
  void OnPointerClick(const PointerEvent&) override {
    if (tapped) tapped();
  }
  FIELDS_OF(Component, background, icon, title, stars, starsRoot, lock, box)

 private:
  // Its stars hop when its gift was taken.
  Task<> Cheer() {
    co_await RewardsSeen();
    UIExtension::Swell(starsRoot, {.3f, .3f}, .4f, 2);
  }

  int _level = 0;
  Bound<Image> background, icon;
  Bound<Text> title;
  std::vector<Bound<Image>> stars;
  Bound<Object> starsRoot, lock, box;
};
EXPORT_CLASS(LevelOverviewItem)

// A page of the album: a chapter with a place for each of its levels.
class LevelChapter final : public Component {
 public:
  std::vector<LevelOverviewItem*> Show(const std::vector<const LevelCfg*>& rows) {
    int won = 0;
    for (const LevelCfg* row : rows) won += LevelModule::Instance().GetLevelStar(row->ID);
    textName->SetText(Util::GetLocalize(fmt::format("chapter_name_{}", LevelModule::ChapterOf(rows.front()->ID))));
    textStars->SetText(fmt::format("{}/{}", won, LevelModule::CHAPTER * 3));
    return ShowRows(itemTemp, rows, [](LevelOverviewItem& item, const LevelCfg* row) { item.Show(*row); });
  }
  FIELDS_OF(Component, textName, textStars, itemTemp)

 private:
  Bound<Text> textName, textStars;
  Bound<LevelOverviewItem> itemTemp;
};
EXPORT_CLASS(LevelChapter)

// All levels of a mode up to the next one, their stars, the boxes that wait, and a way to each of them.
class UILevelOverviewPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::LevelReceiveBox>([this] { Refresh(); });
    const LevelModule& levels = LevelModule::Instance();
    const LevelModes& modes = LevelModes::Instance();
    _mode = modes.IsLevelModeUnlocked() ? modes.CurMode() : ELevelMode::Normal;
    _selected = levels.CurrLevel();
    tabGroup->SetActive(modes.IsLevelModeUnlocked());
    for (std::size_t i = 0; i < tabModes.size(); ++i) tabModes[i]->SetOn(i == static_cast<std::size_t>(_mode), false);
    ShowMode();
  }

  void OnTab(bool on) {
    if (!on) return;
    for (std::size_t i = 0; i < tabModes.size(); ++i)
      if (tabModes[i]->on) _mode = static_cast<ELevelMode>(i);
    ShowMode();
  }
  void OnClickClaimAll() { LevelModule::Instance().ReceiveAllBox(); }
  void OnClickJump() {
    OnClickClose();
    GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Level, Chosen());
  }

  FIELDS_OF(WindowBase, panel, tabGroup, tabModes, scroll, chapterTemp, nothing, textNothing, claimAll, jump)
  ACTIONS(&UILevelOverviewPop::OnTab, &UILevelOverviewPop::OnClickClaimAll, &UILevelOverviewPop::OnClickJump)

 private:
  // Without tabs the list begins higher, and a short one takes a small page.
  void FitPage() {
    constexpr float HIGHEST = 1130, TOP = 74, TABS = 86, FOOT = 194;
    const float top = TOP + (tabGroup->IsActiveSelf() ? TABS : 0);
    Layout::Rebuild(object);
    panel->size.y = _items.empty() ? HIGHEST : std::min(HIGHEST, top + scroll->content->Size().y + FOOT);
    scroll->object->position.y = -top;
    scroll->object->size.y = panel->size.y - top - FOOT;
  }

  // In the normal mode one more than the player may play; in the others what he has won in the mode before.
  std::vector<const LevelCfg*> Levels() const {
    auto rows = LevelModule::GetModeLevel(_mode);
    const LevelModule& levels = LevelModule::Instance();
    std::erase_if(rows, [&](const LevelCfg* row) {
      const int number = LevelModule::NumberOf(row->ID);
      return _mode == ELevelMode::Normal
                 ? number > levels.CurrLevel() + 1
                 : number > levels.CurrLevel() || levels.GetLevelStar(row->ID - LevelModule::MODE) == 0;
    });
    return rows;
  }

  // The selected one. A harder mode may not have come so far: then the last one before it.
  int Chosen() const {
    int chosen = _items.empty() ? _selected : _items.front().first;
    for (const auto& [level, item] : _items)
      if (level <= _selected) chosen = level;
    return chosen;
  }

  void ShowMode() {
    _selected = static_cast<int>(_mode) * LevelModule::MODE + LevelModule::NumberOf(_selected);
    Refresh();
    FitPage();
    for (const auto& [level, item] : _items)
      if (level == Chosen()) scroll->ScrollTo(*item->object);
    std::vector<Object*> inView;
    for (const auto& [level, item] : _items)
      if (scroll->object->Contains(item->object->Middle())) inView.push_back(item->object);
    UIExtension::Deal(inView, .02f);
  }

  void Refresh() {
    std::vector<std::vector<const LevelCfg*>> chapters;
    for (const LevelCfg* row : Levels()) {
      if (chapters.empty() || LevelModule::ChapterOf(chapters.back().front()->ID) != LevelModule::ChapterOf(row->ID))
        chapters.emplace_back();
      chapters.back().push_back(row);
    }
    _items.clear();
    ShowRows(chapterTemp, chapters, [this](LevelChapter& page, const std::vector<const LevelCfg*>& rows) {
      const auto items = page.Show(rows);
      for (std::size_t i = 0; i < rows.size(); ++i) _items.emplace_back(rows[i]->ID, items[i]);
    });
    for (const auto& [level, item] : _items) {
      item->object->Get<Toggle>()->SetOn(level == Chosen(), false);
      item->tapped = [this, level] { Select(level); };
    }
    const bool isEmpty = _items.empty();
    scroll->object->SetActive(!isEmpty);
    nothing->SetActive(isEmpty);
    if (isEmpty) textNothing->SetText(WhatIsFirst());
    jump->SetInteractable(!isEmpty);
    claimAll->SetInteractable(LevelModule::Instance().HasUnreceivedBox(_mode));
  }

  // A mode opens with the first level of the one before.
  std::string WhatIsFirst() const {
    const int before = std::max(static_cast<int>(_mode) - 1, 0);
    return Util::GetLocalize("level_mode_lock_tip", Util::GetLocalize(fmt::format("level_mode_name_{}", before)), 1);
  }

  // Its boxes open at once.
  void Select(int level) {
    _selected = level;
    const LevelData data = LevelModule::Instance().GetLevelData(level);
    if (std::count(data.BoxStatus.begin(), data.BoxStatus.end(), EBoxStatus::CanGetReceived))
      LevelModule::Instance().ReceiveBox(level);
  }

  ELevelMode _mode = ELevelMode::Normal;
  int _selected = 0;
  std::vector<std::pair<int, LevelOverviewItem*>> _items;  // by level
  Bound<Object> panel, tabGroup, nothing;
  Bound<Text> textNothing;
  std::vector<Bound<Toggle>> tabModes;
  Bound<ScrollView> scroll;
  Bound<LevelChapter> chapterTemp;
  Bound<Button> claimAll, jump;
};
EXPORT_CLASS(UILevelOverviewPop)
