#include "ui/lists/game_tile_loop.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/text/format.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/ui/rect.h"

namespace velmora::Game::UI {

namespace {

// More than any screen has.
constexpr int mostPerLine = 1000;
constexpr float mostLines = 1000;

/// How long a template says that items are at least; its own rectangle where it says nothing.
float LengthOf(const Ref<host::Node>& item, int axis) {
  if (!item) return 0;
  if (const Ref<host::LayoutElement> element = item->Get<host::LayoutElement>()) {
    for (const Vec2& asked : {element->Min(), element->Preferred()}) {
      if (asked[axis] > 0) return asked[axis];
    }
  }
  return host::UIRect::Of(*item).Size()[axis];
}

}  // namespace

void GameTileLoop::OnInit() {
  GameTile::OnInit();
  layoutGroup_ = ContainerTransform()->Get<host::LayoutGroup>();
  if (layoutGroup_) originalPadding_ = layoutGroup_->Padding();
}

int GameTileLoop::InitM_ScrowRect() {
  wantedIndex_.reset();
  arePlaced_ = false;
  if (!scrollView_) FindView();
  if (scrollView_) MeasureView();
  return m_viewItemCount;
}

void GameTileLoop::FindView() {
  const Ref<host::ScrollView> view = gameObject ? gameObject->GetAbove<host::ScrollView>() : nullptr;
  if (!view || !view->content) return;
  scrollView_ = view;
  content_ = view->content;
  startPos_ = content_->At();
  isVertical_ = view->vertical;
  itemLength_ = LengthOf(Template(), Along());
  view->Changed += Bind<&GameTileLoop::OnMoved>(this);
}

int GameTileLoop::ChildCount() {
  childListDirty |= std::any_of(childList.begin(), childList.end(), [](const auto& item) { return !item; });
  const bool isNew = childListDirty;
  const int count = GameTile::ChildCount();
  if (isNew) {
    for (const Ref<host::Node>& item : childList) UIExtensions::SetActiveIf(item, true);
  }
  return count;
}

void GameTileLoop::Resize(int realDataCount, const Delegate<void()>& addOne) {
  addItem_ = addOne;
  AddOrRemove(std::min(realDataCount, InitM_ScrowRect()), addOne);
  SetEnsureSizeLoop(realDataCount);
}

void GameTileLoop::SetEnsureSizeLoop(int realDataCount) {
  dataCount_ = std::max(0, realDataCount);
  Events::Common::NextFrameExecute += Bind<&GameTileLoop::NextFrameRun>(this);
}

void GameTileLoop::AddOneData(const Delegate<void()>& addOne) {
  addItem_ = addOne;
  InitM_ScrowRect();
  ++dataCount_;
  if (ChildCount() >= m_viewItemCount) return FillAnew();
  host::Safely(addOne);
  SetEnsureSizeLoop(dataCount_);
}

void GameTileLoop::RemoveOneData() {
  if (dataCount_ < 1) return;
  InitM_ScrowRect();
  --dataCount_;
  if (dataCount_ >= m_viewItemCount) return FillAnew();
  RemoveChildByIndex(ChildCount() - 1);
  SetEnsureSizeLoop(dataCount_);
}

void GameTileLoop::OnHide() {
  Events::Common::NextFrameExecute -= Bind<&GameTileLoop::NextFrameRun>(this);
  dataCount_ = 0;
  GameTile::OnHide();
}

void GameTileLoop::Clear() {
  GameTile::Clear();
  SetEnsureSizeLoop(0);
}

void GameTileLoop::NextFrameRun() {
  const Ref<host::Node> first = GetChildByIndex(0);
  if (!first) {
    startLine_ = lastStartLine_ = 0;  // there is nothing left to scroll through
    return ExpandPadding();
  }
  if (host::UIRect::Of(*first).Size() == Vec2()) return SetEnsureSizeLoop(dataCount_);
  MeasureItem();
  isItemSure_ = false;
  FillAnew();
}

void GameTileLoop::OnMoved(Vec2) {
  if (!arePlaced_ || dataCount_ <= 0) return;
  if (!std::exchange(isItemSure_, true)) MeasureItem();  // it may have been hidden before
  MeasureView() ? FillAnew() : ScorwRectMove();
}

void GameTileLoop::MeasureItem() {
  const Ref<host::Node> first = GetChildByIndex(0);
  if (first && first->ActiveInTree()) itemLength_ = host::UIRect::Of(*first).Size()[Along()];
}

bool GameTileLoop::MeasureView() {
  const auto before = std::tuple(viewLength_, lineStep_, perLine_);
  viewLength_ = host::UIRect::Of(scrollView_->Self()).Size()[Along()];
  lineStep_ = layoutGroup_ ? layoutGroup_->Step(Along(), itemLength_) : itemLength_;
  perLine_ = layoutGroup_ ? layoutGroup_->InLine(mostPerLine) : 1;
  const float lines = lineStep_ > 0 ? std::min(viewLength_ / lineStep_, mostLines) : 1;
  visibleLines_ = static_cast<int>(RoundEven(lines));
  keptLines_ = static_cast<int>(std::ceil(lines)) + addRowOrCol;
  m_viewItemCount = keptLines_ * perLine_;
  return before != std::tuple(viewLength_, lineStep_, perLine_);
}

void GameTileLoop::FillAnew() {
  if (!scrollView_) return;
  MeasureView();
  AddOrRemove(std::min(dataCount_, m_viewItemCount), addItem_);
  if (layoutGroup_) layoutGroup_->Reversed(Along(), !IsUpToDownOrLeftToRight);
  totalLines_ = (dataCount_ + perLine_ - 1) / perLine_;
  lastStartLine_ = std::max(0, totalLines_ - keptLines_);
  arePlaced_ = true;
  filledStartLine_.reset();
  if (wantedIndex_) ScrollTo(*wantedIndex_);
  ScorwRectMove();
}

void GameTileLoop::ScrollTo(int index) {
  if (!arePlaced_) {
    wantedIndex_ = index;
    return;
  }
  wantedIndex_.reset();
  if (!content_) return;
  const int line = std::min(std::max(0, index) / perLine_ + 1, totalLines_);
  if (line < visibleLines_ || totalLines_ < visibleLines_) {
    content_->At(startPos_);
  } else if (totalLines_ - visibleLines_ < line) {
    const int edges = Edge(originalPadding_, true) + Edge(originalPadding_, false);
    SetPos(static_cast<float>(totalLines_) * lineStep_ + static_cast<float>(edges) - viewLength_);
  } else {
    SetPos(static_cast<float>(line - 1) * lineStep_);
  }
  ScorwRectMove();  // the view may say nothing: in the end it stands where it was
}

void GameTileLoop::SetPos(float distance) {
  if (!IsUpToDownOrLeftToRight) distance = -distance;
  content_->At(startPos_ + (isVertical_ ? Vec2(0, distance) : Vec2(-distance, 0)));
}

void GameTileLoop::ScorwRectMove() {
  if (isFilling_) {  // whoever fills an item has scrolled, or changed the number of entries
    Events::Common::NextFrameExecute += Bind<&GameTileLoop::ScorwRectMove>(this);
    return;
  }
  const int items = ChildCount();
  if (dataCount_ <= 0 || items == 0 || !arePlaced_ || !content_ || lineStep_ <= 0) return;
  const Vec2 moved = content_->At() - startPos_;
  const float distance = (isVertical_ ? moved.y : -moved.x) * (IsUpToDownOrLeftToRight ? 1.f : -1.f);
  const float lines = std::max(0.f, distance - static_cast<float>(Edge(originalPadding_, true))) / lineStep_;
  startLine_ = static_cast<int>(std::min(lines, static_cast<float>(lastStartLine_)));
  if (startLine_ == filledStartLine_) return;

  const int first = startLine_ * perLine_;
  const int shift = filledStartLine_ ? (startLine_ - *filledStartLine_) * perLine_ : items;
  const int kept = std::max(0, items - std::abs(shift));  // these show what they did, somewhere else
  filledStartLine_ = startLine_;
  if (shift > 0 && kept > 0) {
    std::rotate(childList.begin(), childList.begin() + shift, childList.end());
    for (int i = kept; i < items; ++i) childList[static_cast<size_t>(i)]->Last();
  } else if (kept > 0) {
    const int place = childList.front()->Sibling();
    std::rotate(childList.begin(), childList.end() + shift, childList.end());
    for (int i = -shift - 1; i >= 0; --i) childList[static_cast<size_t>(i)]->Sibling(place);
  }
  const int from = shift > 0 ? kept : 0, to = shift > 0 ? items : items - kept;
  isFilling_ = true;
  for (int i = from; i < to; ++i) Show(i, first + i);
  isFilling_ = false;
  ExpandPadding();
}

void GameTileLoop::Show(int item, int index) {
  const Ref<host::Node> object =
      item < static_cast<int>(childList.size()) ? childList[static_cast<size_t>(item)] : nullptr;
  if (!object) return;
  if (index < dataCount_) host::Safely(onUpdateItem, object, index);  // the others are filled all the same
  UIExtensions::SetActiveIf(object, index < dataCount_);
}

void GameTileLoop::ExpandPadding() {
  if (!layoutGroup_) return;
  const int before = static_cast<int>(std::ceil(static_cast<float>(startLine_) * lineStep_));
  const float hidden = static_cast<float>(lastStartLine_) * lineStep_;
  host::Padding padding = originalPadding_;
  Edge(padding, true) += before;
  Edge(padding, false) += static_cast<int>(std::ceil(std::max(0.f, hidden - static_cast<float>(before))));
  layoutGroup_->Padding(padding);
}

int& GameTileLoop::Edge(host::Padding& padding, bool front) const {
  const bool isUpperLeft = front == IsUpToDownOrLeftToRight;
  if (isVertical_) return isUpperLeft ? padding.top : padding.bottom;
  return isUpperLeft ? padding.left : padding.right;
}

}  // namespace velmora::Game::UI
