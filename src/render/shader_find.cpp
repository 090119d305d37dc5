/*
 * Finds a shader by name through the engine, or else in a map that `assets` fills from bundles.
 */
#include "render/shader_find.h"

#include "host/app/log.h"

namespace velmora {

Ref<host::Shader> ShaderFind::Find(const std::string& name) {
  if (Ref<host::Shader> own = host::Shader::Find(name)) return own;
  const auto found = shaders.find(name);
  return found == shaders.end() ? nullptr : found->second;
}

void ShaderFind::assets(Ref<host::Bundle> bundle) {
  if (!bundle) return;
  assets_ = bundle;
  for (const Ref<host::Object>& shader : bundle->All(host::AssetKind::Shader)) {
    // A new name gets an empty entry here, so it is stored below just like one whose shader is
    // gone.
    Ref<host::Shader>& known = shaders[shader->Name()];  // it may have gone with its bundle
    if (known) {
      host::LogError(shader->Name());
    } else {
      known = shader.As<host::Shader>();
    }
  }
}

}  // namespace velmora
