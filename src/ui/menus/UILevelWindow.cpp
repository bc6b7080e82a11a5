#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Pictures.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModes.h"
#include "player/Popups.h"
#include "player/StaminaModule.h"
#include "player/UnlockManager.h"
#include "services/actions/KorvoSDK.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/menus/LevelBoxView.h"
#include "ui/menus/LevelStage.h"

class UIStaminaChargePop;
class UIUnlockPop;

// The level to play next, and the way through the others. Arguments, both may be missing: from which side it comes, and
// the level to show.
class UILevelWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::LevelReceiveBox>([this] { SetBoxData(); });
    AddListener<EGameEvent::PassLevel>([this] {
      ShowLevel(Next());
      ShowUnlockPreview();
    });
    AddListener<EGameEvent::ModeChange>([this] {
      ShowMode();
      ShowLevel(OpenLevel());
    });
    AddListener<EGameEvent::LanguageChange>([this] {
      ShowMode();
      ShowLevel(_currLevel);
      ShowUnlockPreview();
    });
    AddListener<EGameEvent::PropChange>([this] { ShowCost(); });
    ShowCost();
    if (HasArg<int>(1) && Arg<int>(1) == SUPPLIES) UIManager::OpenPop<class UIDailyGiftPop>(3, 4);
    const int first = FirstLevel();
    ShowMode();
    ShowLevel(first);
    ShowUnlockPreview();
    CheckBattleCache();
    Korvo::KorvoSDK::PGSOmissionAchievement();
  }

  void OnClickLeft() { Turn(-1); }
  void OnClickRight() { Turn(1); }
  void OnClickStart() {
    if (!IsReached(_currLevel)) return Util::ShowTip(WhatIsFirst());
    if (LacksHelp() && !std::exchange(_startWithOutBuffPrompted, true))
      return Util::FloatTips("level_mode_start_without_buff_prompt");
    if (!StaminaModule::Instance().ConsumeForLevel()) return UIManager::OpenPop<UIStaminaChargePop>();
    _startWithOutBuffPrompted = false;
    BattleManager::Start(EBattleType::Main, _currLevel);
  }
  void OnClickMode() {
    if (!LevelModes::Instance().IsLevelModeUnlocked())
      return Util::FloatTips(UnlockManager::GetUnlockTip(UnlockManager::LEVEL_MODES));
    UIManager::OpenPop<class UILevelModePop>();
  }
  void OnClickOffline() { UIManager::OpenPop<class UIOfflineRewardPop>(); }
  void OnClickPreview() { _listUnlock.empty() ? OnClickMode() : UIManager::OpenPop<UIUnlockPop>(2, _listUnlock); }

  FIELDS_OF(WindowBase, textTitle, textWave, stage, evening, leftBtn, rightBtn, rightAnim, imgRedLeft, imgRedRight,
            btnStart, unlockTip, textStamina, textMode, imgModeIcon, progress, starBox, unlockPreview, imgPreview,
            textUnlockTips)
  ACTIONS(&UILevelWindow::OnClickLeft, &UILevelWindow::OnClickRight, &UILevelWindow::OnClickStart,
          &UILevelWindow::OnClickMode, &UILevelWindow::OnClickOffline, &UILevelWindow::OnClickPreview)

 private:
  static constexpr int SUPPLIES = -1;  // in place of a level: the gift shop, at what the player needs for himself

  static int Base() { return static_cast<int>(LevelModes::Instance().CurMode()) * LevelModule::MODE; }
  static int Next() { return Base() + LevelModule::Instance().CurrLevel(); }

  int FirstLevel() {
    const int asked = HasArg<int>(1) ? Arg<int>(1) : 0, last = BattleManager::TakeLastLevel();
    if (asked > 0) LevelModes::Instance().SetLevelMode(LevelModule::ModeOf(asked));
    _number = asked > 0 ? LevelModule::NumberOf(asked) : LevelModule::Instance().CurrLevel();
    return asked > 0 ? Base() + _number : last > 0 ? Base() + LevelModule::NumberOf(last) : OpenLevel();
  }
  // He wants to play: in this mode the newest level that is open to him, up to where he is.
  int OpenLevel() const {
    int level = Base() + _number;
    while (level > Base() + 1 && !IsReached(level)) --level;
    return level;
  }

  void ShowMode() {
    const ELevelMode mode = LevelModes::Instance().CurMode();
    textMode->SetText(LevelModes::GetModeName(mode));
    imgModeIcon->SetSprite(fmt::format("menu/mode_{}", static_cast<int>(mode)));
  }

  // Up to one beyond what the player may play.
  void ShowLevel(int level) {
    const auto rows = LevelModule::GetModeLevel(LevelModes::Instance().CurMode());
    if (rows.empty()) return;
    _minLevel = rows.front()->ID;
    _maxLevel = std::min(rows.back()->ID, Next() + 1);
    _currLevel = std::clamp(level, _minLevel, std::max(_minLevel, _maxLevel));
    const LevelCfg* row = LevelConfig::Get(_currLevel);
    if (!row) return;

    const LevelData data = LevelModule::Instance().GetLevelData(_currLevel);
    const bool isLocked = _currLevel > Next();
    textTitle->SetText(fmt::format("{}. {}", LevelModule::NumberOf(_currLevel), Util::GetLocalize(row->Name)));
    textWave->SetText(isLocked || IsReached(_currLevel) ? WaveLine(data, static_cast<int>(row->WaveID.size()))
                                                        : WhatIsFirst());
    stage->Show(*row, isLocked);
    ExpectNext(*row);
    evening->SetActive(row->IsEvening);
    btnStart->object->SetActive(!isLocked);
    btnStart->SetSprite(!IsReached(_currLevel)                      ? "common/button_grey"
                        : row->Difficulty == ELevelDifficulty::Hell ? "common/button_red"
                        : row->Difficulty == ELevelDifficulty::Hard ? "common/button_q4"
                                                                    : "common/button_orange");
    unlockTip->object->SetActive(isLocked);
    unlockTip->SetText(Util::GetLocalize("tower_lock_tip", LevelModule::NumberOf(_currLevel) - 1));
    leftBtn->SetActive(_currLevel > _minLevel);
    rightBtn->SetActive(_currLevel < _maxLevel);
    rightAnim->SetActive(_currLevel + 1 < _maxLevel);
    SetBoxData();
  }

  // Another island beside this one comes, with its ground, before the player turns to it. It takes the place of the
  // album: both and the shop are a page more than there is room for.
  static void ExpectNext(const LevelCfg& row) {
    std::string_view place = "album";
    for (int beside : {row.ID - 1, row.ID + 1})
      if (const LevelCfg* other = LevelConfig::Get(beside); other && other->MapBg != row.MapBg)
        place = std::string_view(other->MapBg).substr(other->MapBg.find('/') + 1);
    ExpectPictures({"shop", place});
  }

  static std::string WaveLine(const LevelData& data, int waves) {
    if (data.TopWave == 0) return Util::GetLocalize("level_waves", waves);
    if (data.TopWave != waves) return Util::GetLocalize("Level_Max_Wave", data.TopWave, waves);
    const bool isAll = std::count(data.BoxStatus.begin(), data.BoxStatus.end(), EBoxStatus::NotReceive) == 0;
    return isAll ? "<color=#8bfe6d>" + Util::GetLocalize("level_text_1") + "</color>"
                 : Util::GetLocalize("level_text_2", data.Star);
  }

  // In a harder mode a level waits until it was won in the one before.
  static bool IsReached(int level) {
    return level < LevelModule::MODE ||
           (level <= Next() && LevelModule::Instance().GetLevelStar(level - LevelModule::MODE) > 0);
  }
  std::string WhatIsFirst() const {
    return Util::GetLocalize("level_mode_lock_tip",
                             LevelModes::GetModeName(LevelModule::ModeOf(_currLevel - LevelModule::MODE)),
                             LevelModule::NumberOf(_currLevel));
  }
  // The player could take more help along than he has chosen.
  static bool LacksHelp() {
    const LevelModes& modes = LevelModes::Instance();
    const auto chosen = modes.GetLevelModeData(modes.CurMode()).SelectBuff.size();
    return modes.IsLevelModeUnlocked() && static_cast<int>(chosen) < LevelModes::GetModeBuffs(modes.CurMode()).max;
  }

  void SetBoxData() {
    const LevelData data = LevelModule::Instance().GetLevelData(_currLevel);
    for (std::size_t i = 0; i < std::min(starBox.size(), data.BoxStatus.size()); ++i)
      starBox[i]->Show(_currLevel, static_cast<int>(i) + 1, data.BoxStatus[i]);
    progress->SetValue(static_cast<float>(data.Star));
    imgRedLeft->SetActive(HasBox(_minLevel, _currLevel));
    imgRedRight->SetActive(HasBox(_currLevel + 1, _maxLevel));
  }
  // One that waits to be opened, from this level to before that one.
  static bool HasBox(int from, int to) {
    for (int level = from; level < to; ++level)
      for (EBoxStatus box : LevelModule::Instance().GetLevelData(level).BoxStatus)
        if (box == EBoxStatus::CanGetReceived) return true;
    return false;
  }

  void ShowCost() {
    const int cost = ConstValue::StaminaCostLevel;
    textStamina->SetText(Enough(StaminaModule::CurrentStamina() >= cost, cost));
  }

  // The island leaves to one side while the next one comes from the other.
  void Turn(int by) {
    ShowLevel(_currLevel + by);
    _number = LevelModule::NumberOf(_currLevel);
    Tween::Stop(stage->object, true);
    const glm::vec2 rest = stage->object->position;
    Tween::Move(stage->object, rest).From(rest + glm::vec2{60.f * static_cast<float>(by), 0}).For(.2f);
    Tween::Fade(stage->object, 1).From(0).For(.2f);
  }

  // From the easiest on, those in which every level is won.
  static std::ptrdiff_t ModesWon() {
    const auto isWon = [](ELevelMode mode) {
      return std::ranges::all_of(LevelModule::GetModeLevel(mode),
                                 [](const LevelCfg* row) { return LevelModule::Instance().IsWon(row->ID); });
    };
    return std::ranges::find_if_not(LevelModule::MODES, isWon) - LevelModule::MODES.begin();
  }

  void ShowUnlockPreview() {
    const int level = UnlockManager::GetNextUnlockLevel();
    _listUnlock = LevelConfig::Get(level) ? UnlockManager::GetUnlockByLevel(level) : std::vector<int>();
    const auto modesWon = ModesWon();
    unlockPreview->SetActive(!_listUnlock.empty() || modesWon > 0);
    if (_listUnlock.empty()) {
      ShowRows(imgPreview, std::array{"icon/party-popper"},
               [](Image& icon, const char* picture) { icon.SetSprite(picture); });
      return textUnlockTips->SetText(Util::GetLocalize(fmt::format("levels_all_won_{}", modesWon)));
    }
    ShowRows(imgPreview, _listUnlock, [](Image& icon, int id) {
      const UnLockCfg& row = *UnLockConfig::Get(id);
      const RoleCfg* hero = row.FunctionType == EFunctionType::Role ? RoleConfig::Get(row.FunctionID) : nullptr;
      icon.SetSprite(hero ? FullName(hero->CircleHead) : PictureOf(row));
    });
    const UnLockCfg& first = *UnLockConfig::Get(_listUnlock.front());
    const std::string name = UnlockManager::OpensPicture(first.ID) ? "unlock_picture" : std::string(first.FunctionName);
    textUnlockTips->SetText(_listUnlock.size() == 1 ? Util::GetLocalize("unlock_next", Util::GetLocalize(name), level)
                                                    : Util::GetLocalize("tower_lock_tip", level));
  }

  // A battle that the program did not survive goes on if the player likes.
  static void CheckBattleCache() {
    if (!BattleModule::Instance().Data()) return;
    UIManager::OpenPop<UIMessageBox>(
        MessageBoxData{.TextTitle = Util::GetLocalize("recover_title"),
                       .TextContent = Util::GetLocalize("recover_content"),
                       .TextCancel = Util::GetLocalize("btn_cancel"),
                       .TextOk = Util::GetLocalize("btn_ok"),
                       .CallbackCancel = [] { BattleModule::Instance().ClearBattleData(); },
                       .CallbackOk = BattleManager::Recover});
  }

  Bound<Text> textTitle, textWave, unlockTip, textStamina, textMode, textUnlockTips;
  Bound<LevelStage> stage;
  Bound<Image> imgModeIcon, imgPreview, btnStart;
  Bound<Object> evening, leftBtn, rightBtn, rightAnim, imgRedLeft, imgRedRight, unlockPreview;
  Bound<ProgressBar> progress;
  std::vector<Bound<LevelBoxView>> starBox;
  int _currLevel = 0, _minLevel = 0, _maxLevel = 0;
  int _number = 0;                         // of the level that he is at, whatever the mode
  bool _startWithOutBuffPrompted = false;  // the player knows that he could take more help
  std::vector<int> _listUnlock;
};
EXPORT_CLASS(UILevelWindow)
