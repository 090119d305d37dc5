#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <variant>

#include "base/type.h"
#include "host/draw/texture.h"

namespace velmora::host {

/// The name of a shader property, looked up once: `static const Prop alpha("_Alpha");`
class Prop {
 public:
  Prop(const char* name) : Prop(std::string_view(name)) {}
  Prop(std::string_view name);
  const std::string& Name() const;
  auto operator<=>(const Prop&) const = default;

  int id;
};

struct ShaderProperties {
  using Value = std::variant<float, Vec4, Mat4, Ref<Texture>>;
  std::map<Prop, Value> all;
};
/// {"_Alpha": 0.5, "_Color": [1, 1, 1, 1], "_MainTex": {"$asset": "ground.png"}, "_MaskTex": null}
void ReadJson(const Json& text, Reader& reader, ShaderProperties& properties);

/// The values that shaders read: those of one material, or the global ones. A value that nobody has set reads as the
/// shader has it, else as 0 or none. Colours and vectors are the same thing.
class ShaderValues {
 public:
  void Set(Prop p, float v) { own_.all[p] = v; }
  void Set(Prop p, Vec4 v) { own_.all[p] = v; }
  void Set(Prop p, Rgba v) { own_.all[p] = Vec4(v.r, v.g, v.b, v.a); }
  void Set(Prop p, const Mat4& v) { own_.all[p] = v; }
  void Set(Prop p, Ref<Texture> v) { own_.all[p] = std::move(v); }

  float Float(Prop p) const;
  Vec4 Vector(Prop p) const;
  Rgba Colour(Prop p) const;
  Mat4 Matrix(Prop p) const;
  Ref<Texture> Image(Prop p) const;

  void Keyword(std::string_view word, bool on);
  bool Keyword(std::string_view word) const { return keywords_.contains(word); }

 protected:
  ShaderProperties own_;
  ShaderProperties first_;  // what the shader starts with
  std::set<std::string, std::less<>> keywords_;

 private:
  template <class V>
  V Get(Prop p) const;
};
/// What every shader can read.
ShaderValues& ShaderGlobals();

/// A way to draw surfaces: its name, and the properties that materials may set.
class Shader final : public Object {
 public:
  /// Among those that ship with the program.
  static Ref<Shader> Find(std::string_view name);
  static bool Exists(std::string_view name);

  bool Supported() const { return true; }
  bool Has(Prop property) const { return properties_.all.contains(property); }
  const ShaderProperties& Properties() const { return properties_; }
  /// What is drawn later covers what was drawn before.
  int Queue() const { return queue_; }

  static void Describe();

 private:
  ShaderProperties properties_;
  int queue_ = 2000;
};

}  // namespace velmora::host
