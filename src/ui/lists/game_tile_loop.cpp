#include "ui/lists/game_tile_loop.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/hub.h"
#include "core/logger.h"
#include "host/ui/rect.h"

namespace velmora::Game::UI {

namespace {

int Lines(float space, float step) {
  return static_cast<int>(std::ceil(space / step));
}
int WholeLines(float space, float step) {
  return static_cast<int>(RoundEven(space / step));
}

/// What a template says about its size; its own rectangle where it says nothing. `along` is the axis of its line group:
/// there it may have to do with its smallest size.
Vec2 SizeOf(const Ref<host::Node>& item, int along) {
  if (!item) return {};
  Vec2 size = host::UIRect::Of(*item).Size();
  const Ref<host::LayoutElement> element = item->Get<host::LayoutElement>();
  for (const int axis : {0, 1}) {
    Vec2 asked = element ? Vec2(element->Min()[axis], element->Preferred()[axis]) : Vec2();
    if (axis != along) std::swap(asked.x, asked.y);
    if (const float wanted = asked.x > 0 ? asked.x : asked.y; wanted > 0) size[axis] = wanted;
  }
  return size;
}

}  // namespace

void GameTileLoop::OnInit() {
  GameTile::OnInit();
  m_LayoutGroup = gameObject->Get<host::LayoutGroup>();
  const int lineAxis = m_LayoutGroup.As<host::RowGroup>() ? 0 : 1;
  Vec2 size = SizeOf(Template(), lineAxis);
  if (const Ref<host::GridGroup> grid = m_LayoutGroup.As<host::GridGroup>()) {
    size = grid->cell;
    m_itemSpacing = grid->spacing;
  } else if (const Ref<host::LineGroup> line = m_LayoutGroup.As<host::LineGroup>()) {
    m_itemSpacing[lineAxis] = line->spacing;
  }
  m_GridSize = size + m_itemSpacing;
  if (m_LayoutGroup) m_oldPadding = m_LayoutGroup->Padding();
}

int GameTileLoop::InitM_ScrowRect() {
  nextFrameIndex.reset();
  canScrowRectMove = false;
  if (m_scrollRect) return m_viewItemCount;
  m_scrollRect = gameObject->GetAbove<host::ScrollView>();
  if (!m_scrollRect || !m_scrollRect->content) return m_viewItemCount;

  m_content = m_scrollRect->content;
  panelPos = m_content->At();
  m_isVertical = m_scrollRect->vertical;
  const int along = m_isVertical ? 1 : 0, across = 1 - along;
  const Vec2 view = host::UIRect::Of(m_scrollRect->Self()).Size();
  const auto step = [&](int axis) { return m_GridSize[axis] > 0 ? m_GridSize[axis] : view[axis]; };
  ViewSpace = view[along];
  canShowRowOrCol = Lines(ViewSpace, step(along));
  canShowRowOrColWhole = WholeLines(ViewSpace, step(along));
  viewRowOrCol = canShowRowOrCol + addRowOrCol;
  const int perLine = std::max(1, WholeLines(view[across], step(across)));
  m_viewItemRowCount = m_isVertical ? viewRowOrCol : perLine;
  m_viewItemColCount = m_isVertical ? perLine : viewRowOrCol;
  m_viewItemCount = viewRowOrCol * perLine;
  m_scrollRect->Changed += Delegate<void(Vec2)>::Bind<&GameTileLoop::ScorwRectMove>(this);
  return m_viewItemCount;
}

int GameTileLoop::ChildCount() {
  const bool isNew = childListDirty || (!childList.empty() && !childList.front());
  const int count = GameTile::ChildCount();
  if (isNew) {
    for (const Ref<host::Node>& item : childList) UIExtensions::SetActiveIf(item, true);
  }
  return count;
}

void GameTileLoop::Resize(int realDataCount, const Delegate<void()>& addOne) {
  AddOrRemove(std::min(realDataCount, InitM_ScrowRect()), addOne);
  SetEnsureSizeLoop(realDataCount);
}

void GameTileLoop::SetEnsureSizeLoop(int realDataCount) {
  dataCount = std::max(0, realDataCount);
  Events::Common::NextFrameExecute += Delegate<void()>::Bind<&GameTileLoop::NextFrameRun>(this);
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
  Events::Common::NextFrameExecute -= Delegate<void()>::Bind<&GameTileLoop::NextFrameRun>(this);
  dataCount = 0;
  GameTile::OnHide();
}

void GameTileLoop::Clear() {
  GameTile::Clear();
  SetEnsureSizeLoop(0);
}

void GameTileLoop::NextFrameRun() {
  if (ChildCount() == 0) {
    m_startRowOrCol = showBottomStartRowOrCol = 0;  // there is nothing left to scroll through
    return ExpandPadding();
  }
  if (!m_LayoutGroup.As<host::GridGroup>()) {  // the layout has given the items their true size, or will do so
    const Vec2 size = host::UIRect::Of(*GetChildByIndex(0)).Size();
    if (size == Vec2()) return SetEnsureSizeLoop(dataCount);
    m_GridSize = size + m_itemSpacing;
  }
  FillAnew();
}

void GameTileLoop::FillAnew() {
  m_GridSizeOne = m_isVertical ? m_GridSize.y : m_GridSize.x;
  totalRowOrCol = (dataCount + PerLine() - 1) / PerLine();
  showBottomStartRowOrCol = std::max(0, totalRowOrCol - viewRowOrCol);
  canScrowRectMove = true;
  last_startRowOrCol.reset();
  if (nextFrameIndex) ScrollTo(*nextFrameIndex);
  ScorwRectMove({});
}

void GameTileLoop::ScrollTo(int index) {
  if (!canScrowRectMove) {
    nextFrameIndex = index;
    return;
  }
  nextFrameIndex.reset();
  if (!m_content) return;
  const int line = std::min(std::max(0, index) / PerLine() + 1, totalRowOrCol);
  if (line < canShowRowOrColWhole || totalRowOrCol < canShowRowOrColWhole) {
    m_content->At(panelPos);
  } else if (totalRowOrCol - canShowRowOrColWhole < line) {
    SetPos(static_cast<float>(totalRowOrCol) * m_GridSizeOne - ViewSpace);
  } else {
    SetPos(static_cast<float>(line - 1) * m_GridSizeOne);
  }
  ScorwRectMove({});  // the view may say nothing: in the end it stands where it was
}

/// Scrolls so far from the start; the scroll view keeps it in range.
void GameTileLoop::SetPos(float distance) {
  if (!IsUpToDownOrLeftToRight) distance = -distance;
  m_content->At(panelPos + (m_isVertical ? Vec2(0, distance) : Vec2(-distance, 0)));
}

void GameTileLoop::ScorwRectMove(Vec2) {
  const int items = ChildCount();
  if (dataCount <= 0 || items == 0 || !canScrowRectMove || !m_content || m_GridSizeOne <= 0) return;
  const Vec2 moved = m_content->At() - panelPos;
  const float offset = (m_isVertical ? moved.y : -moved.x) * (IsUpToDownOrLeftToRight ? 1.f : -1.f);
  m_startRowOrCol = std::min(static_cast<int>(std::max(0.f, offset) / m_GridSizeOne), showBottomStartRowOrCol);
  if (m_startRowOrCol == last_startRowOrCol) return;

  const int perLine = PerLine(), first = m_startRowOrCol * perLine;
  const int shift = last_startRowOrCol ? (m_startRowOrCol - *last_startRowOrCol) * perLine : items;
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
  for (int i = from; i < to; ++i) Show(i, first + i);
  ExpandPadding();
}

void GameTileLoop::Show(int item, int index) {
  const Ref<host::Node> object =
      item < static_cast<int>(childList.size()) ? childList[static_cast<size_t>(item)] : nullptr;
  if (!object) return;
  if (index < dataCount) onUpdateItem(object, index);
  UIExtensions::SetActiveIf(object, index < dataCount);
}

void GameTileLoop::ExpandPadding() {
  if (!m_LayoutGroup) return;
  int before = static_cast<int>(std::ceil(static_cast<float>(m_startRowOrCol) * m_GridSizeOne));
  const float hidden = static_cast<float>(showBottomStartRowOrCol) * m_GridSizeOne;
  int behind = static_cast<int>(std::ceil(std::max(0.f, hidden - static_cast<float>(before))));
  if (!IsUpToDownOrLeftToRight) std::swap(before, behind);
  host::Padding padding = m_oldPadding;
  (m_isVertical ? padding.top : padding.left) += before;
  (m_isVertical ? padding.bottom : padding.right) += behind;
  m_LayoutGroup->Padding(padding);
}

}  // namespace velmora::Game::UI
