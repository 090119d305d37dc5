#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "base/json.h"
#include "host/assets/bundle.h"
#include "host/assets/stored.h"
#include "host/draw/sprite.h"

// What ships with the program. Pictures are computed: white, with the alpha that a formula gives.
namespace velmora::host {

namespace {

using Alpha = float (*)(float u, float v);

// A hole for the guide: what the mask shows outside of it is the colour near the lower left corner.
float RoundHole(float u, float v) {
  return 20 * (glm::distance(Vec2(u, v), Vec2(0.5f)) - 0.45f);
}
float SquareHole(float u, float v) {
  return std::min({u, v, 1 - u, 1 - v}) < 1 / 16.f ? 1.f : 0.f;
}
float SoftDisc(float u, float v) {
  return 1 - 2 * glm::distance(Vec2(u, v), Vec2(0.5f));
}
float Edge(float u, float v) {
  return 2 * glm::distance(Vec2(u, v), Vec2(0.5f)) - 0.4f;
}
float Clouds(float u, float v) {
  return Noise(u * 8, v * 8);
}

struct PictureRow {
  std::string_view path;
  int size;
  Alpha alpha;
};
constexpr PictureRow pictures[] = {
    {"Guide-Mask-Circle", 64, RoundHole},
    {"Guide-Mask-Rectangle", 64, SquareHole},
    {"LightFaceHelp/Probe", 64, SoftDisc},
    {"LightFaceHelp/LightFaceMask", 64, SoftDisc},
    {"bp_jq01", 64, Edge},
    {"bp_jq02", 64, Edge},
    {"tex/dissolve", 64, Clouds},
    {"EmptySprite", 4, [](float, float) { return 0.f; }},
};

struct TemplateRow {
  std::string_view path, tree;
};
constexpr TemplateRow templates[] = {
    {"FakeShadow/FakeShadow", R"({"name": "FakeShadow", "layer": 27, "components": [
      {"$type": "SpriteRenderer", "CastsShadows": false}]})"},
    // Under all screens. "Screen" covers the canvas and counts places from its lower left corner.
    {"VirtualJoystick", R"({"name": "VirtualJoystick",
      "components": [{"$type": "Canvas", "Order": -1}, {"$type": "Raycaster"}],
      "children": [{"name": "Screen",
        "components": [{"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0], "Pivot": [0, 0]}],
        "children": [
          {"name": "Area", "components": [{"$type": "UIRect"}, {"$type": "EmptyGraphic"},
            {"$type": "VirtualJoystickDriver", "JoyStick": {"$node": "Screen/Joystick"}}]},
          {"name": "Joystick",
            "components": [{"$type": "UIRect", "SizeDelta": [200, 200]}, {"$type": "Image"},
              {"$type": "VirtualJoystick", "TouchArea": {"$node": "Screen/Area"},
                "Thumb": {"$node": "Screen/Joystick/Thumb"}, "ThumbImg": {"$node": "Screen/Joystick/Thumb"}}],
            "children": [
              {"name": "Circle", "components": [{"$type": "UIRect", "SizeDelta": [240, 240]}, {"$type": "Image"}]},
              {"name": "Thumb", "components": [{"$type": "UIRect", "SizeDelta": [80, 80]}, {"$type": "Image"}]}]}]}]})"},
};

Ref<Picture> Painted(const PictureRow& row) {
  const Ref<Picture> picture = Picture::Create(row.size, row.size);
  for (int y = 0; y < row.size; ++y) {
    for (int x = 0; x < row.size; ++x) {
      const float alpha = row.alpha((x + 0.5f) / row.size, (y + 0.5f) / row.size);
      picture->Set(x, y, {1, 1, 1, std::clamp(alpha, 0.f, 1.f)});
    }
  }
  return picture;
}

Ref<Object> Make(std::string_view path) {
  for (const PictureRow& row : pictures) {
    if (row.path != path) continue;
    const Ref<Picture> picture = Painted(row);
    if (path == "EmptySprite") return Sprite::Create(picture);
    return picture;
  }
  for (const TemplateRow& row : templates) {
    if (row.path != path) continue;
    const Ref<Node> root = Node::Template("");
    StoredReader(std::string(path), nullptr).ReadTree(*root, json::Parse(row.tree));
    return root;
  }
  return {};
}

}  // namespace

Ref<Object> BuiltIn(std::string_view path) {
  static std::map<std::string, Ref<Object>, std::less<>> made;
  const auto known = made.find(path);
  if (known != made.end() && known->second) return known->second;
  Ref<Object> fresh = Make(path);
  if (fresh) {
    if (fresh->Name().empty()) fresh->Name(std::string(path.substr(path.rfind('/') + 1)));
    made.insert_or_assign(std::string(path), fresh);
  }
  return fresh;
}

}  // namespace velmora::host
