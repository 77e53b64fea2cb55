/*
 * Shows pooled effects inside windows and fits sorting and size to the canvas and screen.
 * PlayEffect finds a prefab path in a static table and gives it to Load, the pool answers through
 * a callback, and OnLoaded puts the instance below the owner. As instances go back to the pool,
 * changes to them are undone: GiveBack restores the scale, and ShownInWindow restores layer and
 * sorting orders at despawn. The other two components adjust their object once at the start, one
 * its sorting order, the other the width of its particles.
 */
#include "effects/ui/ui_effect_parts.h"

#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "data/schema/windows.h"
#include "engine/gfx/renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/platform/window.h"
#include "engine/ui/canvas.h"
#include "resources/pool_asset_manager.h"
#include "world/game.h"

namespace {

void SetOrder(engine::SceneObject* object, int order) {
    object->ForEachComponent<engine::Renderer>(
        [order](engine::Renderer* renderer) { renderer->sortingOrder = order; }, true);
}

}  // namespace

void ShowUIParticleController::Describe(engine::TypeBuilder<ShowUIParticleController>& type) {
    using C = ShowUIParticleController;
    type.Fields<&C::canvas, &C::orderOffset, &C::defaultEffectId, &C::defaultEffectName, &C::useScale,
                &C::scaleFactor>();
}

void ShowUIParticleController::Started() {
    if (defaultEffectId != 0) {
        PlayEffect(defaultEffectId);
    } else if (!defaultEffectName.empty()) {
        PlayEffect(defaultEffectName);
    }
    if (!canvas) canvas = Owner()->GetComponentInParent<engine::Canvas>(true);
}

void ShowUIParticleController::GiveBack() {
    // The next one to get the instance expects it as it was.
    if (effectObj && originalScale) effectObj->GetTransform()->SetLocalScale(*originalScale);
    PoolAssetManager* pool = PoolAssetManager::Instance();
    // The list is emptied before the unloading starts, so no request is handed back twice.
    // Requests whose load hasn't answered yet are in it as well.
    for (const auto& request : std::exchange(requests_, {})) {
        if (pool) pool->UnloadAsset(request);
    }
    effectObj = nullptr;
    originalScale.reset();
}

void ShowUIParticleController::PlayEffect(int resourceId) {
    if (resourceId == effectId) return;
    GiveBack();
    // The id is kept even if its row turns out to be missing, so asking again for the same wrong
    // id returns early and logs nothing more.
    effectId = resourceId;
    effectName.clear();
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, resourceId);
    if (!row || !row->effectItem) {
        // An id below 1 that comes this far has only taken the earlier effect away, without a log
        // line.
        if (resourceId >= 1) LogMgr::LogErrorFormat("特效配置错误XXX表：{0}", resourceId);
    } else if (row->effectName != "UI/0") {
        Load(row->effectItem->prefabPath, "UIParticalController Load failed EffectId", true);
    }
}

void ShowUIParticleController::PlayEffect(std::string_view resourceName) {
    if (resourceName == effectName) return;
    GiveBack();
    effectId = 0;
    effectName = resourceName;
    const auto* row = game::Row(&VoskStaticDataCenter::uiEffectTable, resourceName);
    if (!row || !row->effectItem) {
        if (!effectName.empty()) LogMgr::LogErrorFormat("特效配置错误UIEffect表：{0}", effectName);
    } else if (row->effectName != "UI/0") {
        Load(row->effectItem->prefabPath, "UIParticalController Load failed ", false);
    }
}

void ShowUIParticleController::PlayEffectFromPath(std::string_view resourcePath) {
    Load(resourcePath, "", false);
}

// The request stays in requests_ so that GiveBack can return it. The callback keeps only a view of
// the complaint, so its text must outlive the load, as the literals passed here do.
void ShowUIParticleController::Load(std::string_view path, std::string_view complaint, bool standsStill) {
    requests_.push_back(PoolAssetManager::Instance()->LoadAsset(
        PoolType::Effect, path,
        {this, [this, complaint, standsStill](bool isLoaded, engine::SceneObject* object) {
             if (isLoaded && object) {
                 OnLoaded(object, standsStill);
             } else if (!complaint.empty()) {
                 LogMgr::ErrorParam(LogMgr::UI, complaint);
             }
         }}));
}

void ShowUIParticleController::OnLoaded(engine::SceneObject* object, bool standsStill) {
    object->SetParent(Owner(), true);
    engine::Transform* place = object->GetTransform();
    place->SetLocalPosition(engine::Vec3(0));
    // This must come before the scale is noted below: an effect played by id thus counts 1 as its
    // original scale, one played by name or path the scale it arrived with.
    if (standsStill) {
        place->SetLocalRotation(engine::noRotation);
        place->SetLocalScale(engine::Vec3(1));
    }
    if (useScale) {
        originalScale = place->LocalScale();
        place->SetLocalScale(scaleFactor);
    }
    // Layer and orders are recorded here, before the next lines change them. Later the window's
    // values would be noted as the original ones.
    ShownInWindow::Note(*object);
    if (canvas) SetOrder(object, canvas->Drawn()->SortingOrder() + orderOffset);
    effectObj = object;
    object->SetLayer(Owner()->Layer(), true);
}

void ShowUIParticleController::StopEffect() {
    GiveBack();
    // No longer the id that was playing, so the same effect can be asked for again and is loaded
    // anew.
    effectId = stopped;
    effectName.clear();
}

void ShowUIParticleController::SetEffectXScale(float x) {
    if (!effectObj) return;
    engine::Transform* place = effectObj->GetTransform();
    // Only the first change notes the scale. With useScale OnLoaded has done so already, and
    // noting it again would make a changed scale the original.
    if (!originalScale) originalScale = place->LocalScale();
    place->SetLocalScale({x, place->LocalScale().y, place->LocalScale().z});
}

void ShownInWindow::Note(engine::SceneObject& effect) {
    auto* record = effect.GetComponent<ShownInWindow>();
    if (!record) record = effect.AddComponent<ShownInWindow>();
    // A set layer_ means that the effect is already recorded. A second call before the despawn
    // keeps the first values, which are the ones to go back to.
    if (record->layer_) return;
    record->layer_ = effect.Layer();
    effect.ForEachComponent<engine::Renderer>(
        [record](engine::Renderer* renderer) {
            record->orders_.emplace_back(renderer, renderer->sortingOrder);
        },
        true);
}

// Both records are emptied as they are read, so the next Note starts afresh. A renderer that was
// destroyed in the meantime is passed over.
void ShownInWindow::Despawned() {
    if (const auto layer = std::exchange(layer_, std::nullopt)) Owner()->SetLayer(*layer, true);
    for (const auto& [renderer, order] : std::exchange(orders_, {})) {
        if (renderer) renderer->sortingOrder = order;
    }
}

void UIEffectSort::Describe(engine::TypeBuilder<UIEffectSort>& type) {
    type.Fields<&UIEffectSort::layerOffset, &UIEffectSort::baseCanvasRootUI, &UIEffectSort::isUI>();
}

void UIEffectSort::Started() {
    if (!baseCanvasRootUI) return LogMgr::LogAlert("baseCanvasRootUI is NULL!" + Owner()->name);
    // A base canvas at order 10 with Layer3 gives 13. With isUI a canvas on this object takes that
    // order, otherwise its renderers take it directly.
    const int order = baseCanvasRootUI->Drawn()->SortingOrder() + static_cast<int>(layerOffset);
    if (!isUI) return SetOrder(Owner(), order);
    auto* canvas = GetComponent<engine::Canvas>();
    if (!canvas) canvas = Owner()->AddComponent<engine::Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
}

// Notes the scales before Started changes them, so that the narrowing is worked out from the
// untouched values.
void UIParticleScale::Created() {
    Owner()->ForEachComponent<engine::ParticleSystem>(
        [this](engine::ParticleSystem* system) {
            scaleDatas.push_back({system->GetTransform(), system->GetTransform()->LocalScale()});
        },
        true);
}

void UIParticleScale::Started() {
    constexpr float wide = 16.0f / 9;
    const engine::Vec2 screen = engine::Window::Size();
    // The part of a 16:9 width that the screen has: 1024 by 768 gives 1.333 / 1.778 = 0.75, and
    // each x scale shrinks to three quarters. Wider screens stop at 1.
    const float share = std::min(screen.x / screen.y / wide, 1.0f);
    for (const ScaleData& data : scaleDatas) {
        if (data.transform) data.transform->SetLocalScale(data.beginScale * engine::Vec3(share, 1, 1));
    }
}
