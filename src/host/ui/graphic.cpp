#include "host/ui/graphic.h"

#include "base/describe.h"
#include "host/draw/camera.h"
#include "host/draw/material.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"

namespace velmora::host {

void MeshBuilder::Clear() {
  vertices_.clear();
  indices_.clear();
}

void MeshBuilder::Quad(std::span<const UIVertex, 4> v) {
  const int first = Count();
  vertices_.insert(vertices_.end(), v.begin(), v.end());
  Triangle(first, first + 1, first + 2);
  Triangle(first + 2, first + 3, first);
}

std::vector<UIVertex> MeshBuilder::Triangles() const {
  std::vector<UIVertex> stream;
  stream.reserve(indices_.size());
  for (const int index : indices_) stream.push_back(vertices_[static_cast<size_t>(index)]);
  return stream;
}

void MeshBuilder::Triangles(std::span<const UIVertex> stream) {
  vertices_.assign(stream.begin(), stream.end());
  indices_.resize(stream.size() - stream.size() % 3);
  for (size_t i = 0; i < indices_.size(); ++i) indices_[i] = static_cast<int>(i);
}

CanvasElement& Graphic::Element() {
  const Ref<CanvasElement> present = Self().Get<CanvasElement>();
  return present ? *present : *Self().Add<CanvasElement>();
}

Ref<host::Canvas> Graphic::Canvas() const {
  return Self().GetAbove<host::Canvas>();
}

void Graphic::Colour(Rgba c) {
  if (colour_ == c) return;
  colour_ = c;
  MarkVertices();
}

Ref<host::Material> Graphic::Material() const {
  return material_ ? material_ : DefaultMaterial();
}

Ref<host::Material> Graphic::DefaultMaterial() {
  static Ref<host::Material> shared;
  if (!shared) shared = host::Material::Create(Shader::Find("UI/Default"));
  return shared;
}

void Graphic::Material(Ref<host::Material> m) {
  if (material_ == m) return;
  material_ = std::move(m);
  MarkMaterial();
}

void Graphic::Maskable(bool on) {
  if (maskable_ == on) return;
  maskable_ = on;
  MarkMaterial();
}

Ref<Texture> Graphic::mainTexture() const {
  return {};
}

bool Graphic::Hit(Vec2, Ref<Camera>) const {
  return true;
}

// Nothing is drawn yet, so nothing has to be built anew.
void Graphic::MarkVertices() {}
void Graphic::MarkLayout() {}
void Graphic::MarkMaterial() {}
void Graphic::FillMesh(MeshBuilder&) {}
void Graphic::UpdateGeometry() {}

void Graphic::MarkAll() {
  MarkLayout();
  MarkVertices();
  MarkMaterial();
}

void RawImage::Texture(Ref<host::Texture> t) {
  if (texture_ == t) return;
  texture_ = std::move(t);
  MarkVertices();
  MarkMaterial();
}

Ref<host::Texture> RawImage::mainTexture() const {
  return texture_;
}

void Graphic::Describe() {
  velmora::Describe<Graphic>("Graphic")
      .Base<Component>()
      .Field("Colour", &Graphic::colour_)
      .Field("Material", &Graphic::material_)
      .Field("Catches", &Graphic::catches_)
      .Field("Maskable", &Graphic::maskable_);
}

void RawImage::Describe() {
  velmora::Describe<RawImage>("RawImage").Base<Graphic>().Field("Texture", &RawImage::texture_);
}

}  // namespace velmora::host
