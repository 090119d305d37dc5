#include "scene/area/scene_random_tile.h"

#include <algorithm>

#include "host/assets/bundle.h"
#include "host/draw/drawing.h"
#include "host/draw/renderers.h"
#include "host/tree/node.h"
#include "render/terrain/lightmap_settings.h"
#include "scene/level/game_scene.h"
#include "scene/navigation/detour_mgr.h"
#include "scene/root.h"

namespace velmora {

template <class F>
void SceneRandomTile::Request(const std::string& asset, LoadPriority priority, F arrived) {
  assets_.emplace_back().Request(asset, While(this, arrived), priority);
}

void SceneRandomTile::OnEnter() {
  assets_.clear();
  ground_.clear();
  lightMapNames_.clear();
  tiles_ = nextTiles_;
  for (const TileData& tile : tiles_) {
    if (std::find(lightMapNames_.begin(), lightMapNames_.end(), tile.litMapName) == lightMapNames_.end()) {
      lightMapNames_.push_back(tile.litMapName);
    }
  }
  lightMaps_.assign(lightMapNames_.size(), {});
  lightMapsLeft_ = lightMaps_.size();
  tilesLeft_ = tiles_.size();
  isNew_ = true;
}

void SceneRandomTile::OnLeave() {
  isNew_ = false;
  for (AssetLoan& loan : assets_) loan.LeaveBehind();
}

void SceneRandomTile::Update() {
  if (!std::exchange(isNew_, false)) return;
  for (const TileData& tile : tiles_) {
    std::string name = tile.aStarDataName;
    if (const size_t ending = name.find(".txt"); ending != std::string::npos) name.replace(ending, 4, ".bytes");
    Request(name, LoadPriority::Default, [this, tile](const Ref<host::Object>& file) { OnGround(tile, file); });
  }
  for (size_t i = 0; i < lightMapNames_.size(); ++i) {
    Request(lightMapNames_[i], LoadPriority::MostPrior,
            [this, i](const Ref<host::Object>& picture) { OnLightMap(i, picture); });
  }
}

void SceneRandomTile::OnGround(const TileData& tile, const Ref<host::Object>& file) {
  const Ref<host::TextAsset> data = file.As<host::TextAsset>();
  ground_.push_back({tile.row, tile.col, data ? data->Bytes() : Bytes()});
  if (ground_.size() < tiles_.size()) return;
  Root::SceneImp()->DetourMgr().LoadAStar(ground_);
  Root::SceneImp()->OnGroundChanged();
}

void SceneRandomTile::OnLightMap(size_t index, const Ref<host::Object>& picture) {
  lightMaps_[index] = picture.As<host::Picture>();
  if (--lightMapsLeft_ > 0) return;
  host::Drawing().lightMaps = lightMaps_;
  for (const TileData& tile : tiles_) {
    Request(tile.assetName, LoadPriority::MostPrior,
            [this, tile](const Ref<host::Object>& object) { OnTile(tile, object); });
  }
}

void SceneRandomTile::OnTile(const TileData& tile, const Ref<host::Object>& object) {
  if (--tilesLeft_ == 0) Root::SceneImp()->TellComplete();
  if (const Ref<host::Node> node = object.As<host::Node>()) Place(tile, *node);
}

void SceneRandomTile::Place(const TileData& tile, host::Node& object) const {
  constexpr float side = 30;
  constexpr int rows = 5;
  for (const Ref<host::Node>& child : object.Children()) {
    if (child->Name().find("AStars") != std::string::npos) child->Active(false);
  }
  object.Parent(Root::SceneImp()->Terrain(), false);
  object.LocalPosition({static_cast<float>(tile.col) * side, 0, static_cast<float>(rows - tile.row) * side});
  object.LocalRotation(Quat());

  const auto name = std::find(lightMapNames_.begin(), lightMapNames_.end(), tile.litMapName);
  const int lightMap = static_cast<int>(name - lightMapNames_.begin());
  for (const Ref<host::MeshRenderer>& renderer : object.GetAllBelow<host::MeshRenderer>()) {
    renderer->LightMap(lightMap);
    if (const auto setting = renderer->Self().Get<MeshLightmapSetting>()) {
      setting->lightmapIndex = lightMap;
      setting->LoadSettings();
    }
  }
}

}  // namespace velmora
