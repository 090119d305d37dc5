#pragma once

namespace velmora {

/// The layers that scene objects stand on: what cameras see and rays hit. Scripts may move them.
struct LayerDef {
  static inline int Water = 4;
  static inline int SceneObj = 11;
  static inline int SceneEffect = 12;
  static inline int FakeArenaWorld = 13;
  static inline int FakeArenaUI = 14;
  static inline int UI = 15;
  static inline int _3DUI = 16;
  static inline int UIMODEL = 17;
  static inline int LoginSceneObj = 18;
  static inline int COLLIDER = 22;
  static inline int LIGHT_FACE = 23;
  static inline int Walk_Surface = 24;
  static inline int Shadow_Light_Face = 25;
  static inline int FakeShadow = 27;
  static inline int Player = 28;
  static inline int Effect = 29;
  static inline int Only_Depth = 30;
  static inline int Blade_Light = 31;
};

}  // namespace velmora
