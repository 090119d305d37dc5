/*
 * A table, fixed at compile time, of the shaders that are there without being loaded from a
 * bundle. Each entry joins a name and a queue number with a JSON object of properties, kept as raw
 * text. The compiler doesn't look into that text, so a slip in the JSON still builds and shows
 * only when it is parsed. Being inline, the table is one object for all sources that include it.
 */
#pragma once

#include <string_view>

namespace velmora::host {

// The views point into string literals, which live as long as the program, so entries can be
// copied freely.
struct BuiltInShader {
  // Differs in every entry; the slashes are part of the name.
  std::string_view name;
  // Either 2000 or 3000 in this table.
  int queue;
  // An object whose values are null, a number or a list of four numbers; {} when there are no
  // properties. Keys are case-sensitive, as in "_dark" beside "_Light". Line breaks between
  // members are plain JSON space, but the text must not contain a closing parenthesis followed by
  // a quote, which would end the raw literal.
  std::string_view properties;  // with their first values, as stored shaders have them
};

/// The shaders that ship with the program.
inline constexpr BuiltInShader builtInShaders[] = {
    {"Standard", 2000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1]})"},
    {"Unlit/Color", 2000, R"({"_Color": [1, 1, 1, 1]})"},
    {"Unlit/TextureOnly", 2000, R"({"_MainTex": null, "_Stencil": 0})"},
    {"Unlit/Gray", 2000, R"({"_MainTex": null})"},
    {"Unlit/Transparent", 3000, R"({"_MainTex": null})"},
    {"Particles/Additive", 3000, R"({"_MainTex": null, "_TintColor": [0.5, 0.5, 0.5, 0.5]})"},

    {"UI/Default", 3000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1]})"},
    {"UI/Gray", 3000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1]})"},
    {"UI/FadeOutLine", 3000, R"({"_MainTex": null, "_EdgeColor": [1, 1, 1, 1], "_ToggleSpeed": 1})"},

    {"Base/Rim", 2000, R"({"_MainTex": null, "_MainColor": [1, 1, 1, 1], "_EdgeColor": [1, 1, 1, 1],
      "_Specuar": 0, "_Rim": 0})"},
    {"Engine/Ice", 2000, R"({"_MainTex": null})"},
    {"Engine/RoleTransparent", 3000, R"({"_MainTex": null, "_TransparentFactor": 1})"},
    {"Engine/Role/RoleGrey", 2000, R"({"_MainTex": null, "_CapIntensity": 1, "_RefIntensity": 1,
      "_EmissionIntensity": 1, "_LFFactor": 1})"},
    {"Engine/Role/UIRole", 2000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1], "_FashionColor": [1, 1, 1, 1],
      "_FashionColor2": [1, 1, 1, 1], "_FashionColor3": [1, 1, 1, 1], "_CapColor": [1, 1, 1, 1],
      "_EdgeColor": [0, 0, 0, 1], "_MaskTex": null, "_AlphaTex": null, "_CapTex": null, "_FlowMask": null,
      "_FlowTex": null, "_EmissionIntensity": 1, "_CapIntensity": 1, "_RefIntensity": 1, "_Specuar": 0, "_Rim": 0,
      "_FlowSpeedX": 0, "_FlowSpeedY": 0, "_MinHeight": 0})"},
    {"Engine/Role2/UIRoleTransparent", 3000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1],
      "_FashionColor": [1, 1, 1, 1], "_FashionColor2": [1, 1, 1, 1], "_FashionColor3": [1, 1, 1, 1],
      "_CapColor": [1, 1, 1, 1], "_MaskTex": null, "_CapTex": null, "_CapIntensity": 1, "_RefIntensity": 1,
      "_MinHeight": 0, "_Alpha": 1})"},
    {"Engine/Role2/UIRoleTransparentGradient", 3000, R"({"_MainTex": null, "_Color": [1, 1, 1, 1],
      "_FashionColor": [1, 1, 1, 1], "_FashionColor2": [1, 1, 1, 1], "_FashionColor3": [1, 1, 1, 1],
      "_CapColor": [1, 1, 1, 1], "_MaskTex": null, "_CapTex": null, "_CapIntensity": 1, "_RefIntensity": 1,
      "_MinHeight": 0, "_Alpha": 1})"},

    {"Engine/Lightmap Transparent", 3000, R"({"_MainTex": null, "_Alpha": 1})"},
    {"Engine/Other/FakeShadow", 2000, R"({})"},
    {"Engine/Other/FakeShadowAlpha", 3000, R"({"_MainTex": null})"},
    {"Engine/Effect/Probe", 3000, R"({"_MainTex": null, "_dark": 0, "_Light": 1})"},
    {"Engine/Main LightFace Mask", 3000, R"({"_MainTex": null})"},

    {"Hidden/MobileBloom", 2000, R"({"_MainTex": null, "_Bloom": null, "_Parameter": [0, 0, 0, 0]})"},
    {"Hidden/Dissolve", 2000, R"({"_MainTex": null, "_DissolveNoise": null, "_DissolveAmount": 0})"},
    {"Shader Forge/ScreenGlow", 2000, R"({"_MainTex": null, "_MaskTex": null, "_Threshold": 0})"},
    {"Engine/ImageEffect/LowHP", 2000, R"({"_MainTex": null})"},
    {"Engine/ImageEffect/Soul", 2000, R"({"_MainTex": null})"},
};

}  // namespace velmora::host
