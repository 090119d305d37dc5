/*
 * Gives rendering tests a fixture that extends HostTest with two builders, one for a renderer with
 * a single shared material and one for a tagged main camera.
 */
#pragma once

#include <gmock/gmock.h>

#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {

class RenderTest : public HostTest {
 protected:
  /// With one material of that shader.
  static Ref<host::MeshRenderer> AddRenderer(const Ref<host::Node>& node, const char* shader = "Unlit/Color") {
    const Ref<host::MeshRenderer> renderer = node->Add<host::MeshRenderer>();
    renderer->Shared({host::Material::Create(host::Shader::Find(shader))});
    return renderer;
  }
  /// Where levels have it: "terrain/Main Camera".
  static Ref<host::Camera> AddMainCamera(Vec3 place = {}) {
    // The inner call makes the parent, so each use creates another "terrain" node.
    const Ref<host::Node> node = host::Node::Create("Main Camera", host::Node::Create("terrain"));
    node->Tag("MainCamera");
    node->Position(place);
    return node->Add<host::Camera>();
  }
};

}  // namespace velmora
