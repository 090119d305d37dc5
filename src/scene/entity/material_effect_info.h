#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/draw/picture.h"
#include "host/math.h"

namespace velmora {

/// A list or map whose copies are one and the same.
template <class T>
class SharedValue {
 public:
  SharedValue() = default;
  SharedValue(std::initializer_list<typename T::value_type> items) : value_(std::make_shared<T>(items)) {}
  SharedValue(T value) : value_(std::make_shared<T>(std::move(value))) {}

  T& operator*() const { return *value_; }
  T* operator->() const { return value_.get(); }
  decltype(auto) operator[](const auto& key) const { return (*value_)[key]; }
  auto begin() const { return value_->begin(); }
  auto end() const { return value_->end(); }
  bool operator==(const SharedValue& other) const { return *value_ == *other.value_; }

 private:
  std::shared_ptr<T> value_ = std::make_shared<T>();
};

/// Another look for an entity: a shader with what it needs. The keys of all maps are shader properties. Copies share
/// their maps and lists: who changes those of a preset reaches all that were made from it.
struct MaterialEffectInfo {
  template <class V>
  using Properties = SharedValue<std::map<std::string, V>>;
  using Names = SharedValue<std::vector<std::string>>;

  std::string name;  // the entity knows it by this
  std::string shaderName;
  std::string behaviourName;  // nothing reads it here
  Properties<Rgba> materialColorParamDic;
  Properties<Vec4> materialVectorParamDic;
  Properties<Ref<host::Picture>> materialTextureParamDic;  // none: what all effects have for that property
  Properties<float> materialFloatParamDic;
  Properties<Ref<host::CubeMap>> materialCubeMapParamDic;
  // Taken over from the material that is replaced.
  Names materialCopyColorParamDic, materialCopyTextureParamDic, materialCopyFloatParamDic;

  bool operator==(const MaterialEffectInfo&) const = default;
};

}  // namespace velmora
