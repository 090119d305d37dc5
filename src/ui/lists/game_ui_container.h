#pragma once

#include "ui/widgets/game_ui_component.h"

namespace velmora::Game::UI {

/// A widget whose children are copies of one template, its first child. Objects named "Template", or with "pool" or
/// "cache" in their name, are no children.
class GameUIContainer : public GameUIComponent {
 public:
  void OnInit() override;

  virtual int ChildCount() const;
  virtual Ref<host::Node> GetChildByIndex(int idx) const;
  Ref<host::Node> AddChild();
  /// Its widget; none when there is no such child.
  virtual std::shared_ptr<GameUIComponent> RemoveChildByIndex(int idx);

 private:
  std::vector<Ref<host::Node>> Items() const;

  Ref<host::Node> _template;
};

/// A container that arranges its children.
class GameTile : public GameUIContainer {};

/// A long list that keeps only as many children as its scroll view shows.
class GameTileLoop : public GameTile {
 public:
  /// Measures the scroll view: how many children it takes to fill it.
  virtual int InitM_ScrowRect() { return m_viewItemCount; }
  virtual void SetEnsureSizeLoop(int realDataCount) { dataCount = realDataCount; }

  int m_viewItemCount = 0;
  int dataCount = 0;
};

}  // namespace velmora::Game::UI
