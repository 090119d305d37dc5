#pragma once

namespace velmora {

/// The layers that scene objects stand on: what cameras see and rays hit.
struct LayerDef {
  static constexpr int Water = 4;
  static constexpr int SceneObj = 11;
  static constexpr int SceneEffect = 12;
  static constexpr int FakeArenaWorld = 13;
  static constexpr int FakeArenaUI = 14;
  static constexpr int UI = 15;
  static constexpr int _3DUI = 16;
  static constexpr int UIMODEL = 17;
  static constexpr int LoginSceneObj = 18;
  static constexpr int COLLIDER = 22;
  static constexpr int LIGHT_FACE = 23;
  static constexpr int Walk_Surface = 24;
  static constexpr int Shadow_Light_Face = 25;
  static constexpr int FakeShadow = 27;
  static constexpr int Player = 28;
  static constexpr int Effect = 29;
  static constexpr int Only_Depth = 30;
  static constexpr int Blade_Light = 31;
};

}  // namespace velmora
