#include "engine/Text.h"
#include "framework/WindowBase.h"
#include "ui/menus/ComposeItem.h"

// Where three equal towers will become one. It has its places, and nothing in them yet.
class UITheForgeWindow final : public WindowBase {
 public:
  FIELDS_OF(WindowBase, composeBtn, towerList, needTowerList, upInfoPanel, defaultInfo, composeItem, newTowerItem,
            oldTowerItem, needCard, towerName)

 private:
  Bound<Object> composeBtn, towerList, needTowerList, upInfoPanel, defaultInfo;
  Bound<ComposeItem> composeItem;
  Bound<TowerItem> newTowerItem, oldTowerItem;
  Bound<Text> needCard, towerName;
};
EXPORT_CLASS(UITheForgeWindow)
