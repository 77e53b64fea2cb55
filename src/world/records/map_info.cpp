/*
 * Describes the fields of the level markers and holds the code behind three of them: areas,
 * surroundings sounds and movable obstacles. Areas take centre and direction from their transform
 * at each call, so moving the object moves the area. A sound pairs the bank it loads on start with
 * an unload when it is destroyed. An obstacle is first given colliders by OnServerExport; then
 * rays are cast at them for one grid cell after another, and EndGrid keeps the centres of the
 * cells that were hit.
 */
#include "world/records/map_info.h"

#include "audio/wwise_manager.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/gfx/light.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"

using engine::TypeBuilder;

void MapInfoAttachment::Describe(TypeBuilder<MapInfoAttachment>& type) {
    type.Fields<&MapInfoAttachment::type, &MapInfoAttachment::param1>();
}

void MapInfoArea::Describe(TypeBuilder<MapInfoArea>& type) {
    type.Fields<&MapInfoArea::count, &MapInfoArea::localID, &MapInfoArea::attachments>();
}

void MapInfoBoxArea::Describe(TypeBuilder<MapInfoBoxArea>& type) {
    type.Fields<&MapInfoBoxArea::size>();
}

void MapInfoSphereArea::Describe(TypeBuilder<MapInfoSphereArea>& type) {
    type.Fields<&MapInfoSphereArea::radius>();
}

void MapInfoWwiseSound::Describe(TypeBuilder<MapInfoWwiseSound>& type) {
    type.Fields<&MapInfoWwiseSound::bankName, &MapInfoWwiseSound::eventName>();
}

void MapInfoCustomPoint::CustomData::Describe(TypeBuilder<CustomData>& type) {
    type.Fields<&CustomData::type, &CustomData::templateId>();
}

void MapInfoCustomPoint::Describe(TypeBuilder<MapInfoCustomPoint>& type) {
    type.Fields<&MapInfoCustomPoint::customData>();
}

void MapInfoManualBlockModifier::Describe(TypeBuilder<MapInfoManualBlockModifier>& type) {
    type.Fields<&MapInfoManualBlockModifier::Obstacle, &MapInfoManualBlockModifier::ObstacleRestrict>();
}

void MapInfoGridLayer::Describe(TypeBuilder<MapInfoGridLayer>& type) {
    type.Fields<&MapInfoGridLayer::layer>();
}

void MapInfoIndexGroup::Describe(TypeBuilder<MapInfoIndexGroup>& type) {
    type.Fields<&MapInfoIndexGroup::index, &MapInfoIndexGroup::index1>();
}

void MapInfoIndexLineGroup::Describe(TypeBuilder<MapInfoIndexLineGroup>& type) {
    type.Fields<&MapInfoIndexLineGroup::lineType>();
}

void MapInfoTwoIndexGroup::Describe(TypeBuilder<MapInfoTwoIndexGroup>& type) {
    type.Fields<&MapInfoTwoIndexGroup::index2>();
}

void MapInfoSpawnGroup::Describe(TypeBuilder<MapInfoSpawnGroup>& type) {
    type.Fields<&MapInfoSpawnGroup::needPreload, &MapInfoSpawnGroup::respawnMsMin,
                &MapInfoSpawnGroup::respawnMsMax, &MapInfoSpawnGroup::relateToLocalId>();
}

void MapInfoLocalEventAreaGroup::Describe(TypeBuilder<MapInfoLocalEventAreaGroup>& type) {
    type.Fields<&MapInfoLocalEventAreaGroup::eventInfo, &MapInfoLocalEventAreaGroup::targetObject>();
}

// The colliders, the hit mark and the collected cells are not described; they are working state of
// an export.
void MapInfoAttachDynaBlock::Describe(TypeBuilder<MapInfoAttachDynaBlock>& type) {
    type.Fields<&MapInfoAttachDynaBlock::id, &MapInfoAttachDynaBlock::targetObstacle,
                &MapInfoAttachDynaBlock::initState>();
}

void NavigationObstacle::Describe(engine::TypeBuilder<NavigationObstacle>& type) {
    using O = NavigationObstacle;
    type.Fields<&O::isCapsule, &O::center, &O::size, &O::radius, &O::height>();
}

void LodUnit::Describe(TypeBuilder<LodUnit>& type) {
    type.Fields<&LodUnit::name, &LodUnit::go, &LodUnit::position, &LodUnit::localScale, &LodUnit::eulerAngles,
                &LodUnit::isStatic>();
}

void LevelArtistConfig::Describe(TypeBuilder<LevelArtistConfig>& type) {
    type.Fields<&LevelArtistConfig::needDestroy, &LevelArtistConfig::persist,
                &LevelArtistConfig::manualBlocks, &LevelArtistConfig::MainLight,
                &LevelArtistConfig::postProcessConfig, &LevelArtistConfig::LOD1, &LevelArtistConfig::LOD2,
                &LevelArtistConfig::LOD3>();
}

// --- Areas

engine::Vec3 MapInfoArea::GetCenter() const {
    return GetTransform()->Position();
}

// Turns a yaw in degrees, which runs clockwise from the z axis, into an angle from the x axis. Yaw
// 0 gives pi/2 and yaw 90 gives 0; yaw 180 gives -pi/2, which Repeat wraps to 3*pi/2.
float MapInfoArea::GetDir() const {
    return engine::Repeat(engine::pi / 2 - glm::radians(GetTransform()->Euler().y), 2 * engine::pi);
}

bool MapInfoSphereArea::IsInArea(engine::Vec3 point) const {
    const engine::Vec3 offset = point - GetCenter();
    // With a radius of 9, a point 3 away gives 9 and is inside, while one 4 away gives 16 and is
    // outside.
    return glm::dot(offset, offset) <= radius;
}

// --- Sounds

void MapInfoWwiseSound::Started() {
    if (bankName.empty())
        return LogMgr::LogWarningFormat("The surroundings sound of {0} has no bank", Owner()->Path());
    auto* sound = TarnGame::WwiseManager::Instance();
    // The bank is requested before the event, which is posted with the bank's name and on this
    // object.
    sound->LoadBank(bankName);
    sound->PostEventCoroutine(bankName, eventName, Owner());
}

void MapInfoWwiseSound::Destroyed() {
    // Mirrors Started: without a bank name nothing was loaded, so nothing is unloaded. bankName
    // must therefore keep its value in between. During quitting the sound manager is not touched.
    if (!upper_rooms::isQuitting && !bankName.empty())
        TarnGame::WwiseManager::Instance()->UnLoadBank(bankName);
}

// --- Obstacles

void MapInfoAttachDynaBlock::OnServerExport(engine::SceneObject*) {
    // Without a target there are no colliders, so the grid tests find nothing of this block.
    if (!targetObstacle) return;
    // Gives each obstacle shape a collider of the same measures, since the grid test works by
    // physics raycast. Every call adds a further set, so one call per export is enough.
    targetObstacle->ForEachComponent<NavigationObstacle>([this](NavigationObstacle* obstacle) {
        engine::SceneObject* object = obstacle->Owner();
        if (obstacle->isCapsule) {
            auto* capsule = object->AddComponent<engine::CapsuleCollider>();
            capsule->SetShape(obstacle->center, obstacle->radius, obstacle->height);
            colliderList.emplace_back(capsule);
        } else {
            auto* box = object->AddComponent<engine::BoxCollider>();
            box->SetShape(obstacle->center, obstacle->size);
            colliderList.emplace_back(box);
        }
        // The shape stops cutting the ground from here on; its cells are reported through
        // blockList instead.
        obstacle->carving = false;
    });
}

void MapInfoAttachDynaBlock::OnTestGrid(const engine::Ray& ray) {
    // One hit settles the cell, so further rays for it cost nothing until BeginGrid clears the
    // mark.
    if (currentHit) return;
    const auto moveTo = [this](int layer) {
        for (const auto& collider : colliderList) {
            if (collider) collider->Owner()->SetLayer(layer);
        }
    };
    // The ray's mask admits the Hud layer alone, so moving the colliders there for the cast keeps
    // the ground and other obstacles on other layers from counting as hits.
    moveTo(GameConst::Layers::Hud);
    currentHit = engine::Physics::Raycast(ray, 2 * GameConst::veryHigh,
                                          GameConst::Layers::LayerMask(GameConst::Layers::Hud))
                     .has_value();
    // Must follow the cast even without a hit, or this block would be found by the test of the
    // next one. The objects end up on Default whatever layer they had before.
    moveTo(GameConst::Layers::Default);
}

// Runs after the cell's last ray and adds its centre at most once, however many rays were cast.
void MapInfoAttachDynaBlock::EndGrid(engine::Vec3 center) {
    if (currentHit) blockList.push_back(center);
}
