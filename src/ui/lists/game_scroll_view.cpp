#include "ui/lists/game_scroll_view.h"

#include <cmath>

#include "core/hub.h"

namespace velmora::Game::UI {

void GameScrollView::OnInit() {
  GameUIComponent::OnInit();
  scrollView = GetComponent<host::ScrollView>();
}

void GameScrollView::Enable(bool value) {
  if (scrollView) scrollView->Enabled(value);
}

void GameScrollView::VerticalValue(float value) {
  if (scrollView) scrollView->Place({scrollView->Place().x, value});
}

void GameScrollView::HorizontalValue(float value) {
  if (scrollView) scrollView->Place({value, scrollView->Place().y});
}

void GameScrollView::ScrollTo(float x, float y) {
  if (!scrollView) return;
  to_ = {x, y};
  Events::Common::NextFrameExecute += Bind<&GameScrollView::DelayScrollTo>(this);
}

void GameScrollView::DelayScrollTo() {
  if (scrollView) scrollView->Place(to_);
}

void GameScrollView::ScrollViewValueChange(const Delegate<void(Vec2)>& listener) {
  if (scrollView) scrollView->Changed += listener;
}

bool GameScrollView::IsVerticalFullScreen() {
  if (!scrollView) return true;
  const host::Node& node = scrollView->Self();
  if (!scrollView->viewport) scrollView->viewport = node.Get<host::UIRect>();
  if (!scrollView->content && node.Child(0)) scrollView->content = node.Child(0)->Get<host::UIRect>();
  if (!scrollView->viewport || !scrollView->content) return true;
  return scrollView->viewport->Size().y <= scrollView->content->Size().y;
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
  if (!scrollView || !scrollView->content) return;
  const Vec2 place = scrollView->Place(), content = scrollView->content->At(), hidden = scrollView->Hidden();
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
  Up = std::move(up);
  Bottom = std::move(bottom);
  overthrow_ = isOverthrow;
  if (!std::exchange(IsOpenAutoHide, true)) {
    ScrollViewValueChange(Bind<&GameScrollView::HideArrows>(this));
  }
}

void GameScrollView::HideArrows(Vec2 place) {
  if (!IsOpenAutoHide || !Up || !Bottom) return;
  if (!IsVerticalFullScreen()) {
    Up->Visible(false);
    Bottom->Visible(true);
    return;
  }
  Up->SetActive(overthrow_ ? place.y > 0.1f : place.y < 0.98f);
  Bottom->SetActive(overthrow_ ? place.y < 0.9f : place.y > 0.05f);
}

}  // namespace velmora::Game::UI
