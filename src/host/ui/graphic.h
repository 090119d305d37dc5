#pragma once

#include <span>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

class Canvas;
class Material;
class Mesh;
class Texture;
class UIRect;

struct UIVertex {
  Vec3 position, normal{0, 0, -1};
  Rgba8 colour{255, 255, 255, 255};
  Vec2 uv[4];
  Vec4 tangent{1, 0, 0, -1};
};

/// Collects the triangles of one graphic.
class MeshBuilder {
 public:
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
  float alpha = 1;  // on top of the graphic's own
  bool culled = false;
  std::vector<Ref<Material>> materials;
  std::vector<Ref<Material>> after;  // drawn once more when the nodes below are done
  MeshBuilder mesh;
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
  virtual bool Hit(Vec2 pixel, Ref<Camera> camera) const;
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

  static void Describe();

 protected:
  /// Its rectangle in its colour.
  virtual void FillMesh(MeshBuilder& mesh);
  /// `FillMesh`, then the mesh effects of the node, then the element's mesh.
  virtual void UpdateGeometry();

 private:
  Rgba colour_{1, 1, 1, 1};
  Ref<host::Material> material_;
  bool catches_ = true, maskable_ = true;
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

}  // namespace velmora::host
