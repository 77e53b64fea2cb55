/*
 * Ties buttons of a window to points in a cutscene, in two opposite passes. While editing,
 * BuildGameResource clears effects, then sends the buttons' screen positions through tempCamera
 * into the scene and keeps each result as an anchor below the main actor; it also makes the points
 * that camera moves look at. In the game, Started runs the way back: anchor to pixel through
 * tempCamera, pixel to window through uiCamera. The passes meet in the outlet name, which is also
 * the anchor's name, so both must change together.
 */
#include "cutscene/cutscene_cure_config.h"

#include <algorithm>
#include <ranges>

#include "core/log.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/camera_events.h"
#include "cutscene/cut_scene_control.h"
#include "effects/ui/ui_effect_parts.h"
#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/screen_points.h"
#include "resources/pool_asset_plus.h"

using engine::SceneObject;
using engine::Transform;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr std::string_view mainActorPath = "Actors/zhujue", anchorsName = "UIRelatedObj";

// Makes the builds repeatable: a second run moves the object it finds instead of adding another of
// that name.
SceneObject* FindOrMake(SceneObject& parent, std::string_view name) {
    if (SceneObject* found = parent.Find(name)) return found;
    return SceneObject::Create(name, &parent);
}

// Where a button of that name in the window's outlets lies over the scene.
bool LiesOverScene(std::string_view outlet) {
    return outlet == "btn1" || outlet == "btn2" || outlet == "btn3" || outlet == "chat";
}

}  // namespace

void CutsceneCureConfig::Describe(engine::TypeBuilder<CutsceneCureConfig>& type) {
    using C = CutsceneCureConfig;
    type.Fields<&C::cutsceneCtrl, &C::logicUIWindow, &C::tempCamera, &C::tempCameraParent, &C::uiCamera,
                &C::npcUid>();
}

UILuaOutlet* CutsceneCureConfig::Outlets() const {
    return Owner()->GetComponentInChildren<UILuaOutlet>(true);
}

void CutsceneCureConfig::ForEachButton(
    const UILuaOutlet& outlets,
    const std::function<void(SceneObject& button, std::string_view name)>& call) const {
    for (const UILuaOutlet::OutletInfo& outlet : outlets.OutletInfos) {
        auto* button = engine::As<SceneObject>(outlet.Object.Get());
        if (button && LiesOverScene(outlet.Name)) call(*button, outlet.Name);
    }
}

SceneObject* CutsceneCureConfig::MainActor() const {
    SceneObject* actor = Owner()->Find(mainActorPath);
    if (!actor) LogMgr::LogError("没有Actors/zhujue，无法生成关联对象");
    return actor;
}

bool CutsceneCureConfig::HasUiCamera() const {
    if (!uiCamera) LogMgr::LogError("没有ui相机，无法生存关联对象");
    return static_cast<bool>(uiCamera);
}

// --- In the game

void CutsceneCureConfig::SetRealScreenView() {
    const UILuaOutlet* outlets = Outlets();
    if (!outlets || !logicUIWindow) {
        LogMgr::LogError("没有ui节点 / logicUIWindow is null");
        return;
    }
    ForEachButton(*outlets,
                  [this](SceneObject& button, std::string_view name) { SetUIRealPos(button, name); });
}

// Looks the anchor up by the path that BuildRelationObject lays down, for example
// Actors/zhujue/UIRelatedObj/btn1. If anything on the way is missing, the button keeps its
// position.
void CutsceneCureConfig::SetUIRealPos(SceneObject& button, std::string_view name) {
    if (!HasUiCamera()) return;
    const SceneObject* anchor =
        Owner()->Find(engine::Format("{0}/{1}/{2}", mainActorPath, anchorsName, name));
    if (!anchor) {
        LogMgr::LogError("没有Actors/zhujue，无法生成关联对象");
        return;
    }
    const engine::RectTransform* window = logicUIWindow ? engine::RectOf(logicUIWindow.Get()) : nullptr;
    if (!tempCamera || !window) return;
    const Vec3 seen = tempCamera->WorldToScreenPoint(anchor->GetTransform()->Position());
    const auto place = engine::ScreenToWorldPoint(*window, Vec2(seen), uiCamera.Get());
    // A point behind the camera still yields pixel coordinates, so its depth is tested before the
    // button moves there.
    if (seen.z > 0 && place) button.GetTransform()->SetPosition(*place);
}

// --- While editing

void CutsceneCureConfig::PlaceTempCamera(Transform* parent) {
    // Callers make sure that tempCamera is set. Position and rotation are cleared after the change
    // of parent because they are relative to it.
    tempCamera->Owner()->SetParent(parent->Owner());
    tempCamera->GetTransform()->SetLocalPosition({0, 0, 0});
    tempCamera->GetTransform()->SetLocalRotation(engine::noRotation);
}

void CutsceneCureConfig::BuildGameResource() {
    if (logicUIWindow) logicUIWindow->SetActive(false);
    if (tempCamera) tempCamera->Owner()->SetActive(false);
    if (cutsceneCtrl) {
        cutsceneCtrl->playAndAutoEnd = true;
        // LoadActors in the cutscene's states skips InitActors while this is set, so it must be
        // off for the scene to load its actors.
        cutsceneCtrl->hadInitActors = false;
    }
    ClearEffect();
    // This step and the next still need tempCamera, though it is switched off above: they use its
    // projection, not its picture.
    SetRelatedPosition();
    BuildRelationViewFocus();
}

// Parts of the window may stand beside the effects: they stay.
void CutsceneCureConfig::ClearEffect() {
    const UILuaOutlet* outlets = Outlets();
    const auto isPart = [outlets](const SceneObject* object) {
        // A pooled asset counts as an effect even if it has a rectangle, so this test comes first.
        // After it, an object with a rectangle stays, and so does a plain one with an outlet's
        // object below it, since that outlet would lose its target.
        if (object->GetComponent<PoolAssetPlus>()) return false;
        if (engine::RectOf(object)) return true;
        return outlets && std::ranges::any_of(outlets->OutletInfos, [object](const auto& outlet) {
                   const auto* part = engine::As<SceneObject>(outlet.Object.Get());
                   return part && part->IsBelow(object);
               });
    };
    // Gathered first and destroyed afterwards, so that no list of children changes while it is
    // walked. With nested controllers one effect may lie within another; its reference is then
    // empty when its turn comes, hence the test before DestroyNow.
    std::vector<engine::Ref<SceneObject>> effects;
    for (auto* controller : Owner()->GetComponentsInChildren<ShowUIParticleController>(true)) {
        controller->StopEffect();
        for (SceneObject* child : controller->Owner()->Children() | std::views::reverse) {
            if (!isPart(child)) effects.emplace_back(child);
        }
    }
    for (const engine::Ref<SceneObject>& effect : effects) {
        if (effect) effect->DestroyNow();
    }
}

void CutsceneCureConfig::SetRelatedPosition() {
    const UILuaOutlet* outlets = Outlets();
    if (!outlets) {
        LogMgr::LogError("没有ui节点");
        return;
    }
    // Has to come before the buttons are projected, since the anchors depend on the view that
    // tempCamera has at that moment.
    if (tempCamera && tempCameraParent) PlaceTempCamera(tempCameraParent.Get());
    ForEachButton(*outlets,
                  [this](SceneObject& button, std::string_view name) { BuildRelationObject(button, name); });
}

void CutsceneCureConfig::BuildRelationObject(SceneObject& button, std::string_view name) {
    SceneObject* actor = HasUiCamera() ? MainActor() : nullptr;
    if (!actor || !tempCamera) return;
    constexpr float distance = 10;
    // A button seen at pixel (300, 200) gets the scene point for (300, 200, 10), that is, at depth
    // 10 before tempCamera. As the anchor is below the actor, it moves with him.
    const Vec2 seen = engine::WorldToScreenPoint(button.GetTransform()->Position(), uiCamera.Get());
    SceneObject* anchor = FindOrMake(*FindOrMake(*actor, anchorsName), name);
    anchor->GetTransform()->SetPosition(tempCamera->ScreenToWorldPoint({seen, distance}));
}

void CutsceneCureConfig::BuildRelationViewFocus() {
    SceneObject* actor = MainActor();
    if (!actor || !tempCamera) return;
    for (auto* move : Owner()->GetComponentsInChildren<TarnGame::CameraMoveToTransform>(true)) {
        if (!move->targetTransform) continue;
        SceneObject* focus =
            FindOrMake(*actor, engine::Format("Focus{0}", move->targetTransform->Owner()->name));
        PlaceTempCamera(move->targetTransform.Get());
        // Puts the focus on the camera's axis at the actor's depth. With a screen of 1920 by 1080
        // from (0, 0) and the actor at depth 6, it is the point for (960, 540, 6). A camera at the
        // target that looks there keeps the target's direction.
        const float depth = tempCamera->WorldToScreenPoint(actor->GetTransform()->Position()).z;
        const engine::Rect screen = tempCamera->PixelRect();
        const Vec2 middle(screen.x + screen.width / 2, screen.y + screen.height / 2);
        focus->GetTransform()->SetPosition(tempCamera->ScreenToWorldPoint({middle, depth}));
        move->lookAtTransform = focus->GetTransform();
    }
    // The loop leaves the camera under the last target it visited, so it goes back to its usual
    // parent.
    if (tempCameraParent) PlaceTempCamera(tempCameraParent.Get());
}

// Readies the scene for editing again: npcUid is handed to the proxy tracks, and the track group
// of the player's camera moves tempCamera. The window and the anchors stay as they are.
void CutsceneCureConfig::ResetTempResourceForBuild() {
    if (cutsceneCtrl) {
        cutsceneCtrl->playAndAutoEnd = false;
        cutsceneCtrl->BindProxyTracks({static_cast<uint32_t>(npcUid)});
    }
    if (!tempCamera) return;
    tempCamera->Owner()->SetActive(true);
    const auto* binding = Owner()->GetComponentInChildren<TarnGame::BindPlayerCamera>(true);
    if (binding && binding->actorTrackGroup) binding->actorTrackGroup->SetActor(tempCamera->GetTransform());
}

// Can be run again: controllers, outlets and points that exist are updated, not doubled. A missing
// barIcon or uiRoot leaves out just the places that depend on it.
void CutsceneCureConfig::AddEffectCure() {
    UILuaOutlet* outlets = Outlets();
    if (!outlets || !logicUIWindow) {
        LogMgr::LogError("没有ui节点 / logicUIWindow is null");
        return;
    }
    const auto outlet = [outlets](std::string_view name) {
        const auto found = std::ranges::find(outlets->OutletInfos, name, &UILuaOutlet::OutletInfo::Name);
        return found == outlets->OutletInfos.end() ? nullptr : &*found;
    };
    const auto find = [&](std::string_view name) -> SceneObject* {
        const UILuaOutlet::OutletInfo* info = outlet(name);
        return info ? engine::As<SceneObject>(info->Object.Get()) : nullptr;
    };
    const auto add = [&](SceneObject* object, std::string_view name) {
        auto* controller = object->GetComponent<ShowUIParticleController>();
        if (!controller) controller = object->AddComponent<ShowUIParticleController>();
        controller->canvas = logicUIWindow->GetComponentInParent<engine::Canvas>(true);
        // Looked up afresh on each call, because emplace_back may move the entries and leave an
        // earlier pointer dangling.
        UILuaOutlet::OutletInfo* info = outlet(name);
        if (!info) info = &outlets->OutletInfos.emplace_back();
        info->Name = name;
        info->ComponentType = ShowUIParticleController::typeName;
        info->Object = object;
    };
    SceneObject *icon = find("barIcon"), *root = find("uiRoot");
    if (icon && icon->Parent()) {
        SceneObject* point = FindOrMake(*icon->Parent(), "ShowEffectPoint");
        point->GetTransform()->SetLocalPosition({0, 260, 0});
        add(icon->Parent(), "showFilledEffect");
        add(point, "showEffectPoint");
    }
    if (root) add(FindOrMake(*root, "ShowEffectCompleted"), "showEffectCompleted");
}
