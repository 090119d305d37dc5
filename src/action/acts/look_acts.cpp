#include "action/acts/look_acts.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "host/app/log.h"
#include "host/draw/renderers.h"
#include "scene/entity/entity_material.h"

namespace velmora::Engine::Implement {

// --- Seen or not

void ActActorVisible::OnTrigger() {
  Enable(false);
  if (!Visible) return vanished_.Set(*Entity(), true);
  Entity()->Visible(true);
  Entity()->Vanished(false);
  for (const auto& renderer : Entity()->GetEngineComponentsInChildren<host::Renderer>(true)) renderer->Enabled(true);
}

void ActActorVisible::OnDestroy() {
  ActComponent::OnDestroy();
  vanished_.End();
}

void ActActorVisible::Describe() {
  velmora::Describe<ActActorVisible>("Engine.Implement.ActActorVisible")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActorVisible))
      .Field("Visible", &ActActorVisible::Visible);
}

void ActAttachVisible::OnTrigger() {
  Enable(false);
  if (const Ref<IEntity> attached = Entity()->GetAttchByName(AttachName)) attached->Visible(Visible);
}

void ActAttachVisible::Describe() {
  velmora::Describe<ActAttachVisible>("Engine.Implement.ActAttachVisible")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::AttachVisible))
      .Field("AttachName", &ActAttachVisible::AttachName)
      .Field("Visible", &ActAttachVisible::Visible);
}

// --- Other shaders

namespace {

/// Shader properties with their values.
std::vector<std::pair<std::string, std::string>> Pairs(const std::string& text) {
  const std::vector<std::string_view> pieces = Split(text, ",");
  std::vector<std::pair<std::string, std::string>> pairs;
  for (size_t i = 1; i < pieces.size(); i += 2) pairs.emplace_back(pieces[i - 1], pieces[i]);
  return pairs;
}

Vec4 ToVector(const std::string& text) {
  const std::vector<std::string_view> pieces = Split(text, "|");
  if (pieces.size() != 4) throw BadValue("Not four numbers: " + text);
  Vec4 vector;
  for (int i = 0; i < 4; ++i) vector[i] = NumberIn<float>(pieces[static_cast<size_t>(i)]);
  return vector;
}

Rgba ToColour(const std::string& text) {
  const Vec4 bytes = ToVector(text) / 255.f;
  return {bytes.x, bytes.y, bytes.z, bytes.w};
}

/// What comes before a bad value counts.
template <class V>
void Take(std::map<std::string, V>& values, const std::string& text, V (*read)(const std::string&)) {
  host::Safely([&] {
    for (const auto& [property, value] : Pairs(text)) values[property] = read(value);
  });
}

}  // namespace

MaterialEffectInfo ActActorChangeShader::Look::Get(const velmora::Entity& entity) {
  const auto* material = entity.GetComponent<EntityMaterial>();
  return material ? material->Shown() : MaterialEffectInfo();
}

void ActActorChangeShader::Look::Set(velmora::Entity& entity, const MaterialEffectInfo& value) {
  if (value == MaterialEffectInfo()) return entity.OriginalShader();
  entity.StopShader(value.name, true);  // another look of that name would leave its shader and values in this one
  entity.ReplaceShader(value);
}

void ActActorChangeShader::OnTrigger() {
  shown_ = nullptr;
  PreLoad();
  Update();
}

void ActActorChangeShader::PreLoad() {
  for (const auto& [property, asset] : Pairs(ReplaceTextures)) {
    AssetLoan& loan = textures_[property];
    if (loan.Asset() || loan.IsOnItsWay()) continue;
    loan.Request(asset, {}, LoadPriority::PostLoad);
  }
}

void ActActorChangeShader::Update() {
  for (const auto& [property, loan] : textures_) {
    if (loan.IsOnItsWay()) return;
  }
  if (IsReplaceOriginShader) {
    Enable(false);
    Entity()->velmora::Entity::StopShader(Name, true);  // as in `Look::Set`
    Entity()->ReplaceOriginalShader(Info());
    Entity()->OriginalShader();  // that is it by now; what hangs on it leaves the look before, too
  } else if (!shown_) {
    look_.Set(*Entity(), Info());
    shown_ = Entity()->GetComponent<EntityMaterial>();
  }
}

MaterialEffectInfo ActActorChangeShader::Info() const {
  MaterialEffectInfo info;
  info.name = Name;
  info.shaderName = ShaderName;
  Take(*info.materialColorParamDic, ReplaceColorParam, &ToColour);
  Take(*info.materialVectorParamDic, ReplaceVectorParam, &ToVector);
  Take<float>(*info.materialFloatParamDic, ReplaceFloatParam,
              [](const std::string& text) { return NumberIn<float>(text); });
  for (const auto& [property, loan] : textures_) {
    info.materialTextureParamDic[property] = loan.Asset().As<host::Picture>();
  }
  return info;
}

void ActActorChangeShader::OnDestroy() {
  ActComponent::OnDestroy();
  std::erase_if(textures_, [](const auto& entry) { return entry.second.IsOnItsWay(); });
  look_.End();
}

void ActActorChangeShader::GetResAsset(std::set<std::string>& names) {
  for (const auto& [property, asset] : Pairs(ReplaceTextures)) names.insert(asset);
}

void ActActorChangeShader::Describe() {
  using Act = ActActorChangeShader;
  velmora::Describe<Act>("Engine.Implement.ActActorChangeShader")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ChangeShader))
      .Field("Name", &Act::Name)
      .Field("ShaderName", &Act::ShaderName)
      .Field("ReplaceTextures", &Act::ReplaceTextures)
      .Field("ReplaceColorParam", &Act::ReplaceColorParam)
      .Field("ReplaceVectorParam", &Act::ReplaceVectorParam)
      .Field("ReplaceFloatParam", &Act::ReplaceFloatParam)
      .Field("IsReplaceOriginShader", &Act::IsReplaceOriginShader);
}

}  // namespace velmora::Engine::Implement
