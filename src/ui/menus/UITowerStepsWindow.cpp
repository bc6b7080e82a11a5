#include "engine/Image.h"
#include "framework/GlideAnim.h"
#include "framework/WindowBase.h"
#include "ui/parts/CollectItem.h"

// Equal towers come together, and out of them steps the next quality. Argument: its TowerData.
class UITowerStepsWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (const TowerItem* card : glideAnims) _glidePos.push_back(card->object->position);
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    _nextTower = Arg<TowerData>(0);
    animaPanel->SetActive(true);
    attrView->SetActive(false);
    const TowerData before{.TowerId = _nextTower.TowerId, .Level = _nextTower.Level, .Quality = _nextTower.Quality - 1};
    for (TowerItem* card : glideAnims) card->SetData(before);
    towerItem->SetData(before);
    skeletonGraphic->Play("animation", [this] { OnAnimationComplete("animation"); });
    Start(shown, Blink());
  }
  void OnClickBack() {
    for (std::size_t i = 0; i < glideAnims.size(); ++i) {
      glideAnims[i]->object->position = _glidePos[i];
      glideAnims[i]->object->rotation = 0;
    }
    Close();
  }

  FIELDS_OF(WindowBase, animaPanel, attrView, towerItem, glideAnims, skeletonGraphic, select)
  ACTIONS(&UITowerStepsWindow::OnClickBack)

 private:
  void OnAnimationComplete(std::string_view name) {
    Log::Info("动画播放完毕: {0}", name);
    animaPanel->SetActive(false);
    attrView->SetActive(true);
    towerItem->SetData(_nextTower);
  }
  // Between bright and half seen, and on from there when the window opens again.
  Task<> Blink() {
    while (true) {
      co_await Seconds(.1);
      const float before = select->object->alpha;
      select->object->alpha += _isFading ? -.1f : .1f;
      _isFading = _isFading ? before > .5f : before >= 1;
    }
  }

  Bound<Object> animaPanel, attrView;
  Bound<TowerItem> towerItem;
  std::vector<Bound<TowerItem>> glideAnims;
  Bound<GlideAnim> skeletonGraphic;
  Bound<Image> select;
  std::vector<glm::vec2> _glidePos;
  TowerData _nextTower;
  bool _isFading = true;
};
EXPORT_CLASS(UITowerStepsWindow)
