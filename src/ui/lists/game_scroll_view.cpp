#include "ui/lists/game_scroll_view.h"

#include <cmath>

#include "core/hub.h"

namespace velmora::Game::UI {

void GameScrollView::OnInit() {
  GameUIComponent::OnInit();
  scrollView_ = GetComponent<host::ScrollView>();
}

void GameScrollView::Enable(bool value) {
  if (scrollView_) scrollView_->Enabled(value);
}

void GameScrollView::VerticalValue(float value) {
  if (scrollView_) scrollView_->Place({scrollView_->Place().x, value});
}

void GameScrollView::HorizontalValue(float value) {
  if (scrollView_) scrollView_->Place({value, scrollView_->Place().y});
}

void GameScrollView::ScrollTo(float x, float y) {
  if (!scrollView_) return;
  wantedPlace_ = {x, y};
  Events::Common::NextFrameExecute += Bind<&GameScrollView::DelayScrollTo>(this);
}

void GameScrollView::DelayScrollTo() {
  if (scrollView_) scrollView_->Place(wantedPlace_);
}

void GameScrollView::ScrollViewValueChange(const Delegate<void(Vec2)>& listener) {
  if (scrollView_) scrollView_->Changed += listener;
}

bool GameScrollView::IsVerticalFullScreen() {
  if (!scrollView_) return true;
  const host::Node& node = scrollView_->Self();
  if (!scrollView_->viewport) scrollView_->viewport = node.Get<host::UIRect>();
  if (!scrollView_->content && node.Child(0)) scrollView_->content = node.Child(0)->Get<host::UIRect>();
  if (!scrollView_->viewport || !scrollView_->content) return true;
  return scrollView_->viewport->Size().y <= scrollView_->content->Size().y;
}

void GameScrollView::Request(Paging& paging, const Delegate<void()>& action) {
  const auto isWanted = [this] { return bottom_.action || top_.action || side_.action; };
  const bool before = isWanted();
  paging.action = action;
  if (isWanted() == before) return;
  const auto drag = PointerEventDelegate::Bind<&GameScrollView::OnDrag>(this);
  const auto dragEnd = PointerEventDelegate::Bind<&GameScrollView::OnDragEnd>(this);
  if (before) {
    RemoveDragCallBack(drag);
    RemoveDragEndCallBack(dragEnd);
  } else {
    AddDragCallBack(drag);
    AddDragEndCallBack(dragEnd);
  }
}

void GameScrollView::OnDrag(Ref<host::Node>, host::PointerEvent&) {
  if (!scrollView_ || !scrollView_->content) return;
  const Vec2 place = scrollView_->Place(), content = scrollView_->content->At(), hidden = scrollView_->Hidden();
  for (Paging* paging : {&bottom_, &top_, &side_}) {
    const float at = place[paging->axis], moved = content[paging->axis];
    const bool isFar = paging->below ? at > paging->near : at < paging->near;
    if (isFar && hidden[paging->axis] >= 1) {  // when all is in view, so are both ends
      paging->from.reset();
      continue;
    }
    if (!paging->from) paging->from = moved;
    if (paging->sent || std::abs(moved - *paging->from) < paging->distance) continue;
    paging->sent = true;
    paging->action();
  }
}

void GameScrollView::OnDragEnd(Ref<host::Node>, host::PointerEvent&) {
  for (Paging* paging : {&bottom_, &top_, &side_}) {
    paging->from.reset();
    paging->sent = false;
  }
}

void GameScrollView::AddVerticalAutoHide(std::shared_ptr<GameUIComponent> up, std::shared_ptr<GameUIComponent> bottom,
                                         bool isOverthrow) {
  upArrow_ = std::move(up);
  bottomArrow_ = std::move(bottom);
  isUpsideDown_ = isOverthrow;
  IsOpenAutoHide = true;
  if (!scrollView_) return;
  scrollView_->Changed -= Bind<&GameScrollView::HideArrows>(this);
  scrollView_->Changed += Bind<&GameScrollView::HideArrows>(this);
}

void GameScrollView::HideArrows(Vec2 place) {
  if (!IsOpenAutoHide || !upArrow_ || !bottomArrow_) return;
  if (!IsVerticalFullScreen()) {
    upArrow_->Visible(false);
    bottomArrow_->Visible(true);
    return;
  }
  upArrow_->SetActive(isUpsideDown_ ? place.y > 0.1f : place.y < 0.98f);
  bottomArrow_->SetActive(isUpsideDown_ ? place.y < 0.9f : place.y > 0.05f);
}

}  // namespace velmora::Game::UI
