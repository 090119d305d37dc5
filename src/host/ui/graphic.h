#pragma once

#include <algorithm>
#include <memory>
#include <span>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"
#include "host/ui/layout.h"

namespace velmora::host {

class Canvas;
class Material;
class Mesh;
class Sprite;
class Texture;

struct UIVertex {
  Vec3 position, normal{0, 0, -1};
  Rgba8 colour{255, 255, 255, 255};
  Vec2 uv[4];
  Vec4 tangent{1, 0, 0, -1};
};

/// Collects the triangles of one graphic.
class MeshBuilder {
 public:
  MeshBuilder() = default;
  explicit MeshBuilder(const host::Mesh& mesh);

  void Clear();
  int Count() const { return static_cast<int>(vertices_.size()); }
  void Add(const UIVertex& v) { vertices_.push_back(v); }
  void Triangle(int a, int b, int c) { indices_.insert(indices_.end(), {a, b, c}); }
  void Quad(std::span<const UIVertex, 4> v);

  /// Three vertices for each triangle, none shared.
  std::vector<UIVertex> Triangles() const;
  /// Replaces everything.
  void Triangles(std::span<const UIVertex> stream);
  void Fill(host::Mesh& mesh) const;

 private:
  std::vector<UIVertex> vertices_;
  std::vector<int> indices_;
};

/// What a graphic draws with; there is one beside every graphic.
class CanvasElement : public Component {
 public:
  float alpha = 1;       // on top of the graphic's own
  float appearance = 1;  // how far it has faded in: it shows with no more than this
  float Shown() const { return std::min(alpha, appearance); }
  bool culled = false;  // neither drawn nor touched
  std::vector<Ref<Material>> materials;
  std::vector<Ref<Material>> after;  // drawn once more when the nodes below are done
  MeshBuilder mesh;

  static void Describe();
};

/// Something that shows on a canvas, inside its node's rectangle.
class Graphic : public Component {
 public:
  Rgba Colour() const { return colour_; }
  virtual void Colour(Rgba c);
  /// The default one when none is given.
  virtual Ref<host::Material> Material() const;
  virtual void Material(Ref<host::Material> m);
  static Ref<host::Material> DefaultMaterial();
  virtual Ref<Texture> mainTexture() const;

  /// Takes the pointers that hit it.
  bool Catches() const { return catches_; }
  void Catches(bool pointers) { catches_ = pointers; }
  /// Whether a pointer inside its rectangle hits it.
  virtual bool Hit(Vec2, Ref<Camera>) const { return true; }
  /// Masks above it cut it.
  bool Maskable() const { return maskable_; }
  void Maskable(bool on);

  CanvasElement& Element();
  UIRect& Area();
  /// The nearest one above; none when it hangs under no canvas.
  Ref<host::Canvas> Canvas() const;

  // Each only notes what has changed: the canvas phase of the frame builds it anew, once.
  virtual void MarkVertices();
  virtual void MarkLayout();
  virtual void MarkMaterial();
  virtual void MarkAll();
  /// Its share of the canvas phase.
  void Rebuild();

  void SwitchedOn() override { MarkAll(); }
  void SwitchedOff() override { insideMasks_.reset(); }
  void RectChanged() override;
  void ParentChanged(bool before) override;
  static void Describe();

 protected:
  /// Its rectangle in its colour.
  virtual void FillMesh(MeshBuilder& mesh);
  /// `FillMesh`, then the mesh effects of the node, then the element's mesh.
  virtual void UpdateGeometry();

 private:
  void Wait();
  /// Its material, as the masks on its node or above it want it.
  void UpdateMaterial();

  Rgba colour_{1, 1, 1, 1};
  Ref<host::Material> material_;
  std::shared_ptr<host::Material> insideMasks_;
  bool catches_ = true, maskable_ = true;
  bool newVertices_ = false, newMaterial_ = false;  // it waits for the canvas phase while one of them is set
};

/// Shows a sprite over its whole rectangle, or the part of it that is filled.
class Image : public Graphic, public LayoutSource {
 public:
  Ref<host::Sprite> Sprite() const { return sprite_; }
  void Sprite(Ref<host::Sprite> s);
  /// From 0 to 1, round the centre, from the top on.
  float Filled() const { return filled_; }
  void Filled(float part);
  bool clockwise = true;
  float alphaHit = 0;  // pointers pass through where the sprite's alpha is lower

  Ref<Texture> mainTexture() const override;
  bool Hit(Vec2 pixel, Ref<Camera> camera) const override;
  // Those of the sprite.
  float preferredWidth() const override;
  float preferredHeight() const override;
  static void Describe();

 protected:
  void FillMesh(MeshBuilder& mesh) override;

 private:
  Ref<host::Sprite> sprite_;
  float filled_ = 1;
};

/// Shows a whole texture.
class RawImage : public Graphic {
 public:
  Ref<host::Texture> Texture() const { return texture_; }
  void Texture(Ref<host::Texture> t);
  Ref<host::Texture> mainTexture() const override;

  static void Describe();

 private:
  Ref<host::Texture> texture_;
};

/// Changes the mesh of the graphic on its node, after those before it.
class MeshEffect : public Component {
 public:
  virtual void ModifyMesh(MeshBuilder& mesh) = 0;

  void SwitchedOn() override { MarkGraphic(); }
  void SwitchedOff() override { MarkGraphic(); }

 protected:
  void MarkGraphic() const;
};

/// Draws the graphic once more behind itself.
class Shadow : public MeshEffect {
 public:
  Rgba Colour() const { return colour_; }
  void Colour(Rgba c);
  Vec2 Distance() const { return distance_; }
  bool useGraphicAlpha = true;

  void ModifyMesh(MeshBuilder& mesh) override;
  static void Describe();

 protected:
  /// Appends a copy of the vertices from `start` to `end`, then shifts and colours those.
  void Cast(std::vector<UIVertex>& v, Rgba8 colour, size_t start, size_t end, Vec2 shift) const;

 private:
  Rgba colour_{0, 0, 0, 0.5f};
  Vec2 distance_{1, -1};
};
/// Four shadows, one for each corner.
class Outline : public Shadow {
 public:
  void ModifyMesh(MeshBuilder& mesh) override;
  static void Describe();
};

}  // namespace velmora::host
