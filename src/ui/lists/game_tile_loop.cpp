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
  m_LayoutGroup = ContainerTransform()->Get<host::LayoutGroup>();
  if (m_LayoutGroup) m_oldPadding = m_LayoutGroup->Padding();
}

int GameTileLoop::InitM_ScrowRect() {
  nextFrameIndex.reset();
  canScrowRectMove = false;
  if (!m_scrollRect) FindView();
  if (m_scrollRect) MeasureView();
  return m_viewItemCount;
}

void GameTileLoop::FindView() {
  const Ref<host::ScrollView> view = gameObject ? gameObject->GetAbove<host::ScrollView>() : nullptr;
  if (!view || !view->content) return;
  m_scrollRect = view;
  m_content = view->content;
  panelPos = m_content->At();
  m_isVertical = view->vertical;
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
  dataCount = std::max(0, realDataCount);
  Events::Common::NextFrameExecute += Bind<&GameTileLoop::NextFrameRun>(this);
}

void GameTileLoop::AddOneData(const Delegate<void()>& addOne) {
  addItem_ = addOne;
  InitM_ScrowRect();
  ++dataCount;
  if (ChildCount() >= m_viewItemCount) return FillAnew();
  host::Safely(addOne);
  SetEnsureSizeLoop(dataCount);
}

void GameTileLoop::RemoveOneData() {
  if (dataCount < 1) return;
  InitM_ScrowRect();
  --dataCount;
  if (dataCount >= m_viewItemCount) return FillAnew();
  RemoveChildByIndex(ChildCount() - 1);
  SetEnsureSizeLoop(dataCount);
}

void GameTileLoop::OnHide() {
  Events::Common::NextFrameExecute -= Bind<&GameTileLoop::NextFrameRun>(this);
  dataCount = 0;
  GameTile::OnHide();
}

void GameTileLoop::Clear() {
  GameTile::Clear();
  SetEnsureSizeLoop(0);
}

void GameTileLoop::NextFrameRun() {
  const Ref<host::Node> first = GetChildByIndex(0);
  if (!first) {
    m_startRowOrCol = showBottomStartRowOrCol = 0;  // there is nothing left to scroll through
    return ExpandPadding();
  }
  if (host::UIRect::Of(*first).Size() == Vec2()) return SetEnsureSizeLoop(dataCount);
  MeasureItem();
  isItemSure_ = false;
  FillAnew();
}

void GameTileLoop::OnMoved(Vec2) {
  if (!canScrowRectMove || dataCount <= 0) return;
  if (!std::exchange(isItemSure_, true)) MeasureItem();  // it may have been hidden before
  MeasureView() ? FillAnew() : ScorwRectMove();
}

void GameTileLoop::MeasureItem() {
  const Ref<host::Node> first = GetChildByIndex(0);
  if (first && first->ActiveInTree()) itemLength_ = host::UIRect::Of(*first).Size()[Along()];
}

bool GameTileLoop::MeasureView() {
  const auto before = std::tuple(ViewSpace, m_GridSizeOne, perLine_);
  ViewSpace = host::UIRect::Of(m_scrollRect->Self()).Size()[Along()];
  m_GridSizeOne = m_LayoutGroup ? m_LayoutGroup->Step(Along(), itemLength_) : itemLength_;
  perLine_ = m_LayoutGroup ? m_LayoutGroup->InLine(mostPerLine) : 1;
  const float lines = m_GridSizeOne > 0 ? std::min(ViewSpace / m_GridSizeOne, mostLines) : 1;
  canShowRowOrColWhole = static_cast<int>(RoundEven(lines));
  viewRowOrCol = static_cast<int>(std::ceil(lines)) + addRowOrCol;
  m_viewItemCount = viewRowOrCol * perLine_;
  return before != std::tuple(ViewSpace, m_GridSizeOne, perLine_);
}

void GameTileLoop::FillAnew() {
  if (!m_scrollRect) return;
  MeasureView();
  AddOrRemove(std::min(dataCount, m_viewItemCount), addItem_);
  if (m_LayoutGroup) m_LayoutGroup->Reversed(Along(), !IsUpToDownOrLeftToRight);
  totalRowOrCol = (dataCount + perLine_ - 1) / perLine_;
  showBottomStartRowOrCol = std::max(0, totalRowOrCol - viewRowOrCol);
  canScrowRectMove = true;
  last_startRowOrCol.reset();
  if (nextFrameIndex) ScrollTo(*nextFrameIndex);
  ScorwRectMove();
}

void GameTileLoop::ScrollTo(int index) {
  if (!canScrowRectMove) {
    nextFrameIndex = index;
    return;
  }
  nextFrameIndex.reset();
  if (!m_content) return;
  const int line = std::min(std::max(0, index) / perLine_ + 1, totalRowOrCol);
  if (line < canShowRowOrColWhole || totalRowOrCol < canShowRowOrColWhole) {
    m_content->At(panelPos);
  } else if (totalRowOrCol - canShowRowOrColWhole < line) {
    const int edges = Edge(m_oldPadding, true) + Edge(m_oldPadding, false);
    SetPos(static_cast<float>(totalRowOrCol) * m_GridSizeOne + static_cast<float>(edges) - ViewSpace);
  } else {
    SetPos(static_cast<float>(line - 1) * m_GridSizeOne);
  }
  ScorwRectMove();  // the view may say nothing: in the end it stands where it was
}

void GameTileLoop::SetPos(float distance) {
  if (!IsUpToDownOrLeftToRight) distance = -distance;
  m_content->At(panelPos + (m_isVertical ? Vec2(0, distance) : Vec2(-distance, 0)));
}

void GameTileLoop::ScorwRectMove() {
  if (isFilling_) {  // whoever fills an item has scrolled, or changed the number of entries
    Events::Common::NextFrameExecute += Bind<&GameTileLoop::ScorwRectMove>(this);
    return;
  }
  const int items = ChildCount();
  if (dataCount <= 0 || items == 0 || !canScrowRectMove || !m_content || m_GridSizeOne <= 0) return;
  const Vec2 moved = m_content->At() - panelPos;
  const float distance = (m_isVertical ? moved.y : -moved.x) * (IsUpToDownOrLeftToRight ? 1.f : -1.f);
  const float lines = std::max(0.f, distance - static_cast<float>(Edge(m_oldPadding, true))) / m_GridSizeOne;
  m_startRowOrCol = static_cast<int>(std::min(lines, static_cast<float>(showBottomStartRowOrCol)));
  if (m_startRowOrCol == last_startRowOrCol) return;

  const int first = m_startRowOrCol * perLine_;
  const int shift = last_startRowOrCol ? (m_startRowOrCol - *last_startRowOrCol) * perLine_ : items;
  const int kept = std::max(0, items - std::abs(shift));  // these show what they did, somewhere else
  last_startRowOrCol = m_startRowOrCol;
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
  if (index < dataCount) host::Safely(onUpdateItem, object, index);  // the others are filled all the same
  UIExtensions::SetActiveIf(object, index < dataCount);
}

void GameTileLoop::ExpandPadding() {
  if (!m_LayoutGroup) return;
  const int before = static_cast<int>(std::ceil(static_cast<float>(m_startRowOrCol) * m_GridSizeOne));
  const float hidden = static_cast<float>(showBottomStartRowOrCol) * m_GridSizeOne;
  host::Padding padding = m_oldPadding;
  Edge(padding, true) += before;
  Edge(padding, false) += static_cast<int>(std::ceil(std::max(0.f, hidden - static_cast<float>(before))));
  m_LayoutGroup->Padding(padding);
}

int& GameTileLoop::Edge(host::Padding& padding, bool front) const {
  const bool isUpperLeft = front == IsUpToDownOrLeftToRight;
  if (m_isVertical) return isUpperLeft ? padding.top : padding.bottom;
  return isUpperLeft ? padding.left : padding.right;
}

}  // namespace velmora::Game::UI
