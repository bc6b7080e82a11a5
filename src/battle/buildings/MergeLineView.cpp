#include "battle/buildings/MergeLineView.h"

#include "battle/core/ActorBase.h"
#include "engine/ObjectPool.h"

void MergeLineView::Show(ActorBase& from, ActorBase& to) {
  _actorFrom = &from;
  _actorTo = &to;
  OnLateFrame();
}

void MergeLineView::Hide() { ObjectPool::Release(object); }

void MergeLineView::OnLateFrame() {
  if (_actorFrom && _actorTo) line->SetPoints(std::array{_actorFrom->BodyPos(), _actorTo->BodyPos()});
}

EXPORT_CLASS(MergeLineView)
