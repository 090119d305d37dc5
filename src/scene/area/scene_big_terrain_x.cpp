#include "scene/area/scene_big_terrain_x.h"

#include <algorithm>

#include "base/describe.h"
#include "base/text/split.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "render/terrain/lightmap_settings.h"
#include "render/terrain/terrain_behaviour.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

namespace velmora {

namespace {

std::string AssetOf(const std::string& cell) {
  return cell + ".prefab";
}

/// What the names of its cells begin with.
std::string NameOfLevel() {
  constexpr std::string_view packed = "_pack";
  std::string name = host::Scenes().Active()->Name();
  for (size_t at; (at = name.find(packed)) != std::string::npos;) name.erase(at, packed.size());
  return name;
}

}  // namespace

void SceneBigTerrainX::OnEnter() {
  const Ref<host::Node> terrain = host::FindNode("TerrainX");
  terrain_ = terrain ? terrain->Get<TerrainBehaviour>() : nullptr;
  currentCell_ = -1;
  lastCells_.clear();
  loadedCells_.clear();
  hasToldScene_ = false;
}

void SceneBigTerrainX::OnLeave() {
  terrain_ = nullptr;
  for (auto& [cell, loan] : loadedCells_) loan.LeaveBehind();
}

void SceneBigTerrainX::Update() {
  if (!terrain_) return;
  if (!terrain_->NeedDynamicLoad) return TellScene();

  if (timeToDelete_ > 0 && (timeToDelete_ -= host::Time().Delta()) <= 0) {
    std::erase_if(loadedCells_, [this](const auto& cell) {
      return std::find(lastCells_.begin(), lastCells_.end(), cell.first) == lastCells_.end();
    });
  }
  const TerrainQualityLevel quality = terrain_->QualityLevel();
  if (std::exchange(quality_, quality) != quality) currentCell_ = -1;  // more or less is in sight now
  if (terrain_->GetCenterChunkID() == currentCell_) return;
  constexpr float patience = 5;  // seconds: who walks back and forth over a border loads nothing twice
  currentCell_ = terrain_->GetCenterChunkID();
  timeToDelete_ = patience;
  lastCells_ = terrain_->GetVisibleLodArray();
  const std::string level = NameOfLevel() + "_";
  for (std::string& cell : lastCells_) cell.insert(0, level);
  RefreshCells();
}

void SceneBigTerrainX::RefreshCells() {
  for (const std::string& cell : lastCells_) {
    LoadCell(cell, &cell == lastCells_.data() ? LoadPriority::MostPrior : LoadPriority::Default);
  }
  TellScene();
}

void SceneBigTerrainX::LoadCell(const std::string& cell, LoadPriority priority) {
  const std::string asset = AssetOf(cell);
  if (loadedCells_.contains(cell) || RootCore::ResMgr()->GetBundleName(asset).empty()) return;
  const auto place = [this, cell](const Ref<host::Object>& object) {
    if (terrain_) TellScene();
    if (!Place(cell, object.As<host::Node>())) loadedCells_.erase(cell);
  };
  loadedCells_[cell].Request(asset, While(this, place), priority);
}

bool SceneBigTerrainX::Place(const std::string& cell, const Ref<host::Node>& object) const {
  const std::vector<std::string_view> parts = Split(cell, "_");
  if (parts.size() != 5) {
    host::LogError("包名不符合规则 " + cell);
    return false;
  }
  if (!terrain_ || !object) return false;
  const std::string path = "Chunk " + std::string(parts[2]) + "/LOD_" + std::string(parts[4]);
  const Ref<host::Node> place = terrain_->Self().Find(path);
  if (!place) return false;
  object->Parent(place, false);
  object->LocalRotation(Quat());
  object->LocalPosition({});
  for (const Ref<host::MeshRenderer>& renderer : object->GetAllBelow<host::MeshRenderer>()) {
    if (const auto setting = renderer->Self().Get<MeshLightmapSetting>()) setting->LoadSettings();
  }
  if (const auto setting = object->Get<BigTerrainXSetting>()) setting->load = true;
  terrain_->ChunkVisableUpdate(true);
  return true;
}

void SceneBigTerrainX::TellScene() {
  const auto first = lastCells_.empty() ? loadedCells_.end() : loadedCells_.find(lastCells_[0]);
  if (first != loadedCells_.end() && first->second.IsOnItsWay()) return;
  if (!std::exchange(hasToldScene_, true)) Root::SceneImp()->NotifyLoadDynamicFinished();
}

// --- The place of a cell

void BigTerrainXSetting::Update() {
  if (std::exchange(save, false)) SaveSettings();
  if (std::exchange(load, false)) LoadSettings();
}

void BigTerrainXSetting::SaveSettings() {
  selfPos = Self().Position();
  selfAngle = Self().LocalAngles();
}

void BigTerrainXSetting::LoadSettings() {
  Self().Position(selfPos);
  Self().LocalAngles(selfAngle);
}

void BigTerrainXSetting::Describe() {
  velmora::Describe<BigTerrainXSetting>("BigTerrainXSetting")
      .Base<host::Component>()
      .Field("selfPos", &BigTerrainXSetting::selfPos)
      .Field("selfAngle", &BigTerrainXSetting::selfAngle)
      .Field("save", &BigTerrainXSetting::save)
      .Field("load", &BigTerrainXSetting::load);
}

}  // namespace velmora
