#include "battle/controller/BattleModule.h"
#include "battle/controller/BattleShop.h"
#include "battle/core/BattleManager.h"
#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Image.h"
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
#include "ui/battle/LevelPreview.h"
#include "ui/menus/TargetTags.h"

class UILevelPreviewPop;

// One of those who will come, as he stands about on the board.
class LevelPreviewMonsterView final : public Component {
 public:
  // Who stands in front is seen larger.
  void Show(int kind, int place) {
    constexpr float SIZE = 125;   // pixels for a unit of the board
    constexpr float FRONT = 200;  // whoever stands lower is in front
    const MonsterCfg* row = MonsterConfig::Get(kind);
    object->SetActive(row);
    if (_model) _model->Destroy();
    _kind = kind;
    if (!row) return;
    object->order = static_cast<std::int16_t>(FRONT - object->position.y);
    boss->SetActive(row->Quality == EEnemyQuality::Boss);
    const Object* actor = row->Res.empty() ? nullptr : FindPrototype(row->Res);
    const Object *body = actor ? actor->Find("base") : nullptr, *head = actor ? actor->Find("head") : nullptr;
    if (!body) return;
    float size = SIZE;
    if (place == 2)
      size *= row->Quality == EEnemyQuality::Boss ? 1.3f : row->Quality == EEnemyQuality::Elite ? 1.6f : 2;
    if (place == 3 || place == 4) size *= row->Quality == EEnemyQuality::Elite ? 1.2f : 1.5f;
    if (head) boss->position.y = head->position.y * size + 12;
    Object* model = body->Clone(holder);
    model->SetSiblingIndex(0);
    model->scale = {object->position.x > 0 ? -size : size, size};  // towards the middle
    _model = model;
    // They arrive one after the other.
    holder->scale = {0, 0};
    Tween::Scale(holder, 1).For(.2f).After(.2f + .04f * static_cast<float>(place)).Ease(EEase::OutBack).Unscaled();
    if (Clips* clips = model->Get<Clips>()) {
      clips->unscaled = true;
      if (!row->Skin.empty()) clips->SetSkin(row->Skin);
      clips->Play("daiji", true);
    }
  }
  void OnClick() { UIManager::OpenPop<UILevelPreviewPop>(EPreviewType::Monster, _kind); }

  FIELDS_OF(Component, holder, boss)
  ACTIONS(&LevelPreviewMonsterView::OnClick)

 private:
  Bound<Object> holder, boss;
  Ref<Object> _model;
  int _kind = 0;
};
EXPORT_CLASS(LevelPreviewMonsterView)

// A kind of towers that the run will offer, and its lock.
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
    BattleModule& run = BattleModule::Instance();
    const bool was = std::exchange(_isLocked, run.GetLockState(_index));
    const BattleData* data = run.Data();
    const bool canLock = data && std::ssize(data->ListTowerLock) < run.LockTowerMaxNum();
    btnLock->SetActive(!_isLocked && canLock);
    btnUnlock->SetActive(_isLocked);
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
  void OnLock() {
    if (!BattleModule::Instance().LockTower(_index, true)) Util::FloatTips("max_lock_tower_tips");
  }
  void OnUnlock() { BattleModule::Instance().LockTower(_index, false); }

  FIELDS_OF(Component, card, lock, imgQuality, imgArt, imgIcon, textName, targetTags, goNew, glow, btnLock, btnUnlock)
  ACTIONS(&LevelPreviewTowerView::OnClick, &LevelPreviewTowerView::OnLock, &LevelPreviewTowerView::OnUnlock)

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
  Bound<Object> goNew, glow, btnLock, btnUnlock;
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
    if (const BattleData* run = BattleModule::Instance().Data())
      if (const LevelCfg* level = run->Type == EBattleType::Main ? LevelConfig::Get(run->Level) : nullptr)
        ground->SetSprite(level->MapBg);

    const bool hasChoice = UnlockManager::GetIsUnlockById(UnlockManager::TOWER_LOCK);
    goTowerRoot->SetActive(hasChoice);
    btnStart->position.x = hasChoice ? BESIDE : 0;
    rectMonsterRoot->position.y = hasChoice ? 262 : 60;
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

  FIELDS_OF(WindowBase, monsterViews, rectMonsterRoot, ground, goTowerRoot, btnStart, towerViews, btnFree, btnRefresh,
            textFreeTimes, textRefreshTimes, textTowerTitle)
  ACTIONS(&UILevelPreviewWindow::OnClickStart, &UILevelPreviewWindow::OnClickHelp,
          &UILevelPreviewWindow::OnClickRefresh)

 private:
  Task<> DrawOthers() {
    if (co_await BattleShop::OtherKinds()) RefreshTimes();
  }

  void RefreshTimes() {
    const int free = TimesModule::GetTimes(BattleShop::FREE_KINDS);
    btnFree->SetActive(free > 0);
    btnRefresh->SetActive(free == 0);
    textFreeTimes->SetText(
        Util::GetLocalize("level_start_refresh_times", free, TimesModule::GetMaxTimes(BattleShop::FREE_KINDS)));
    textRefreshTimes->SetText(Util::GetLocalize("level_start_refresh_times", TimesModule::GetTimesByAd(EAd::TowerKinds),
                                                TimesModule::GetMaxTimesByAd(EAd::TowerKinds)));
  }

  void RefreshTower() {
    _deal.End();
    ::Start(_deal, Deal());
    ShowLocks();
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
  }

  std::vector<Bound<LevelPreviewMonsterView>> monsterViews;
  std::vector<Bound<LevelPreviewTowerView>> towerViews;
  static constexpr float BESIDE = 112;  // the button for other towers
  Bound<Object> rectMonsterRoot, goTowerRoot, btnStart, btnFree, btnRefresh;
  Bound<Image> ground;
  Bound<Text> textFreeTimes, textRefreshTimes, textTowerTitle;
  std::vector<int> _monsterIds;  // the weakest first
  Life _deal;
};
EXPORT_CLASS(UILevelPreviewWindow)
