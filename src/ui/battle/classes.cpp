#include "engine/Object.h"

// The windows and widgets of a battle, by alphabet, one line each.
// clang-format off
constexpr ClassEntry BATTLE_WINDOW_CLASSES[] = {
    Class<class ActorSpeechBubble>,
    Class<class AutoMergeController>,
    Class<class BattleFloatView>,
    Class<class BattlePanelBuildingView>,
    Class<class BattlePanelSkillView>,
    Class<class BattleSkillView>,
    Class<class BattleTimeView>,
    Class<class BattleTowerStarItemView>,
    Class<class BattleTowerStarView>,
    Class<class BossBarView>,
    Class<class BoxBarView>,
    Class<class BuildingOperateMask>,
    Class<class ChangeBarView>,
    Class<class ChooseBuffView>,
    Class<class CollectView>,
    Class<class DragonView>,
    Class<class HUDView>,
    Class<class HelpersView>,
    Class<class HpBarView>,
    Class<class HpHomeBarView>,
    Class<class Joystick>,
    Class<class LevelPreviewMonsterView>,
    Class<class LevelPreviewTowerView>,
    Class<class LostLessonView>,
    Class<class MonsterItem>,
    Class<class MonsterPreviewPopup>,
    Class<class SettleDataView>,
    Class<class TowerInfoPopup>,
    Class<class TowerStarInfoPopup>,
    Class<class UIBattleWindow>,
    Class<class UIBuildingOperatePop>,
    Class<class UIBuyCoinPop>,
    Class<class UIBuySpeedUpPop>,
    Class<class UIChooseBuffPop>,
    Class<class UILevelPreviewPop>,
    Class<class UILevelPreviewWindow>,
    Class<class UIPausePop>,
    Class<class UIRevivePop>,
    Class<class UISettlePop>,
    Class<class WaveCheer>,
};
// clang-format on

std::span<const ClassEntry> BattleWindowClasses() { return BATTLE_WINDOW_CLASSES; }
