#include "config/Activities.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/LevelModule.h"
#include "player/Popups.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"

class UIHelpPop;

// A level on the way.
class SaveSoldierPointView final : public Component {
 public:
  enum EState { Ahead, Current, Passed };
  void Show(int level, bool isLarge, EState state) {
    textNum->SetText(fmt::format("{}", level));
    object->scale = glm::vec2(isLarge ? 1 : .8f);
    UpdateState(state);
  }
  void UpdateState(EState state) {
    constexpr std::string_view LOOKS[] = {"common/step_ahead", "common/step_ready", "common/step_done"};
    imgStep->SetSprite(LOOKS[state]);
    goPassed->SetActive(state == Passed);
  }
  FIELDS_OF(Component, imgStep, textNum, goPassed)

 private:
  Bound<Image> imgStep;
  Bound<Text> textNum;
  Bound<Object> goPassed;
};
EXPORT_CLASS(SaveSoldierPointView)

// Somebody who is stuck, and what he has for whoever gets to him.
class SaveSoldierBoxView final : public Component {
 public:
  void Show(int gift, int level, ERewardStatus status) {
    _gift = gift;
    const bool isFree = status != ERewardStatus::Invalid, isTaken = status == ERewardStatus::HasGet;
    goStuck->SetActive(!isFree);
    goFree->object->SetActive(isFree);
    goFree->Keep(isTaken ? "daiji" : "1");  // he hops for joy as long as his present waits
    effLight->SetActive(status == ERewardStatus::CanGet);
    goGet->SetActive(isTaken);
    imgBox->object->grey = isTaken ? 1 : 0;
    imgBox->object->alpha = isTaken ? .7f : 1;
    textTips->SetText(Util::GetLocalize(isFree ? "save_soldier_3q" : "save_soldier_help", level));
    rectHelp->SetActive(!isTaken);
    const TowerInfoCfg* skill = isTaken ? nullptr : SkillFrom(level);
    skillFrame->object->SetActive(skill);
    if (skill) ShowFace(*skillFrame, *skillIcon, *skill);
  }
  void OnClick() {
    const ActivityGiftCfg* row = ActivityGiftConfig::Get(_gift);
    if (!row) return;
    UIManager::OpenPop<UITipsPop>(
        TipsData{.Title = Util::GetLocalize("random_box_title"), .ListReward = ToRewardShow(row->Reward.Pairs())},
        object->WorldPosition());
  }
  FIELDS_OF(Component, goStuck, goFree, effLight, imgBox, goGet, rectHelp, textTips, skillFrame, skillIcon)
  ACTIONS(&SaveSoldierBoxView::OnClick)

 private:
  // One of the Keeper's skills that opens with that level, or nullptr.
  static const TowerInfoCfg* SkillFrom(int level) {
    for (int unlock : UnlockManager::GetUnlockByLevel(level))
      if (const UnLockCfg* row = UnLockConfig::Get(unlock); row->FunctionType == EFunctionType::Skill)
        return TowerInfoConfig::Get(row->FunctionID);
    return nullptr;
  }

  Bound<Clips> goFree;
  Bound<Object> goStuck, effLight, goGet, rectHelp;
  Bound<Image> imgBox, skillFrame, skillIcon;
  Bound<Text> textTips;
  int _gift = 0;
};
EXPORT_CLASS(SaveSoldierBoxView)

// Friends are stuck along the road of the levels. Teddy walks on to where the player has come since he last looked.
class UISaveSoldierPop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    _home = rectCurrent->position;
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::ActivityChange>([this] { Refresh(); });
    _isWalking = false;
    Refresh();
    if (Progress() < Next()) Start(shown, Walk(Progress(), Next()));
  }
  void OnClickGet() { ActivityModule::Instance().BuyAllActivityGift(ActivityModule::SAVE_SOLDIER); }
  void OnClickHelp() {
    UIManager::OpenPop<UIHelpPop>(Util::GetLocalize("play_desc_title"), Util::GetLocalize("save_soldier_desc"));
  }
  FIELDS_OF(WindowBase, listPoint, listBox, rectCurrent, btnGet, btnGoto)
  ACTIONS(&UISaveSoldierPop::OnClickGet, &UISaveSoldierPop::OnClickHelp)

 private:
  static int Progress() { return ActivityModule::Instance().GetActivityData(ActivityModule::SAVE_SOLDIER).Progress; }
  // The first level that is not won. There need not be one yet.
  static int Next() {
    const int level = LevelModule::Instance().CurrLevel();
    return LevelModule::Instance().IsWon(level) ? level + 1 : level;
  }
  static int LevelOf(const ActivityGiftCfg& row) { return row.UnlockValue.empty() ? 0 : row.UnlockValue.front(); }

  void Refresh() {
    if (_isWalking) return;
    const ActivityModule& module = ActivityModule::Instance();
    std::size_t point = 0, box = 0;
    bool isWaiting = false, isBeyond = true;
    rectCurrent->position = _home;
    for (int gift : ActivityModule::GetActivityGift(ActivityModule::SAVE_SOLDIER, true)) {
      const ActivityGiftCfg& row = *ActivityGiftConfig::Get(gift);
      const int level = LevelOf(row);
      const bool isPassed = level < Progress();
      isBeyond &= isPassed;
      if (point < listPoint.size()) {
        using View = SaveSoldierPointView;
        View& view = *listPoint[point++];
        view.Show(level, !row.Reward.empty(),
                  isPassed              ? View::Passed
                  : level == Progress() ? View::Current
                                        : View::Ahead);
        if (level == Progress()) rectCurrent->position = view.object->position;
      }
      if (row.Reward.empty() || box >= listBox.size()) continue;
      const bool isTaken = module.GetActivityGiftData(gift).BuyCount > 0;
      isWaiting |= isPassed && !isTaken;
      listBox[box++]->Show(gift, level,
                           isTaken    ? ERewardStatus::HasGet
                           : isPassed ? ERewardStatus::CanGet
                                      : ERewardStatus::Invalid);
    }
    btnGet->SetActive(isWaiting);
    btnGoto->SetActive(!isWaiting && !isBeyond);
    rectCurrent->SetActive(!isBeyond);
  }

  // From stone to stone. Who closes the window earlier sees it again, so a long way takes no longer than a moment.
  Task<> Walk(int from, int to) {
    _isWalking = true;
    btnGet->SetActive(false);
    btnGoto->SetActive(false);
    co_await Until([this] { return !IsTweening(); });
    co_await UnscaledSeconds(.2f);
    SaveSoldierPointView* last = nullptr;  // where he stands, if that is on the road
    std::vector<SaveSoldierPointView*> way;
    std::size_t point = 0;
    for (int gift : ActivityModule::GetActivityGift(ActivityModule::SAVE_SOLDIER, true)) {
      if (point >= listPoint.size()) break;
      SaveSoldierPointView* next = listPoint[point++];
      const int level = LevelOf(*ActivityGiftConfig::Get(gift));
      if (level == from) last = next;
      if (level > from && level <= to) way.push_back(next);
    }
    constexpr float LEAP = .3f, WHOLE_WAY = 1;
    const float leap = std::min(LEAP, WHOLE_WAY / static_cast<float>(std::max<std::size_t>(1, way.size())));
    for (SaveSoldierPointView* next : way) {
      const glm::vec2 here = rectCurrent->WorldPosition(), there = next->object->WorldPosition();
      const glm::vec2 top = (here + there) / 2.f + glm::vec2{0, glm::distance(here, there) * .6f};
      co_await Tween::Path(rectCurrent, {top, there}).For(leap).With(shown).Unscaled();
      AudioManager::PlayAudio(EAudio::BuffSelected);
      if (last) last->UpdateState(SaveSoldierPointView::Passed);
      next->UpdateState(SaveSoldierPointView::Current);
      last = next;
    }
    _isWalking = false;
    ActivityModule::Instance().UpdateActivityProgress(ActivityModule::SAVE_SOLDIER, to);
  }

  std::vector<Bound<SaveSoldierPointView>> listPoint;
  std::vector<Bound<SaveSoldierBoxView>> listBox;
  Bound<Object> rectCurrent, btnGet, btnGoto;
  glm::vec2 _home = {};  // where Teddy stands before his first step
  bool _isWalking = false;
};
EXPORT_CLASS(UISaveSoldierPop)
