#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/draw/picture.h"
#include "host/math.h"

namespace velmora {

/// Another look for an entity: a shader with what it needs. The keys of all maps are shader properties.
struct MaterialEffectInfo {
  std::string name;  // the entity knows it by this
  std::string shaderName;
  std::string behaviourName;  // kept
  std::map<std::string, Rgba> materialColorParamDic;
  std::map<std::string, Vec4> materialVectorParamDic;
  std::map<std::string, Ref<host::Picture>> materialTextureParamDic;  // none: what all effects have for that property
  std::map<std::string, float> materialFloatParamDic;
  std::map<std::string, Ref<host::CubeMap>> materialCubeMapParamDic;
  // Taken over from the material that is replaced.
  std::vector<std::string> materialCopyColorParamDic, materialCopyTextureParamDic, materialCopyFloatParamDic;
};

}  // namespace velmora
