/*
 * Keeps a flattened list of what lies below a canvas and derives from it the content to draw and
 * the areas where pointers may hit. Changes in the tree set dirty flags on the canvas that really
 * draws the element, which Drawn() finds; the work waits until Graphics(), Targets() or
 * UpdateContent() asks for it. A new order makes content and targets stale too, so the order is
 * looked at first. Root canvases on the screen are also scaled and placed to fit it, with the
 * factor of their scaler. Groups add alpha, locking and blocking of pointers, which GroupStateOf()
 * gathers upwards.
 */
#include "engine/ui/canvas.h"

#include <limits>

#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_content.h"
#include "engine/ui/graphic.h"
#include "engine/ui/mask.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_system.h"

namespace engine {

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.Fields<&Canvas::mode_, &Canvas::worldCamera_, &Canvas::planeDistance_, &Canvas::overrideSorting_,
                &Canvas::sortingLayer_, &Canvas::sortingOrder_>(fieldReadOnly);
}

// The object itself counts, so callers that want the canvas above pass the parent. A null object
// gives null, which ends the walks of GetRoot() and HasOwnOrder() at the top of the scene.
// Disabled canvases are passed over as if they weren't there.
Canvas* CanvasOf(const SceneObject* object) {
    for (const SceneObject* at = object; at; at = at->Parent()) {
        if (auto* canvas = at->GetComponent<Canvas>(); canvas && canvas->IsEnabled()) return canvas;
    }
    return nullptr;
}

// The order itself doesn't depend on the mode, but the targets do: world canvases skip the test
// for what is out of sight. Marking the order makes targets and content follow.
void Canvas::SetMode(Mode mode) {
    mode_ = mode;
    MarkOrderDirty();
    UiSystem::Get().OrderChanged();
}

// Mode and camera are read from the root, so whatever is set on a nested canvas has no say here.
Camera* Canvas::WorldCamera() const {
    const Canvas* root = GetRoot();
    return root->mode_ == Mode::Overlay ? nullptr : root->worldCamera_.Get();
}

void Canvas::SetWorldCamera(Camera* camera) {
    worldCamera_ = camera;
    UiSystem::Get().OrderChanged();
}

void Canvas::SetPlaneDistance(float distance) {
    planeDistance_ = distance;
}

void Canvas::SetOverrideSorting(bool overrides) {
    if (overrideSorting_ == overrides) return;
    // Drawn() gives different answers before and after the switch, hence the two calls. When a
    // nested canvas starts to override, the first call marks the canvas above, which loses these
    // graphics, and the second marks this one, which now draws them itself.
    Drawn()->MarkOrderDirty();
    overrideSorting_ = overrides;
    Drawn()->MarkOrderDirty();
    UiSystem::Get().OrderChanged();
}

void Canvas::SetSortingLayer(int layer) {
    sortingLayer_ = layer;
    UiSystem::Get().OrderChanged();
}

void Canvas::SetSortingOrder(int order) {
    sortingOrder_ = order;
    UiSystem::Get().OrderChanged();
}

Canvas* Canvas::GetRoot() const {
    auto* root = const_cast<Canvas*>(this);
    while (Canvas* above = CanvasOf(root->Owner()->Parent())) root = above;
    return root;
}

bool Canvas::HasOwnOrder() const {
    return overrideSorting_ || !CanvasOf(Owner()->Parent());
}

// The loop can't run into null: a canvas with none above it has its own order by definition, so
// the walk stops there at the latest.
Canvas* Canvas::Drawn() const {
    auto* canvas = const_cast<Canvas*>(this);
    while (!canvas->HasOwnOrder()) canvas = CanvasOf(canvas->Owner()->Parent());
    return canvas;
}

// Measured in the space of the root, so the camera's place doesn't matter. An element at exactly
// -1000 is already out of sight.
bool Canvas::IsInSight(const Transform& element) const {
    const Canvas* root = GetRoot();
    if (root->mode_ == Mode::World) return true;
    return root->GetTransform()->PointToLocal(element.Position()).z > outOfSight;
}

void Canvas::MarkOrderDirty() {
    // Its own list, too: it counts again when the canvas above goes.
    for (Canvas* canvas : {this, Drawn()})
        canvas->orderDirty_ = canvas->contentDirty_ = canvas->targetsDirty_ = true;
}

void Canvas::MarkContentDirty() {
    Drawn()->contentDirty_ = true;
}

// Vertices are stored in the space of the canvas, so a move makes the content stale as well as the
// targets. The order stays valid.
void Canvas::MarkPlacesDirty() {
    Canvas* drawn = Drawn();
    drawn->contentDirty_ = drawn->targetsDirty_ = true;
}

void Canvas::Enabled() {
    UiSystem::Get().Add(this);
    // What is below was part of the canvas above until now.
    if (Canvas* above = CanvasOf(Owner()->Parent())) above->MarkOrderDirty();
    orderDirty_ = contentDirty_ = targetsDirty_ = true;
}

void Canvas::Disabled() {
    UiSystem::Get().Remove(this);
    if (Canvas* above = CanvasOf(Owner()->Parent())) above->MarkOrderDirty();
    // The lists hold plain pointers to components that may go while the canvas is disabled, so
    // nothing is kept; Enabled() marks all of it for rebuilding.
    items_.clear();
    graphics_.clear();
    targets_.clear();
    // The numbers go on: what was uploaded under one of them isn't what comes next.
    content_ = {.version = content_.version};
}

void Canvas::ParentChanged() {
    if (!IsActiveAndEnabled()) return;
    MarkOrderDirty();
    UiSystem::Get().OrderChanged();
}

const std::vector<Graphic*>& Canvas::Graphics() {
    if (orderDirty_) RefreshItems();
    return graphics_;
}

void Canvas::RefreshItems() {
    items_.clear();
    graphics_.clear();
    Collect(*Owner());
    orderDirty_ = false;
    // Both are built from the lists just replaced. Targets() relies on this and therefore
    // refreshes the order before it looks at its own flag.
    contentDirty_ = targetsDirty_ = true;
}

const std::vector<Canvas::Target>& Canvas::Targets() {
    if (orderDirty_) RefreshItems();
    if (!targetsDirty_) return targets_;
    targetsDirty_ = false;
    targets_.clear();
    const Canvas& root = *GetRoot();
    const Matrix toCanvas = GetTransform()->WorldToLocal(), toRoot = root.GetTransform()->WorldToLocal();
    constexpr float everywhere = std::numeric_limits<float>::max();
    for (Graphic* graphic : graphics_) {
        const Matrix& world = graphic->GetTransform()->LocalToWorld();
        if (root.mode_ != Mode::World && (toRoot * world[3]).z <= outOfSight) continue;
        const Matrix place = toCanvas * world;
        const Rect rect = graphic->Rectangle()->LocalRect();
        const Vec2 middle = place * Vec4(rect.x + rect.width / 2, rect.y + rect.height / 2, 0, 1);
        // Half the size of the upright box around the turned rectangle, plus half a unit of margin
        // on each side. A graphic of 100 by 40 turned by 90 degrees gives (20.5, 50.5).
        const Vec2 half =
            (glm::abs(Vec2(place[0])) * rect.width + glm::abs(Vec2(place[1])) * rect.height) * 0.5f +
            Vec2(0.5f);
        // When an axis of the graphic leaves the plane of the canvas, a box at one depth says
        // nothing reliable about where a pointer meets it, so the bounds cover everything.
        // Starting at minus half of the greatest float keeps the right and top edges finite.
        const bool isTilted = std::fabs(place[0].z) + std::fabs(place[1].z) > 1e-4f;
        targets_.push_back({graphic,
                            isTilted ? Rect{-everywhere / 2, -everywhere / 2, everywhere, everywhere}
                                     : Rect{middle.x - half.x, middle.y - half.y, half.x * 2, half.y * 2},
                            place[3].z});
    }
    return targets_;
}

void Canvas::Collect(SceneObject& object) {
    if (!object.IsActiveInHierarchy()) return;
    Component *inner = nullptr, *group = nullptr, *clip = nullptr, *mask = nullptr;
    Graphic* graphic = nullptr;
    for (Component* component : object.Components()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* canvas = As<Canvas>(component)) {
            // Returns before anything is pushed, so begin and end items stay paired. The canvas
            // collecting itself isn't stopped by its own override; it becomes the first item, from
            // which the builder learns the innermost canvas.
            if (canvas != this && canvas->overrideSorting_) return;
            inner = canvas;
        }
        if (auto* found = As<Graphic>(component); found && !graphic) graphic = found;
        if (As<CanvasGroup>(component)) group = component;
        if (As<RectMask>(component)) clip = component;
        if (As<Mask>(component)) mask = component;
    }
    if (RectTransform* rect = RectOf(&object)) rect->canvas_ = this;
    if (inner) items_.push_back({Item::Kind::BeginCanvas, inner});
    if (group) items_.push_back({Item::Kind::BeginGroup, group});
    if (graphic) {
        items_.push_back({Item::Kind::Graphic, graphic});
        graphics_.push_back(graphic);
    }
    // The order of these pushes decides what acts on what: a group fades the graphic of its own
    // object, but a clip or mask on that object affects only its children. The end items below
    // come in reverse, as the builder keeps stacks.
    if (clip) items_.push_back({Item::Kind::BeginClip, clip});
    // Mask items carry the graphic, since its mesh is the shape of the mask. A mask without a
    // graphic has no effect.
    if (mask && graphic) items_.push_back({Item::Kind::BeginMask, graphic});
    for (SceneObject* child : object.Children()) Collect(*child);
    if (mask && graphic) items_.push_back({Item::Kind::EndMask, graphic});
    if (clip) items_.push_back({Item::Kind::EndClip, clip});
    if (group) items_.push_back({Item::Kind::EndGroup, group});
    if (inner) items_.push_back({Item::Kind::EndCanvas, inner});
}

void Canvas::UpdateContent() {
    if (orderDirty_) RefreshItems();
    if (!contentDirty_) return;
    contentDirty_ = false;
    CanvasContentBuilder(*this).Build();
    ++content_.version;
}

void Canvas::FitToScreen(const Vec2& wholeScreen) {
    // A nested canvas and one in the world keep the size and place that their transforms give
    // them.
    if (mode_ == Mode::World || !IsRoot()) return;
    const Camera* camera = WorldCamera();
    const Rect picture = camera ? camera->PixelRect() : Rect{0, 0, wholeScreen.x, wholeScreen.y};
    // At least one pixel each way, as the height is a divisor in FitToCamera().
    const Vec2 screen = glm::max(Vec2(picture.width, picture.height), Vec2(1));
    if (const auto* scaler = GetComponent<CanvasScaler>(); scaler && scaler->IsEnabled()) {
        scaleFactor_ = scaler->FactorFor(screen);
    }
    RectTransform* rect = RectOf(Owner());
    if (!rect) return;
    if (camera) {
        FitToCamera(screen, *camera);
    } else {
        // With a screen of 2560 by 1440 and a factor of 4/3 the canvas is 1920 by 1080 units,
        // scaled by 4/3 and centred at (1280, 720), so a world unit is a pixel. Scale and position
        // are written only when they differ.
        if (rect->LocalScale().x != scaleFactor_) rect->SetLocalScale(Vec3(scaleFactor_));
        rect->SetSize(screen / scaleFactor_);
        const Vec3 middle(screen * 0.5f, 0);
        if (rect->Position() != middle) rect->SetPosition(middle);
    }
}

void Canvas::FitToCamera(const Vec2& screen, const Camera& camera) {
    RectTransform* rect = RectOf(Owner());
    const float pixel = camera.HeightAt(planeDistance_) / screen.y;  // the world size of a pixel at the plane
    const Transform* eye = camera.GetTransform();
    // If the camera sees 10 units at the plane on 1000 pixels, a pixel is 0.01 units. With a
    // factor of 2 the scale is 0.02 and the canvas 500 units high, which fills the 10 again.
    const Vec3 scale(pixel * scaleFactor_);
    if (rect->LocalScale() != scale) rect->SetLocalScale(scale);
    rect->SetSize(screen / scaleFactor_);
    if (camera.Owner()->IsBelow(Owner())) return;  // it would run ahead for ever
    const Vec3 place = eye->Position() + eye->Forward() * planeDistance_;
    if (rect->Rotation() != eye->Rotation()) rect->SetRotation(eye->Rotation());
    if (rect->Position() != place) rect->SetPosition(place);
}

// --- Scaler and groups

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& type) {
    type.Fields<&CanvasScaler::referenceResolution_, &CanvasScaler::match_>();
}

float CanvasScaler::FactorFor(const Vec2& screen) const {
    if (referenceResolution_.x <= 0 || referenceResolution_.y <= 0 || screen.x <= 0 || screen.y <= 0)
        return 1;
    // A screen of 3840 by 540 against 1920 by 1080 gives ratios of 2 and 0.5; their logarithms are
    // 1 and -1, so a match of 0.5 yields a factor of 1.
    const Vec2 ratio = screen / referenceResolution_;
    // Between width and height on a logarithmic scale, so that twice as wide and half as high cancel out.
    return std::exp2(glm::mix(std::log2(ratio.x), std::log2(ratio.y), Clamp01(match_)));
}

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Fields<&CanvasGroup::alpha_, &CanvasGroup::interactable_>(fieldReadOnly)
        .Fields<&CanvasGroup::blocksRaycasts, &CanvasGroup::ignoreParentGroups>();
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    if (Canvas* canvas = CanvasOf(Owner())) canvas->MarkContentDirty();
}

void CanvasGroup::SetInteractable(bool interactable) {
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    // A group that isn't active needs no update now: Enabled() shows the locked state when it
    // comes back.
    if (IsActiveAndEnabled()) ShowInteractable();
}

void CanvasGroup::ShowInteractable() {
    Owner()->ForEachComponent<Selectable>([](Selectable* control) { control->ShowState(false); });
}

void CanvasGroup::Enabled() {
    // A group is a pair of items in the canvas's list, so coming or going changes the order and
    // not just the colours.
    if (Canvas* canvas = CanvasOf(Owner())) canvas->MarkOrderDirty();
    if (!interactable_) ShowInteractable();
}

void CanvasGroup::Disabled() {
    if (Canvas* canvas = CanvasOf(Owner())) canvas->MarkOrderDirty();
    if (!interactable_) ShowInteractable();
}

GroupState GroupStateOf(const SceneObject* object) {
    GroupState state;
    for (const SceneObject* at = object; at; at = at->Parent()) {
        const auto* group = at->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        state.alpha *= group->Alpha();
        state.interactable = state.interactable && group->Interactable();
        state.blocksRaycasts = state.blocksRaycasts && group->blocksRaycasts;
        // The group that ignores its parents still counts itself; only those above it are left
        // out. Without it, two nested groups of alpha 0.5 give 0.25.
        if (group->ignoreParentGroups) break;
    }
    return state;
}

}  // namespace engine
