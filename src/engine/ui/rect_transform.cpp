/*
 * Works out each rectangle's size and local position from its anchors, pivot and offsets. Setters
 * store their values and mostly go through Refresh, which reads the parent's finished size, then
 * passes a change on to the children and to listening components. A local position set from
 * outside comes back through LocalPositionSet instead. The canvas is only marked here, for places
 * or for order.
 */
#include "engine/ui/rect_transform.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"

namespace engine {

void RectTransform::Describe(TypeBuilder<RectTransform>& type) {
    type.Fields<&RectTransform::anchorMin_, &RectTransform::anchorMax_, &RectTransform::pivot_,
                &RectTransform::anchoredPosition_, &RectTransform::sizeDelta_>(fieldReadOnly);
}

RectTransform* RectOf(const SceneObject* object) {
    return object ? As<RectTransform>(object->GetTransform()) : nullptr;
}

// Where the anchored position counts from, measured from the parent's pivot. In a parent 200 wide
// with its pivot at 0.5, anchors 0 and 1 and an own pivot of 0.25 give (0.25 - 0.5) * 200 = -50.
Vec2 RectTransform::AnchorPoint() const {
    const RectTransform* parent = Owner() ? RectOf(Owner()->Parent()) : nullptr;
    if (!parent) return {0, 0};
    return parent->size_ * (glm::mix(anchorMin_, anchorMax_, pivot_) - parent->pivot_);
}

void RectTransform::Refresh(bool childrenToo) {
    const RectTransform* parent = Owner() ? RectOf(Owner()->Parent()) : nullptr;
    const Vec2 size = (parent ? parent->size_ * (anchorMax_ - anchorMin_) : Vec2(0)) + sizeDelta_;
    const Vec3 place(AnchorPoint() + anchoredPosition_, LocalPosition().z);
    if (place != LocalPosition()) PlaceAt(place);
    const bool resized = size != size_;
    // Stored before the children are refreshed, as they read it. If only the place has changed,
    // they needn't be: they stand against this size and pivot.
    size_ = size;
    if (!resized && !childrenToo) return;
    Moved();
    if (resized && parent && parent->layout.groups > 0 && !layout.isBeingSized) MarkForLayout(*this);
    for (size_t i = 0; i < Owner()->Children().size();) {
        const SceneObject* child = Owner()->Children()[i];
        if (RectTransform* rect = RectOf(child)) rect->Refresh(false);
        // Its hooks may have changed the list. Coming by a child twice does nothing.
        if (i < Owner()->Children().size() && Owner()->Children()[i] == child) ++i;
    }
    if (!resized || !Owner()->IsInScene()) return;
    // By index, with the size read each time, because a listener may add or remove components.
    for (size_t i = 0; i < Owner()->Components().size(); ++i) {
        Component* component = Owner()->Components()[i];
        RectListener* listener = component->IsCreated() ? As<RectListener>(component) : nullptr;
        if (listener) component->CallGuarded([listener] { listener->RectChanged(); });
    }
}

void RectTransform::FieldsLoaded() {
    Super::FieldsLoaded();
    Refresh(true);
}

void RectTransform::LocalPositionSet() {
    // The inverse of the sum in Refresh, so that the next Refresh leaves the object where it was
    // put.
    anchoredPosition_ = Vec2(LocalPosition()) - AnchorPoint();
}

void RectTransform::ParentSet() {
    if (Canvas* canvas = canvas_.Get()) canvas->MarkOrderDirty();
    Refresh(false);
}

// Also when it is a plain object further up that has moved: the canvas it comes from must let go of it.
void RectTransform::ParentChanged() {
    if (Canvas* canvas = canvas_.Get()) canvas->MarkOrderDirty();
}

void RectTransform::Moved() {
    if (Canvas* canvas = canvas_.Get()) canvas->MarkPlacesDirty();
}

void RectTransform::ChildrenReordered() {
    if (Canvas* canvas = canvas_.Get()) canvas->MarkOrderDirty();
    if (layout.groups > 0) MarkForLayout(*this);
}

void RectTransform::SetAnchors(const Vec2& least, const Vec2& greatest) {
    anchorMin_ = least;
    anchorMax_ = greatest;
    Refresh(false);
}

void RectTransform::SetPivot(const Vec2& pivot) {
    if (pivot_ == pivot) return;
    pivot_ = pivot;
    Refresh(true);  // children stand against the rectangle's edges, which have moved against the pivot
}

void RectTransform::SetAnchoredPosition(const Vec2& position) {
    if (anchoredPosition_ == position) return;
    anchoredPosition_ = position;
    Refresh(false);
}

void RectTransform::SetAnchoredPosition3D(const Vec3& position) {
    anchoredPosition_ = position;
    PlaceAt(Vec3(AnchorPoint() + anchoredPosition_, position.z));
}

void RectTransform::SetSizeDelta(const Vec2& size) {
    if (sizeDelta_ == size) return;
    sizeDelta_ = size;
    Refresh(false);
}

void RectTransform::SetOffsets(const Vec2& least, const Vec2& greatest) {
    sizeDelta_ = greatest - least;
    anchoredPosition_ = least + sizeDelta_ * pivot_;
    Refresh(false);
}

void RectTransform::FillParent() {
    anchorMin_ = {0, 0};
    anchorMax_ = {1, 1};
    SetOffsets({0, 0}, {0, 0});
}

void RectTransform::SetSize(const Vec2& size) {
    // The anchors' share of the size stays the same, so the difference goes to sizeDelta_: at 180
    // with a delta of -20, asking for 150 gives -50.
    SetSizeDelta(sizeDelta_ + size - size_);
}

void RectTransform::SetSize(int axis, float size) {
    Vec2 whole = size_;
    whole[axis] = size;
    SetSize(whole);
}

// Both anchors go to one edge, so sizeDelta_ is the size itself. Upwards is positive, so insets
// from the top count down: inset 30, size 40 and pivot 0.5 give -50.
void RectTransform::SetInsetAndSize(int axis, float inset, float size) {
    const float edge = axis == 0 ? 0.0f : 1.0f;
    anchorMin_[axis] = anchorMax_[axis] = edge;
    sizeDelta_[axis] = size;
    anchoredPosition_[axis] = axis == 0 ? inset + size * pivot_[axis] : -inset - size * (1 - pivot_[axis]);
    Refresh(false);
}

std::array<Vec3, 4> RectTransform::LocalCorners() const {
    const Rect rect = LocalRect();
    return {Vec3(rect.x, rect.y, 0), Vec3(rect.x, rect.Top(), 0), Vec3(rect.Right(), rect.Top(), 0),
            Vec3(rect.Right(), rect.y, 0)};
}

std::array<Vec3, 4> RectTransform::WorldCorners() const {
    std::array<Vec3, 4> corners = LocalCorners();
    for (Vec3& corner : corners) corner = PointToWorld(corner);
    return corners;
}

}  // namespace engine
