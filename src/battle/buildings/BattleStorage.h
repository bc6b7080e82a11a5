#pragma once
#include "engine/Image.h"
#include "engine/Task.h"
#include "engine/Text.h"

class ActorBuilding;

// A bubble of the storage slot: one of the offers, to be put there by a tap.
class BattleStorageSelect final : public Component {
 public:
  Bound<Sprite> sprIcon;
  FIELDS_OF(Component, sprIcon)

  void Show(const ActorBuilding& building, glm::vec2 pos);
  void Hide();
  void OnPointerClick(const PointerEvent&) override;

 private:
  int _insID = 0;
};

// The slot at the end of the tray, which keeps one building for a later wave. The player drops something there, or taps
// it and chooses among the offers. In each level it has to be unlocked first, by a tap or by an ad.
class BattleStorage final : public Component {
 public:
  Bound<Sprite> sprBG;
  Bound<Object> tsSetPos, goEmpty, goSelect, goLock, goAdIcon, goFree;
  Bound<Text> textName, textFree;
  Bound<BattleStorageSelect> selectTemp;
  FIELDS_OF(Component, sprBG, tsSetPos, goEmpty, goSelect, goLock, goAdIcon, goFree, textName, textFree, selectTemp)

  void Init(bool isOpen);  // as the building phase begins, or closes with it
  bool IsShown() const { return object->IsActiveSelf(); }
  bool InArea(glm::vec2 pos) const;  // takes what is dropped there
  void OnClick();

  void OnFrame() override;
  void OnDisabled() override { DoDisplay(false); }
  void OnPointerClick(const PointerEvent&) override { OnClick(); }

 private:
  void Refresh();
  Task<> Unlock();
  void DoDisplay(bool isShow);  // of the bubbles

  bool _isLock = false, _isFree = false, _isDisplayAll = false;
  std::vector<BattleStorageSelect*> _listSelect;
  double _lastAdTime = -1e9;
};
