/*
 * Loads the prefab of one node, places it with its baked light and takes it away when the last
 * reference goes. Load and Unload move a reference count, and the steps from 0 to 1 and from 1 to
 * 0 do the work. Both steps also change a request number, so an answer that comes too late isn't
 * placed. Outcomes are reported to the map loader, which keeps its sets by them.
 */
#include "world/streaming/instance_loader.h"

#include "core/game_const.h"
#include "core/log.h"
#include "core/upper_rooms.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/template.h"
#include "world/streaming/map_loader.h"

bool InstanceLoader::Load() {
    // A further reference starts nothing but still answers at once, because the map loader has
    // just put this loader among the working ones and its slot would stay taken.
    if (++refCount_ != 1) {
        const bool hasFailed = !instance_ && (!assetLoader_ || assetLoader_->IsCompleted());
        hasFailed ? mapLoader_.OnInstanceFailed(*this) : mapLoader_.OnInstanceLoaded(*this, nullptr);
        return false;
    }
    const auto mode = upper_rooms::isLoading ? Corvel::LoaderMode::Sync : Corvel::LoaderMode::Async;
    // Example: Load makes this 1 and Unload makes it 2; an answer that carries 1 then no longer
    // matches and places nothing.
    const uint32_t request = ++request_;
    // A synchronous answer comes before Load returns, and placing may take this instance away again.
    auto loader = Corvel::AssetFileLoader::Load(
        node_.prefabPath,
        {&mapLoader_,
         [this, request](bool, const Corvel::LoadedObject& result) {
             const auto source = std::dynamic_pointer_cast<engine::Template>(result);
             if (request == request_) {
                 Place(source);
             } else if (source && refCount_ <= 0) {
                 LogMgr::ErrorParam(LogMgr::InstanceLoader, "InitiatePrefab refCount = {0}", refCount_);
             }
         }},
        mode);
    // A mismatch here means that placing has already led to an unload, so the loader is released
    // instead of kept.
    if (request == request_) {
        assetLoader_ = std::move(loader);
    } else if (loader) {
        loader->Release();
    }
    if (!assetLoader_ && request == request_) Place(nullptr);  // it has no path
    return true;
}

void InstanceLoader::Place(const std::shared_ptr<engine::Template>& source) {
    if (!source) {
        LogMgr::ErrorParam(LogMgr::InstanceLoader, "prefab is null, path = {0}", node_.prefabPath);
        mapLoader_.OnInstanceFailed(*this);
        return;
    }
    engine::SceneObject* instance = source->Instantiate(node_.position, node_.rotation);
    instance->GetTransform()->SetLocalScale(node_.scale);
    // Set before the report, whose listeners may unload this instance: Unload destroys what it
    // finds here.
    instance_ = instance;
    ApplyLightmaps();
    mapLoader_.OnInstanceLoaded(*this, instance);
}

void InstanceLoader::ApplyLightmaps() {
    const auto& settings = node_.lightmapSetting;
    size_t next = 0;
    instance_->ForEachComponent<engine::Renderer>(
        [&](engine::Renderer* renderer) {
            // Settings are matched by order and skipped renderers use none up: if the second of
            // three has a particle system, the first takes settings[0] and the third settings[1].
            if (next >= settings.size() || !renderer->IsEnabled() ||
                renderer->GetComponent<engine::ParticleSystem>()) {
                return;
            }
            const MeshLightmapSetting& setting = settings[next++];
            if (setting.lightmapIndex >= 0) {
                LogMgr::LogParam(LogMgr::Map, "total lightmap count={0}",
                                 engine::RenderSettings::Get().lightmaps.size());
            }
            renderer->lightmapIndex = setting.lightmapIndex;
            renderer->realtimeLightmapIndex = setting.realtimeLightmapIndex;
            if (setting.lightmapIndex >= 0) {
                renderer->lightmapScaleOffset = setting.lightmapScaleOffset;
                renderer->realtimeLightmapScaleOffset = setting.realtimeLightmapScaleOffset;
            }
            renderer->usesLightProbes = false;
            renderer->castsShadows = false;
            renderer->receivesShadows = renderer->Owner()->Layer() == GameConst::Layers::Ground;
        },
        true);
}

void InstanceLoader::Unload(bool forceClear) {
    refCount_ = forceClear ? 0 : refCount_ - 1;
    if (refCount_ < 0) {
        LogMgr::ErrorParam(LogMgr::InstanceLoader, "refCount less than zero:{0} assets:{1}", refCount_,
                           node_.prefabPath);
    }
    if (refCount_ != 0) return;
    ++request_;
    if (const auto loader = std::exchange(assetLoader_, nullptr)) {
        // Given up on the way: the null answer frees the slot among the working loaders, as the
        // callback no longer will.
        if (!loader->IsCompleted()) mapLoader_.OnInstanceLoaded(*this, nullptr);
        loader->Release();
        if (!instance_) {
            LogMgr::ErrorParam(LogMgr::Critical, "instance is null while assetloader is not, {0}",
                               node_.prefabPath);
        }
    }
    if (instance_) instance_->Destroy();
    instance_ = nullptr;
    mapLoader_.OnInstanceUnloaded(*this);
}
