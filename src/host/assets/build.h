#pragma once

#include <string_view>

#include "base/type.h"
#include "host/tree/node.h"

// Node trees as texts:
//
//   {"name": "UI-Bag", "active": true, "layer": 15, "tag": "", "static": false,
//    "position": [0, 0, 0], "rotation": [0, 0, 0], "scale": [1, 1, 1],
//    "components": [{"$type": "UIRect", "SizeDelta": [400, 300]},
//                   {"$type": "Game.UI.LazyLoadReference", "enabled": true, "Refs": [{"$node": "Top/Icon"}]}],
//    "children": [{"name": "Top", "components": [{"$type": "Image", "Sprite": {"$asset": "bag_icon"}}]}]}
//
// Everything but the name may be missing. "$node" is a path from the topmost node of the text, "" that node itself; the
// member's type picks the component there. "$asset" names an asset of the same bundle, else of any open one.
namespace velmora::host {

/// Makes a live tree: its hooks run when it is complete. Throws BadValue when the text is damaged; then nothing is left
/// of it. Unknown components, missing references and values that don't fit are logged and left out.
Ref<Node> Build(std::string_view json, Ref<Node> parent = {});

}  // namespace velmora::host
