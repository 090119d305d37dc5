/*
 * Rewrites the triangles of a mesh so that letters get edges, a shadow or more weight. The effects
 * work on a flat list of vertices in which later ones are drawn over earlier ones, so the order of
 * the copies decides what covers what.
 */
#include "ui_content/graphics/text_effects.h"

#include <algorithm>

#include "base/describe.h"
#include "host/draw/mesh.h"
#include "host/draw/pixels.h"
#include "host/tree/node.h"
#include "host/ui/text.h"

namespace velmora {

void OutlineBold::ModifyMesh(host::MeshBuilder& mesh) {
  std::vector<host::UIVertex> vertices = mesh.Triangles();
  const size_t count = vertices.size();
  vertices.reserve(4 * count);
  // Only the vertical distance counts; the edges are not shifted sideways.
  const Vec2 away(0, Distance().y);
  const Rgba8 edge = host::ToRgba8(Colour());
  Cast(vertices, edge, 0, count, -away);
  Cast(vertices, edge, count, 2 * count, away);
  Cast(vertices, host::ToRgba8(shadowColor), count, 2 * count, away);  // the edge before it now lies on top
  mesh.Triangles(vertices);
}

void FastOutline::ModifyMesh(host::Mesh& mesh) {
  if (!Running()) return;
  host::MeshBuilder builder(mesh);
  // The qualified call goes round this class's own override, which would cast just the one shadow.
  Outline::ModifyMesh(builder);
  builder.Fill(mesh);
}

void BoldTextEffect::ModifyMesh(host::MeshBuilder& mesh) {
  constexpr size_t mostVertices = 65'000;  // of one mesh
  std::vector<host::UIVertex> vertices = mesh.Triangles();
  if (vertices.empty()) return;
  const Ref<host::Text> text = Self().Get<host::Text>();
  const Rgba8 colour = host::ToRgba8(text ? text->Colour() : Rgba{0, 0, 0, 1});
  // The size is tested before it doubles: 6000 vertices grow to 12000, 24000 and 48000, then it
  // stops whatever `Strength` says.
  for (int step = 0; step < Strength && 2 * vertices.size() <= mostVertices; ++step) {
    // Taken before the tinting and appended after it, so the untinted letters end up on top.
    const std::vector<host::UIVertex> front = vertices;
    for (host::UIVertex& vertex : vertices) {
      // The vertex's own alpha is kept as a factor: 128 under an opaque text and an `Alpha` of 0.5
      // gives 64. The next step tints that copy again, to 32.
      const int before = colour.a * vertex.colour.a / 255;
      const int alpha = static_cast<int>(Alpha * static_cast<float>(before));
      vertex.colour = colour;
      vertex.colour.a = static_cast<uint8_t>(std::clamp(alpha, 0, 255));
    }
    vertices.insert(vertices.end(), front.begin(), front.end());
  }
  mesh.Triangles(vertices);
}

void OutlineBold::Describe() {
  velmora::Describe<OutlineBold>("OutlineBold").Base<host::Shadow>().Field("shadowColor", &OutlineBold::shadowColor);
}

void FastOutline::Describe() {
  velmora::Describe<FastOutline>("FastOutline").Base<host::Outline>();
}

void BoldTextEffect::Describe() {
  velmora::Describe<BoldTextEffect>("BoldTextEffect")
      .Base<host::Component>()
      .Field("Alpha", &BoldTextEffect::Alpha)
      .Field("Strength", &BoldTextEffect::Strength);
}

}  // namespace velmora
