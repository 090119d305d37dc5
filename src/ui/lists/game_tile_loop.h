#pragma once

#include <optional>

#include "host/ui/controls.h"
#include "host/ui/layout.h"
#include "ui/lists/game_ui_container.h"

namespace velmora::Game::UI {

/// A list or grid in a scroll view, as long as it may be: there are only as many items as the view shows, and a line to
/// spare. Those that leave it at one end come in at the other, filled anew; the padding of the layout group stands for
/// all others. A line is a row of a list that scrolls up and down, and a column of one that scrolls sideways: how many
/// items it holds and how long it is, the layout group says.
class GameTileLoop : public GameTile {
 public:
  using OnupdateItem = GameTilePerUpdate::OnupdateItem;

  OnupdateItem onUpdateItem;            // fills an item for a data index; set it first
  bool IsUpToDownOrLeftToRight = true;  // false: it starts at the bottom, or on the right
  int addRowOrCol = 1;                  // lines to spare
  int m_viewItemCount = 0;              // items that are kept

  // `EnsureSize<T>(count)` makes it a list of so many data entries.

  /// Measures the scroll view around it; answers how many items are kept for it.
  int InitM_ScrowRect();
  /// The number of data entries, for callers that have made the items. They are filled in the next frame.
  void SetEnsureSizeLoop(int realDataCount);
  template <class T>
  std::shared_ptr<T> AddChild_T() {
    return AddChild<T>();
  }
  template <class T>
  void AddOneData() {
    AddOneData(Adding<T>());
  }
  void RemoveOneData();
  /// So that the entry's line comes first, or as near as the end of the list allows.
  void ScrollTo(int index);

  void OnInit() override;
  void OnHide() override;
  void Clear() override;
  int ChildCount() override;
  void Resize(int realDataCount, const Delegate<void()>& addOne) override;

 private:
  void AddOneData(const Delegate<void()>& addOne);
  void FindView();
  void NextFrameRun();
  /// The layout has run, and the content has moved or the view has another size.
  void OnMoved(Vec2 place);
  /// What the layout has made of an item; it leaves alone those that nobody sees.
  void MeasureItem();
  /// Whether the view has room for other items than before.
  bool MeasureView();
  void FillAnew();
  /// Scrolls so far from the start; the scroll view keeps it in range.
  void SetPos(float distance);
  /// Lets the items stand for the lines that the view shows now.
  void ScorwRectMove();
  /// Fills the item with the data entry, or hides it when there is none.
  void Show(int item, int index);
  /// Lets the padding stand for the lines that have no items now.
  void ExpandPadding();
  /// The axis along which it scrolls.
  int Along() const { return isVertical_ ? 1 : 0; }
  /// The padding at the side where the list starts, or at the other one.
  int& Edge(host::Padding& padding, bool front) const;

  Ref<host::ScrollView> scrollView_;
  Ref<host::UIRect> content_;
  Ref<host::LayoutGroup> layoutGroup_;
  host::Padding originalPadding_;
  Vec2 startPos_;  // of the content, when it is scrolled to the start
  bool isVertical_ = false;
  Delegate<void()> addItem_;

  float itemLength_ = 0;     // along the scroll direction, as all that follow
  bool isItemSure_ = false;  // it was measured on an item that is seen
  float lineStep_ = 0;       // from line to line
  float viewLength_ = 0;
  int perLine_ = 1;
  int keptLines_ = 0;
  int visibleLines_ = 0;  // lines that fit in
  int totalLines_ = 0;
  int lastStartLine_ = 0;               // the first line of the items when it is scrolled to its end
  int startLine_ = 0;                   // the first line that has items now
  std::optional<int> filledStartLine_;  // the same when they were filled last; none: all are to be filled anew
  int dataCount_ = 0;
  bool arePlaced_ = false;  // the items have their places
  bool isFilling_ = false;
  std::optional<int> wantedIndex_;  // the entry to scroll to as soon as they have
};

}  // namespace velmora::Game::UI
