/*
 * Keeps a piece of HUD at the screen point above its target, while a Lua script fills it.
 * SetTargetUID has to come before OnOpen, since it finds the proxy and the head offset that the
 * script call and every later frame rely on. CustomLateUpdate then counts down a set lifetime,
 * hides the content while the entity is spawning and otherwise lets Place move it. Showing and
 * hiding switch subNode alone. OnClose wipes target, offsets and flags but keeps the script table,
 * so the same node can serve another entity.
 */
#include "hud/nodes/hud_node.h"

#include "appearance/assembly/appearance_xx_com.h"
#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/log.h"
#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/physics/collider.h"
#include "engine/platform/window.h"
#include "engine/ui/screen_points.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/actor.h"
#include "entity/model/drop_item.h"
#include "entity/model/role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "hud/nodes/hud_node_manager.h"
#include "ui/scripts/component_script.h"
#include "ui/ui_manager.h"
#include "ui/window/ui_bridge.h"

using engine::Vec2;
using engine::Vec3;

namespace TarnGame {

void HudNode::Describe(engine::TypeBuilder<HudNode>& type) {
    type.Fields<&HudNode::LuaScriptName, &HudNode::subNode, &HudNode::rectTransform,
                &HudNode::cachedComponets, &HudNode::spacePixels>();
}

// --- Its script

std::string HudNode::UILuaPath() const {
    return engine::Format("Refactoring/UI/{0}/{1}Ctrl", UIBridge::GetFloderName(LuaScriptName),
                          LuaScriptName);
}

void HudNode::Created() {
    CheckInitScript();
}

void HudNode::CheckInitScript() {
    if (_luaTable) return;
    CallGuarded(
        [this] { StartComponentScript(_luaTable, UILuaPath(), LuaScriptName, *this, &cachedComponets); });
}

template <class... Args>
void HudNode::CallScript(std::string_view function, bool isRequired, const Args&... args) {
    if (!_luaTable) return;
    const auto found = _luaTable.Get<engine::script::Function>(function);
    if (found) {
        engine::CallGuarded(function, [&] { found.Call(_luaTable, args...); });
    } else if (isRequired) {
        LogMgr::LogErrorFormat("Must have {0} function - {1}", function, LuaScriptName);
    }
}

// The first nodes are made before the cameras have loaded.
void HudNode::OnOpen() {
    // Both cameras are asked for at every opening, as a node made early has none. One that still
    // lacks either is removed by its first CustomLateUpdate.
    if (PlayerCameraControl* player = CameraManager::Instance()->PlayerCamera())
        playCamera = player->Camera();
    uiCamera = UIManager::Instance()->UICamera();
    // Reset before the script runs, so that a RemoveSelf called from its OnOpen keeps its
    // countdown.
    destroyByLife = false;
    life = 0;
    CallScript("OnOpen", true, target_uid);
    const auto* actorProxy = dynamic_cast<const ActorProxy*>(TargetProxy());
    if (!actorProxy) return SetHudNodeVisibleAfterOptimized(false);
    // Under the limit of visible roles the boards of roles and their pets go, too.
    const Actor* shown = actorProxy->Actor();
    if (shown && !shown->IsVisibleAfterOptimized()) SetHudNodeVisibleAfterOptimized(false);
}

void HudNode::OnClose() {
    CancelCalls();
    // The target is dropped before the script's OnClose, so a refresh called from there does
    // nothing.
    ReleaseData();
    ShowContent(false);
    CallScript("OnClose", true);
}

void HudNode::OnRefresh(int tag) {
    if (targetProxy) CallScript("OnRefresh", false, tag);
}

void HudNode::SetHudNodeVisibleAfterOptimized(bool visible) {
    if (targetProxy) CallScript("SetHudNodeVisibleAfterOptimized", false, visible);
}

// --- Whom it follows

void HudNode::SetTargetUID(uint32_t uid) {
    target_uid = uid;
    targetProxy = EntityManager::Instance()->FindProxy(uid);
    headOffset = Vec3(0);
    if (targetProxy) targetProxy->OccupyHud(this);
    ResetPosition();
}

// The glide starts from the former goal, not from where an unfinished glide has got to. Going from
// a height of 2 to 3 with frames of 0.02 s, Place moves a fifth of the rest each time: 2.2, then
// 2.36.
void HudNode::SetHeadOffset(Vec3 offset) {
    oldHeadOffset = headOffset;
    headOffset = offset;
}

void HudNode::ReleaseData() {
    targetProxy = nullptr;
    headOffset = oldHeadOffset = Vec3(0);
    target_uid = 0;
    life = 0;
    inSpawnShowing = destroyByLife = hideExecuted = false;
}

// Above the head as the model has it, or else above its collider.
void HudNode::ResetPosition() {
    if (!targetProxy) return;
    const auto put = [this](Vec3 offset) { headOffset = oldHeadOffset = offset; };
    const engine::Collider* collider = targetProxy->GetCollider();
    // Extents are half the size: 0.9 gives a height of 1.8, and the gap of 0.2 puts the node at
    // 2.0.
    const float height = collider ? collider->WorldBounds().extents.y * 2 + 0.2f : 0;
    Entity* entity = targetProxy->GetEntity();
    if (!entity || !entity->AppXXCom()) {
        if (!dynamic_cast<DropItemProxy*>(TargetProxy())) {
            headOffset = Vec3(0);
        } else if (collider) {
            put({0, height, 0});
        }
    } else if (const engine::Transform* head = entity->AppXXCom()->HeadNubTransform()) {
        const Vec3 offset = head->Position() - targetProxy->GetTransform()->Position();
        // A head no higher than the entity's origin gives no usable height, so the offset stays as
        // it was.
        if (offset.y <= 0) return;
        // A living target takes only the height, which keeps the node from swaying with the head:
        // 1.7 becomes 2.0. A dead one keeps the sideways part too, so the node hangs over the head
        // and not over the origin.
        put(entity->IsDead() ? offset + Vec3(0, 0.3f, 0) : Vec3(0, offset.y + 0.3f, 0));
    } else if (collider) {
        put({0, height, 0});
    } else if (dynamic_cast<Role*>(entity)) {
        put({0, 2, 0});
    }
}

void HudNode::ShowContent(bool show) {
    if (subNode && subNode->IsActive() != show) subNode->SetActive(show);
}

void HudNode::PreUpdateVisible() {
    Entity* entity = targetProxy ? targetProxy->GetEntity() : nullptr;
    if (entity) ShowContent(entity->IsVisible());
}

// --- Its end

void HudNode::RemoveSelf(float seconds) {
    if (seconds <= 0) return RemoveSelfImmediate();
    life = seconds;
    destroyByLife = true;
}

void HudNode::RemoveSelfImmediate() {
    // The flag stops a second call while the first is still hiding the node. ReleaseData clears it
    // on the way, which lets the node be removed again after its next opening.
    if (!std::exchange(hideExecuted, true)) HudNodeManager::Instance()->HideHudNode(this);
}

void HudNode::HideWindowByTransforming(bool hide) {
    if (rectTransform) {
        // Only the depth changes. With x and y kept, lastPositon still matches the real place when
        // the node is used again.
        rectTransform->SetAnchoredPosition3D({rectTransform->AnchoredPosition(), hide ? -5000.0f : 0.0f});
    }
}

// --- Each frame

void HudNode::CustomLateUpdate() {
    if (!playCamera || !uiCamera) return RemoveSelfImmediate();
    if (!targetProxy) return;
    if (destroyByLife) {
        // Time runs during the spawn as well, but not without a target. After RemoveSelf(2),
        // frames of 0.5 s remove the node in the fourth.
        life -= engine::Time::Delta();
        if (life <= 0) return RemoveSelfImmediate();
    }
    Entity* entity = targetProxy->GetEntity();
    if (entity && entity->IsSpawnShowing()) {
        inSpawnShowing = true;
        return ShowContent(false);
    }
    // The first frame after the spawn measures the head anew, since the pose may have changed
    // since SetTargetUID.
    if (std::exchange(inSpawnShowing, false)) ResetPosition();
    if (targetProxy->Visible() && targetProxy->HudNodeVisible()) {
        Place();
    } else {
        ShowContent(false);
    }
}

void HudNode::Place() {
    oldHeadOffset = engine::Lerp(oldHeadOffset, headOffset, 10 * engine::Time::Delta());
    const Vec3 screen =
        playCamera->WorldToScreenPoint(targetProxy->GetTransform()->Position() + oldHeadOffset);
    const Vec2 size = engine::Window::Size();
    // The depth test is needed because a point behind the camera can still give x and y within the
    // window.
    const bool isInSight =
        screen.z > 0 && screen.x >= 0 && screen.x <= size.x && screen.y >= 0 && screen.y <= size.y;
    if (!isInSight) return ShowContent(false);
    const auto* area = rectTransform ? engine::RectOf(Owner()->Parent()) : nullptr;
    const auto place = area ? engine::ScreenToLocalPoint(*area, Vec2(screen), uiCamera.Get()) : std::nullopt;
    // Compared with the last place written, not with the last frame, so slow drift adds up: at 1
    // pixel a frame and a limit of 3, the node moves on the fourth.
    if (place && (std::abs(place->x - lastPositon.x) > spacePixels ||
                  std::abs(place->y - lastPositon.y) > spacePixels)) {
        rectTransform->SetAnchoredPosition(*place);
        lastPositon = *place;
    }
    Entity* entity = targetProxy->GetEntity();
    ShowContent(!entity || entity->IsVisible());
}

}  // namespace TarnGame
