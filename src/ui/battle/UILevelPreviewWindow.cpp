#include "battle/buildings/BattleShop.h"
#include "battle/core/ActorBase.h"
#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/battle/HelpersView.h"
#include "ui/battle/LevelPreview.h"
#include "ui/parts/TargetTags.h"

class UILevelPreviewPop;

// One of those who will come, as he stands on the road, and who helps against him.
class LevelPreviewMonsterView final : public Component {
 public:
  void Show(int kind, int place) {
    const MonsterCfg* row = MonsterConfig::Get(kind);
    const MonsterInfoCfg* info = MonsterInfoConfig::Get(kind);
    object->SetActive(row && info);
    if (_model) _model->Destroy();
    _kind = kind;
    if (!row || !info) return;
    boss->SetActive(row->Quality == EEnemyQuality::Boss);
    textName->SetText(Util::GetLocalize(info->Name));
    goNew->SetActive(!BattleModule::Instance().MonsterAppearWave.ContainsKey(kind));
    helpers->Show(*row);
    ShowModel(*row, place);
  }
  void OnClick() { UIManager::OpenPop<UILevelPreviewPop>(EPreviewType::Monster, _kind); }

  FIELDS_OF(Component, holder, boss, goNew, textName, helpers)
  ACTIONS(&LevelPreviewMonsterView::OnClick)

 private:
  // Large ones are a little larger, and no more.
  void ShowModel(const MonsterCfg& row, int place) {
    constexpr float HEIGHT = 70, MORE = 8;  // of the smallest, and what each step of quality adds: "New" is above them
    const Object* prototype = row.Res.empty() ? nullptr : FindPrototype(row.Res);
    const auto* actor = prototype ? prototype->Get<ActorBase>() : nullptr;
    const Object* look = actor ? prototype->Find("base") : nullptr;
    if (!look) return;
    const float size =
        (HEIGHT + MORE * static_cast<float>(row.Quality)) / actor->head.y * static_cast<float>(row.UIScale) * .01f;
    Object* model = look->Clone(holder);
    model->SetSiblingIndex(0);
    model->scale = {size, size};
    _model = model;
    // They arrive one after the other.
    holder->scale = {0, 0};
    Tween::Scale(holder, 1).For(.2f).After(.2f + .04f * static_cast<float>(place)).Ease(EEase::OutBack).Unscaled();
    if (Clips* clips = model->Get<Clips>()) {
      clips->unscaled = true;
      if (!row.Skin.empty()) clips->SetSkin(row.Skin);
      clips->Play("daiji", true);
    }
  }

  Bound<Object> holder, boss, goNew;
  Bound<Text> textName;
  Bound<HelpersView> helpers;
  Ref<Object> _model;
  int _kind = 0;
};
EXPORT_CLASS(LevelPreviewMonsterView)

// A kind of towers that the run will offer. A touch keeps it for the next draw, or lets it go.
class LevelPreviewTowerView final : public Component {
 public:
  void Hide(int index) {
    object->alpha = 0;
    _index = index;
    _towerID = 0;
  }
  // True if another one lay there: the card is turned over.
  bool Show(int towerID) {
    const int before = std::exchange(_towerID, towerID);
    if (before != towerID) {
      PlayControlSound("card");
      Start(active, Turn(before != 0));
    }
    RefreshLock(true);
    return before != towerID;
  }

  void RefreshLock(bool isInit) {
    const bool was = std::exchange(_isLocked, BattleModule::Instance().GetLockState(_index));
    const TowerInfoCfg* tower = TowerInfoConfig::Get(_towerID);
    glow->SetActive(tower && tower->Quality >= PRECIOUS && !_isLocked);
    if (isInit) {
      lock->object->SetActive(_isLocked);
      lock->Play("daiji", true, false);
    } else if (_isLocked != was) {
      lock->object->SetActive(true);
      lock->Play(_isLocked ? "guan" : "kai", false, false);
    }
  }
  void OnClick() {
    if (_towerID > 0) UIManager::OpenPop<UILevelPreviewPop>(EPreviewType::Tower, _towerID);
  }
  void OnKeep() {
    if (!BattleModule::Instance().LockTower(_index, !_isLocked)) Util::FloatTips("max_lock_tower_tips");
  }

  FIELDS_OF(Component, card, lock, imgQuality, imgArt, imgIcon, textName, targetTags, goNew, glow)
  ACTIONS(&LevelPreviewTowerView::OnClick, &LevelPreviewTowerView::OnKeep)

 private:
  static constexpr int PRECIOUS = 5;  // quality

  // Its face changes while it is seen from the side.
  Task<> Turn(bool hadFace) {
    if (hadFace) {
      card->Play("fanpai", false, false);
      co_await UnscaledSeconds(.18);
    } else {
      object->alpha = 1;
      Tween::Scale(object, 1).From(0).For(.2f).Ease(EEase::OutBack).Unscaled();
    }
    const TowerInfoCfg* row = TowerInfoConfig::Get(_towerID);
    if (!row) co_return;
    textName->SetText(Util::GetLocalize(row->Name));
    ShowFace(*imgQuality, *imgIcon, *row);
    imgArt->SetSprite(fmt::format("quality/art_{}", row->Quality.value));
    targetTags->Show(row->TargetTypes);
    goNew->SetActive(!BattleModule::Instance().TowerAppearWave.Get().Contains(_towerID));
  }

  Bound<Clips> card, lock;
  Bound<Image> imgQuality, imgArt, imgIcon;
  Bound<Text> textName;
  Bound<TargetTags> targetTags;
  Bound<Object> goNew, glow;
  int _towerID = 0, _index = 0;
  bool _isLocked = false;
};
EXPORT_CLASS(LevelPreviewTowerView)

// Before the first wave: who will come, and which kinds of towers the run will offer. The player may keep some of these
// and draw the others anew.
class UILevelPreviewWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "level preview");
    _monsterIds = GetLevelMonsters();
    const std::vector<int> placed = PlaceMonsters(_monsterIds, monsterViews.size());
    for (std::size_t i = 0; i < placed.size(); ++i) monsterViews[i]->Show(placed[i], static_cast<int>(i));
    // In one row, or two of the same length.
    constexpr int LONGEST = 5;
    constexpr float HEAD = 82, ROW = 206, BOTTOM = 40, BELOW = 90, WIDTH = 652, WIDEST = 50;
    const auto count = static_cast<int>(placed.size() - std::count(placed.begin(), placed.end(), 0));
    const int rows = count > LONGEST ? 2 : 1;
    guests->columns = std::max((count + rows - 1) / rows, 1);
    guests->spacing.x = std::min(WIDEST, (WIDTH / static_cast<float>(guests->columns)) - guests->cell.x);
    secondRoad->SetActive(rows > 1);
    rectMonsterRoot->size.y = HEAD + ROW * static_cast<float>(rows);
    if (const BattleData* run = BattleModule::Instance().Data())
      if (const LevelCfg* level = run->Type == EBattleType::Main ? LevelConfig::Get(run->Level) : nullptr)
        ground->SetSprite(level->MapBg);

    const bool hasChoice = UnlockManager::GetIsUnlockById(UnlockManager::TOWER_LOCK);
    goTowerRoot->SetActive(hasChoice);
    rectMonsterRoot->position.y = hasChoice ? BOTTOM + rectMonsterRoot->size.y / 2 : BELOW;
    btnStart->position = hasChoice ? BESIDE : glm::vec2{0, BELOW - rectMonsterRoot->size.y / 2 - BELOW};
    if (!hasChoice) return;
    for (std::size_t i = 0; i < towerViews.size(); ++i) towerViews[i]->Hide(static_cast<int>(i));
    RefreshTimes();
    BattleModule::Instance().RefreshTower();
    RefreshTower();
    AddListener<EGameEvent::TowerRefresh>([this] { RefreshTower(); });
    AddListener<EGameEvent::TowerRefreshLock>([this] {
      for (const auto& view : towerViews) view->RefreshLock(false);
      ShowLocks();
    });
  }

  void OnClickStart() { Close(); }
  void OnClickHelp() {
    if (!_monsterIds.empty()) UIManager::OpenPop<UILevelPreviewPop>(EPreviewType::Monster, _monsterIds.front());
  }
  void OnClickRefresh() { ::Start(shown, DrawOthers()); }

  FIELDS_OF(WindowBase, monsterViews, guests, secondRoad, rectMonsterRoot, ground, goTowerRoot, btnStart, towerViews,
            btnFree, btnRefresh, textFreeTimes, textRefreshTimes, textTowerTitle, textHelp)
  ACTIONS(&UILevelPreviewWindow::OnClickStart, &UILevelPreviewWindow::OnClickHelp,
          &UILevelPreviewWindow::OnClickRefresh)

 private:
  Task<> DrawOthers() {
    if (co_await BattleShop::OtherKinds()) RefreshTimes();
  }

  void RefreshTimes() {
    const int free = TimesModule::GetTimes(TimesModule::FREE_KINDS);
    btnFree->SetActive(free > 0);
    btnRefresh->SetActive(free == 0);
    textFreeTimes->SetText(
        Util::GetLocalize("level_start_refresh_times", free, TimesModule::GetMaxTimes(TimesModule::FREE_KINDS)));
    textRefreshTimes->SetText(Util::GetLocalize("level_start_refresh_times", TimesModule::GetTimesByAd(EAd::TowerKinds),
                                                TimesModule::GetMaxTimesByAd(EAd::TowerKinds)));
  }

  void RefreshTower() {
    _deal.End();
    ::Start(_deal, Deal());
    ShowLocks();
    ShowHelp();
  }
  // How to choose, and when one should: a boss whom no kind of the run is good at stops many a player.
  void ShowHelp() {
    const BattleData* run = BattleModule::Instance().Data();
    for (int kind : _monsterIds) {
      const MonsterCfg* row = MonsterConfig::Get(kind);
      const MonsterInfoCfg* info = MonsterInfoConfig::Get(kind);
      if (!run || !row || !info || row->Quality != EEnemyQuality::Boss || row->RecommendTower.empty()) continue;
      const auto helps = [row](int tower) {
        return std::find(row->RecommendTower.begin(), row->RecommendTower.end(), tower) != row->RecommendTower.end();
      };
      if (std::none_of(run->ListTower.begin(), run->ListTower.end(), helps))
        return textHelp->SetText(Util::GetLocalize("preview_no_help", Util::GetLocalize(info->Name)));
    }
    textHelp->SetText(Util::GetLocalize("preview_help"));
  }
  // One after the other, but for those that stay.
  Task<> Deal() {
    for (std::size_t i = 0; i < towerViews.size(); ++i) {
      const BattleData* run = BattleModule::Instance().Data();
      if (!run || i >= run->ListTower.size()) co_return;
      if (towerViews[i]->Show(run->ListTower[i])) co_await UnscaledSeconds(.15);
    }
  }
  void ShowLocks() {
    BattleModule& run = BattleModule::Instance();
    const auto locked = run.Data() ? std::ssize(run.Data()->ListTowerLock) : 0;
    const int max = run.LockTowerMaxNum();
    textTowerTitle->SetText(
        Util::GetLocalize("level_tower_title", Enough(locked < max, fmt::format("{}/{}", locked, max))));
    const bool hasOthers = run.Data() && locked < std::ssize(run.Data()->ListTower);
    for (Object* button : {btnFree.target, btnRefresh.target}) button->Get<Button>()->SetInteractable(hasOthers);
  }

  std::vector<Bound<LevelPreviewMonsterView>> monsterViews;
  std::vector<Bound<LevelPreviewTowerView>> towerViews;
  static constexpr glm::vec2 BESIDE{112, -440};  // the button for other towers
  Bound<Grid> guests;
  Bound<Object> secondRoad, rectMonsterRoot, goTowerRoot, btnStart, btnFree, btnRefresh;
  Bound<Image> ground;
  Bound<Text> textFreeTimes, textRefreshTimes, textTowerTitle, textHelp;
  std::vector<int> _monsterIds;  // the weakest first
  Life _deal;
};
EXPORT_CLASS(UILevelPreviewWindow)
