/*
 * Keeps markers on the canvas over things in the world. SetTarget measures the target's collider
 * and keeps a point above or on it; each step then tests that point against the game camera's
 * view, projects it to pixels and turns these into a place for the marker. All three kinds hold
 * the target as a MarkedPlace, which reads as null once the body has another owner, and that ends
 * the marker: two give themselves back through HandleHudDestroy, the third switches its object
 * off. The rest sorts siblings by depth and fills an image from a slider.
 */
#include "hud/parts/follow_marker.h"

#include <algorithm>
#include <limits>

#include "camera/camera_man.h"
#include "camera/camera_manager.h"
#include "core/log.h"
#include "engine/gfx/camera.h"
#include "engine/physics/collider.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/screen_points.h"
#include "engine/ui/slider.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"
#include "ui/ui_manager.h"

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr Vec2 hidePlace{-10000, -10000};

engine::Camera* GameCamera() {
    const CameraMan* camera = CameraManager::Instance()->GetCamera(CameraName::Default);
    return camera ? camera->GetComponent<engine::Camera>() : nullptr;
}

// Viewport coordinates run from 0 to 1 across the screen, so (0.5, 0.5, 12) lies in its middle, 12
// units ahead. z is tested too, because a point behind the camera can still project to x and y in
// that range. Without a camera nothing is in view, so a caller may use its camera after a true
// answer.
bool IsInView(const engine::Camera* camera, Vec3 point, float farthest) {
    if (!camera) return false;
    const Vec3 seen = camera->WorldToViewportPoint(point);
    return seen.z > 0 && seen.x >= 0 && seen.x <= 1 && seen.y >= 0 && seen.y <= 1 &&
           engine::Distance(camera->GetTransform()->Position(), point) <= farthest;
}

float HeightOf(const engine::Collider& collider) {
    return collider.WorldBounds().extents.y * 2;
}

uint32_t OwnerOf(EntityProxy* body) {
    const Entity* entity = body ? body->GetEntity() : nullptr;
    return entity ? entity->UID : 0;
}

}  // namespace

MarkedPlace& MarkedPlace::operator=(engine::Transform* place) {
    place_ = place;
    body_ = place ? place->Owner()->GetComponentInParent<EntityProxy>(true) : nullptr;
    uid_ = OwnerOf(body_.Get());
    return *this;
}

// Compares the present owner with the one noted when the place was set. If that was 41 and the
// body now belongs to 57, or to nobody (0), the result is null although the transform still
// exists. A place with no EntityProxy above it gives 0 both times and is followed as long as it
// exists.
engine::Transform* MarkedPlace::Get() const {
    return OwnerOf(body_.Get()) == uid_ ? place_.Get() : nullptr;
}

// --- Over the head

void HudNode::Describe(engine::TypeBuilder<HudNode>& type) {
    type.Fields<&HudNode::content, &HudNode::offset, &HudNode::spacePixels>();
}

void HudNode::Created() {
    uiCamera = UIManager::Instance()->UICamera();
    playCamera = GameCamera();
}

engine::RectTransform* HudNode::Rect() const {
    return dynamic_cast<engine::RectTransform*>(GetTransform());
}

void HudNode::SetLuaState(engine::script::Table obj, engine::script::Function func) {
    luaController = std::move(obj);
    luaDesfunc = std::move(func);
}

void HudNode::Park() {
    if (Rect()) Rect()->SetAnchoredPosition(hidePlace);
    lastPositon = hidePlace;  // so that it comes back even to where it was
}

void HudNode::SetVisible(bool visible) {
    if (content) content->Owner()->SetActive(visible);
}

// Without a target or a root it ends at once through ClearUp, which also tells the script. The
// height is taken here only, so a later change of the collider isn't followed. It is parked before
// it is made visible, or it would show at its former place until the next CustomLateUpdate.
void HudNode::SetTarget(engine::Transform* tar, engine::RectTransform* rootRecttf) {
    target = tar;
    rootRectTrans = rootRecttf;
    if (!tar || !rootRecttf) return ClearUp();
    constexpr std::string_view creature = "CreatureProxy_";
    Owner()->name = tar->Owner()->name;
    const size_t at = Owner()->name.find(creature);
    // "CreatureProxy_12" becomes "HudHead_12"; other names are taken over unchanged.
    if (at != std::string::npos) Owner()->name.replace(at, creature.size(), "HudHead_");
    const auto* collider = tar->GetComponent<engine::Collider>();
    if (!collider) LogMgr::LogWarning("traget transform not collider :" + tar->Owner()->name);
    HeadTopPos = {0, collider ? HeightOf(*collider) : 2, 0};
    Park();
    GetTransform()->SetLocalScale(Vec3(1));
    SetVisible(true);
}

bool HudNode::IsCanSee(Vec3 pos) const {
    return IsInView(playCamera.Get(), pos, playCamera ? playCamera->farClip / 2 : 0);
}

void HudNode::CustomLateUpdate() {
    if (!target || !playCamera || !uiCamera || !rootRectTrans) return ClearUp();
    const Vec3 head = target->Position() + HeadTopPos;
    const bool isSeen = IsCanSee(head);
    SetVisible(isSeen);
    if (!isSeen) return Park();
    // The offset is added after the projection, so it stays the same number of pixels at every
    // distance.
    const Vec2 screen = Vec2(playCamera->WorldToScreenPoint(head)) + offset;
    if (screen == lastPositon) return;
    const auto place = engine::ScreenToLocalPoint(*rootRectTrans, screen, uiCamera.Get());
    if (place && Rect()) Rect()->SetAnchoredPosition(*place);
    lastPositon = screen;
}

// Both handles are emptied before the call, so the script hears of the end once for each
// SetLuaState, and a new state that it sets during the call isn't wiped afterwards.
void HudNode::ClearUp() {
    HandleHudDestroy();
    const auto controller = std::exchange(luaController, {});
    const auto tell = std::exchange(luaDesfunc, {});
    if (controller && tell) engine::CallGuarded("ClearUp", [&] { tell.Call(controller); });
}

// --- On the body

void HudTargetNode::Describe(engine::TypeBuilder<HudTargetNode>& type) {
    type.Fields<&HudTargetNode::node, &HudTargetNode::updateDis, &HudTargetNode::playCamera>();
}

void HudTargetNode::Created() {
    uiCamera = UIManager::Instance()->UICamera();
    // Unlike the one over the head, this marker keeps a camera that was already set in its field.
    if (!playCamera) playCamera = GameCamera();
}

// A target without a collider is refused here, with no height to fall back on. The visible part
// stays off until CustomLateUpdate has found the point in view.
void HudTargetNode::SetTarget(engine::Transform* tar) {
    target = tar;
    const auto* collider = tar ? tar->GetComponent<engine::Collider>() : nullptr;
    if (!collider) return HandleHudDestroy();
    lastPositon = Vec2(0);
    localFixedPos = {0, HeightOf(*collider) * tar->LocalScale().y, 0};
    if (node) node->SetActive(false);
}

bool HudTargetNode::IsCanSee(Vec3 pos) const {
    return IsInView(playCamera.Get(), pos, playCamera ? playCamera->farClip : 0);
}

void HudTargetNode::CustomLateUpdate() {
    if (!target || !playCamera || !uiCamera) return HandleHudDestroy();
    const Vec3 point = target->Position() + localFixedPos;
    const bool isSeen = IsCanSee(point);
    if (node) node->SetActive(isSeen);
    const Vec2 screen(playCamera->WorldToScreenPoint(point));
    // lastPositon is where the marker was last placed, not where the target was last frame, so
    // slow moves add up. With updateDis 1, a drift from (100, 100) to (100.6, 100.6) is 0.85
    // pixels and is left out; at (101.2, 101.2) it is 1.7 and the marker moves.
    if (!isSeen || engine::Length(screen - lastPositon) <= updateDis) return;
    const auto* rect = dynamic_cast<const engine::RectTransform*>(GetTransform());
    const auto place = rect ? engine::ScreenToWorldPoint(*rect, screen, uiCamera.Get()) : std::nullopt;
    if (place) GetTransform()->SetPosition(*place);
    GetTransform()->SetLocalScale(Vec3(1));
    lastPositon = screen;
}

// --- On the selected enemy

void SelEnemyController::Describe(engine::TypeBuilder<SelEnemyController>& type) {
    type.Fields<&SelEnemyController::offset, &SelEnemyController::image1, &SelEnemyController::image2>();
}

void SelEnemyController::Started() {
    tarCam = engine::Camera::Main();
}

void SelEnemyController::SetTarget(engine::Transform* tar) {
    target = tar;
    // Switched on here because an object that is off gets no Update and couldn't wake itself;
    // Update switches it off when the target is lost.
    Owner()->SetActive(tar);
    const auto* collider = tar ? tar->GetComponent<engine::Collider>() : nullptr;
    if (tar) offset = {0, collider ? HeightOf(*collider) * tar->LocalScale().y / 2 : 1, 0};
}

bool SelEnemyController::IsCanSee(Vec3 pos) const {
    return IsInView(tarCam.Get(), pos, std::numeric_limits<float>::infinity());
}

void SelEnemyController::Update() {
    if (!target) return Owner()->SetActive(false);
    const Vec3 point = target->Position() + offset;
    const bool isSeen = IsCanSee(point);
    if (isSeen) {
        const Vec2 screen(tarCam->WorldToScreenPoint(point));
        const engine::Canvas* canvas = engine::CanvasOf(Owner());
        const engine::Camera* uiCamera = canvas ? canvas->WorldCamera() : nullptr;
        const auto* rect = dynamic_cast<const engine::RectTransform*>(GetTransform());
        // Without a canvas camera, or on an object without a rect, the pixels themselves serve as
        // the position.
        const auto place = rect && uiCamera ? engine::ScreenToWorldPoint(*rect, screen, uiCamera)
                                            : std::optional(Vec3(screen, 0));
        if (place) GetTransform()->SetPosition(*place);
        GetTransform()->SetLocalScale(Vec3(1));
    }
    // Only the images go off while the enemy is out of view. With the whole object off, Update
    // would stop and they would never come back.
    for (const auto& image : {image1, image2}) {
        if (image) image->Owner()->SetActive(isSeen);
    }
}

// --- Parts

void HudNodeSort::Update() {
    const auto depth = [](const engine::SceneObject* object) { return object->GetTransform()->Position().z; };
    const auto isFirst = [&](const auto* a, const auto* b) { return depth(a) < depth(b); };
    const auto children = Owner()->Children();
    // Runs each frame, so an order that already holds costs just this check.
    if (std::is_sorted(children.begin(), children.end(), isFirst)) return;
    // Sorted in a copy, since SetSiblingIndex changes the children themselves. Indices are given
    // from 0 up, so a later move doesn't disturb those already placed, and the stable sort keeps
    // nodes of equal depth from swapping.
    std::vector<engine::SceneObject*> nodes(children.begin(), children.end());
    std::stable_sort(nodes.begin(), nodes.end(), isFirst);
    for (size_t i = 0; i < nodes.size(); ++i) nodes[i]->SetSiblingIndex(static_cast<int>(i));
}

void GetItemUtil::Describe(engine::TypeBuilder<GetItemUtil>& type) {
    type.Fields<&GetItemUtil::target, &GetItemUtil::isHigh>();
}

void HeadFollowSlider::Describe(engine::TypeBuilder<HeadFollowSlider>& type) {
    type.Fields<&HeadFollowSlider::bar, &HeadFollowSlider::maxSize>();
}

void HeadFollowSlider::Started() {
    if (bar) bar->onValueChanged.Add(this, [this](float) { ChangeFillAmount(); });
    // The slider reports changes only, so the value it starts with has to be fetched.
    ChangeFillAmount();
}

// With maxSize 0.1 a slider at 0.05 fills half of the image, and anything from 0.1 on fills it
// all. A maxSize of 0 would divide by zero and leaves the image alone.
void HeadFollowSlider::ChangeFillAmount() {
    auto* image = GetComponent<engine::Image>();
    if (bar && image && maxSize > 0) image->SetFillAmount(std::min(bar->Value() / maxSize, 1.0f));
}
