#include "host/ui/graphic.h"
#include "host/app/log.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>

#include "base/describe.h"
#include "host/draw/camera.h"
#include "host/draw/material.h"
#include "host/draw/mesh.h"
#include "host/draw/pixels.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/mask.h"
#include "host/ui/stage.h"

namespace velmora::host {

namespace {

void FillRect(MeshBuilder& mesh, Rect area, Rgba colour, Vec2 uvLow, Vec2 uvHigh) {
  UIVertex corners[4];
  const Vec2 parts[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};  // from the top left on, as letters have them
  for (int i = 0; i < 4; ++i) {
    corners[i].position = Vec3(area.x + area.width * parts[i].x, area.y + area.height * parts[i].y, 0);
    corners[i].colour = ToRgba8(colour);
    corners[i].uv[0] = uvLow + (uvHigh - uvLow) * parts[i];
  }
  mesh.Quad(corners);
}

}  // namespace

MeshBuilder::MeshBuilder(const host::Mesh& mesh) : vertices_(mesh.vertices.size()), indices_(mesh.triangles) {
  for (size_t i = 0; i < vertices_.size(); ++i) {
    UIVertex& vertex = vertices_[i];
    vertex.position = mesh.vertices[i];
    if (i < mesh.normals.size()) vertex.normal = mesh.normals[i];
    if (i < mesh.colours.size()) vertex.colour = mesh.colours[i];
    if (i < mesh.uv.size()) vertex.uv[0] = mesh.uv[i];
    if (i < mesh.uv2.size()) vertex.uv[1] = mesh.uv2[i];
  }
}

void MeshBuilder::Fill(host::Mesh& mesh) const {
  const auto each = [this](auto& list, auto value) {
    list.clear();
    for (const UIVertex& vertex : vertices_) list.push_back(value(vertex));
  };
  each(mesh.vertices, [](const UIVertex& v) { return v.position; });
  each(mesh.normals, [](const UIVertex& v) { return v.normal; });
  each(mesh.colours, [](const UIVertex& v) { return v.colour; });
  each(mesh.uv, [](const UIVertex& v) { return v.uv[0]; });
  each(mesh.uv2, [](const UIVertex& v) { return v.uv[1]; });
  mesh.triangles = indices_;
}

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

UIRect& Graphic::Area() {
  return UIRect::Of(Self());
}

void Graphic::MarkVertices() {
  Wait();
  newVertices_ = true;
}

void Graphic::MarkLayout() {
  host::MarkLayout(Area());
}

void Graphic::MarkMaterial() {
  Wait();
  newMaterial_ = true;
}

void Graphic::MarkAll() {
  MarkLayout();
  MarkVertices();
  MarkMaterial();
}

void Graphic::Wait() {
  if (!newVertices_ && !newMaterial_) TheStage().graphics.push_back(this);
}

void Graphic::RectChanged() {
  MarkVertices();
  if (!TheStage().arranging) MarkLayout();
}

void Graphic::ParentChanged(bool before) {
  if (!before) MarkAll();
}

void Graphic::Rebuild() {
  // A mesh that cannot be built costs neither the material nor the next mesh.
  const bool vertices = std::exchange(newVertices_, false), material = std::exchange(newMaterial_, false);
  if (vertices && Running()) Safely([this] { UpdateGeometry(); });
  if (material && Running()) Safely([this] { UpdateMaterial(); });
}

void Graphic::UpdateMaterial() {
  CanvasElement& element = Element();
  element.after.clear();
  Ref<host::Material> drawn = Material();
  const Ref<Mask> mask = Self().Get<Mask>();
  const bool cuts = mask && mask->Cuts();
  if (cuts) drawn = mask->Modified(drawn, element.after);
  const int depth = cuts || !maskable_ ? 0 : MaskDepth(Self());
  insideMasks_ = depth > 0 ? WithStencil(*drawn, InsideMasks(depth)) : nullptr;
  element.materials = {insideMasks_ ? insideMasks_.get() : drawn};
}

void Graphic::FillMesh(MeshBuilder& mesh) {
  FillRect(mesh, Area().Area(), Colour(), {0, 0}, {1, 1});
}

void Graphic::UpdateGeometry() {
  CanvasElement& element = Element();
  MeshBuilder mesh = std::move(element.mesh);  // its memory serves again
  mesh.Clear();
  FillMesh(mesh);
  for (const Ref<MeshEffect>& effect : Self().GetAll<MeshEffect>()) {
    if (effect && effect->Running()) effect->ModifyMesh(mesh);
  }
  element.mesh = std::move(mesh);
}

void Image::Sprite(Ref<host::Sprite> s) {
  if (sprite_ == s) return;
  sprite_ = std::move(s);
  MarkAll();
}

void Image::Filled(float part) {
  part = std::clamp(part, 0.f, 1.f);
  if (filled_ == part) return;
  filled_ = part;
  MarkVertices();
}

Ref<Texture> Image::mainTexture() const {
  return sprite_ ? Ref<Texture>(sprite_->Image()) : nullptr;
}

bool Image::Hit(Vec2 pixel, Ref<Camera> camera) const {
  if (alphaHit <= 0 || !sprite_ || !sprite_->Image()) return true;
  const UIRect& rect = UIRect::Of(Self());
  const std::optional<Vec2> point = rect.ToLocal(pixel, std::move(camera));
  if (!point) return false;
  const Rect area = rect.Area();
  const std::array<Vec2, 4> uv = sprite_->Uv();
  const Vec2 part = (*point - Vec2(area.x, area.y)) / Vec2(area.width, area.height);
  const Vec2 texel = uv[0] + (uv[2] - uv[0]) * part;
  return sprite_->Image()->Sample(texel.x, texel.y).a >= alphaHit;
}

float Image::preferredWidth() const {
  return sprite_ ? sprite_->Area().width : -1;
}

float Image::preferredHeight() const {
  return sprite_ ? sprite_->Area().height : -1;
}

void Image::FillMesh(MeshBuilder& mesh) {
  const std::array<Vec2, 4> uv = sprite_ ? sprite_->Uv() : std::array<Vec2, 4>{{{0, 0}, {0, 1}, {1, 1}, {1, 0}}};
  const Rect area = Area().Area();
  if (filled_ >= 1) return FillRect(mesh, area, Colour(), uv[0], uv[2]);
  if (filled_ <= 0) return;

  // A fan round the centre: from the top to the end of the arc, over the corners between them.
  const auto add = [&](Vec2 part) {
    UIVertex vertex;
    vertex.position = Vec3(area.x + area.width * part.x, area.y + area.height * part.y, 0);
    vertex.colour = ToRgba8(Colour());
    vertex.uv[0] = uv[0] + (uv[2] - uv[0]) * part;
    mesh.Add(vertex);
  };
  const auto edgeAt = [&](float turn) {
    const float angle = turn * 2 * glm::pi<float>();
    const Vec2 out(clockwise ? std::sin(angle) : -std::sin(angle), std::cos(angle));
    return 0.5f + out * (0.5f / std::max(std::abs(out.x), std::abs(out.y)));
  };
  add(Vec2(0.5f));
  add(edgeAt(0));
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f}) {
    if (corner < filled_) add(edgeAt(corner));
  }
  add(edgeAt(filled_));
  for (int i = 2; i < mesh.Count(); ++i) mesh.Triangle(0, i - 1, i);
}

void MeshEffect::MarkGraphic() const {
  if (const Ref<Graphic> graphic = Self().Get<Graphic>()) graphic->MarkVertices();
}

void Shadow::Colour(Rgba c) {
  colour_ = c;
  MarkGraphic();
}

void Shadow::ModifyMesh(MeshBuilder& mesh) {
  std::vector<UIVertex> vertices = mesh.Triangles();
  Cast(vertices, ToRgba8(colour_), 0, vertices.size(), distance_);
  mesh.Triangles(vertices);
}

void Shadow::Cast(std::vector<UIVertex>& v, Rgba8 colour, size_t start, size_t end, Vec2 shift) const {
  const std::vector<UIVertex> front(v.begin() + static_cast<std::ptrdiff_t>(start),
                                    v.begin() + static_cast<std::ptrdiff_t>(end));
  v.insert(v.end(), front.begin(), front.end());
  for (size_t i = start; i < end; ++i) {
    const uint8_t alpha = v[i].colour.a;
    v[i].position += Vec3(shift, 0);
    v[i].colour = colour;
    if (useGraphicAlpha) v[i].colour.a = static_cast<uint8_t>(colour.a * alpha / 255);
  }
}

void Outline::ModifyMesh(MeshBuilder& mesh) {
  std::vector<UIVertex> vertices = mesh.Triangles();
  const size_t count = vertices.size();
  const Vec2 d = Distance();
  size_t start = 0;
  for (const Vec2& corner : {Vec2(d.x, d.y), Vec2(d.x, -d.y), Vec2(-d.x, d.y), Vec2(-d.x, -d.y)}) {
    Cast(vertices, ToRgba8(Colour()), start, start + count, corner);
    start += count;
  }
  mesh.Triangles(vertices);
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

void CanvasElement::Describe() {
  velmora::Describe<CanvasElement>("CanvasElement").Base<Component>();
}

void Graphic::Describe() {
  velmora::Describe<Graphic>("Graphic")
      .Base<Component>()
      .Field("Colour", &Graphic::colour_)
      .Field("Material", &Graphic::material_)
      .Field("Catches", &Graphic::catches_)
      .Field("Maskable", &Graphic::maskable_);
}

void Image::Describe() {
  velmora::Describe<Image>("Image")
      .Base<Graphic>()
      .Field("Sprite", &Image::sprite_)
      .Field("Filled", &Image::filled_)
      .Field("clockwise", &Image::clockwise)
      .Field("alphaHit", &Image::alphaHit);
}

void RawImage::Describe() {
  velmora::Describe<RawImage>("RawImage").Base<Graphic>().Field("Texture", &RawImage::texture_);
}

void Shadow::Describe() {
  velmora::Describe<Shadow>("Shadow")
      .Base<Component>()
      .Field("Colour", &Shadow::colour_)
      .Field("Distance", &Shadow::distance_)
      .Field("useGraphicAlpha", &Shadow::useGraphicAlpha);
}

void Outline::Describe() {
  velmora::Describe<Outline>("Outline").Base<Shadow>();
}

}  // namespace velmora::host
