#pragma once
// The transform of everything in a window: a rectangle laid out against its parent's. The anchors are shares
// of the parent's rectangle; where they coincide, the rectangle has the size `sizeDelta` and its pivot stands
// at `anchoredPosition` from the anchor; where they are apart, it stretches with the parent. Rectangles are
// up to date at any time: a change runs down the tree at once and tells the components of every rectangle
// whose size changed (RectChanged). Setting the local or world position moves the anchored position along.

#include <array>

#include "engine/scene/transform.h"

namespace engine {

class Canvas;

// For components that follow from their object's rectangle.
class RectListener {
  public:
    virtual void RectChanged() = 0;  // it has another size

  protected:
    ~RectListener() = default;
};

class RectTransform : public Transform {
    TARN_TYPE(RectTransform, Transform, "RectTransform")
  public:
    static void Describe(TypeBuilder<RectTransform>& type);

    const Vec2& AnchorMin() const { return anchorMin_; }
    const Vec2& AnchorMax() const { return anchorMax_; }
    const Vec2& Pivot() const { return pivot_; }
    const Vec2& AnchoredPosition() const { return anchoredPosition_; }
    Vec3 AnchoredPosition3D() const { return Vec3(anchoredPosition_, LocalPosition().z); }
    const Vec2& SizeDelta() const { return sizeDelta_; }
    void SetAnchorMin(const Vec2& anchor) { SetAnchors(anchor, anchorMax_); }
    void SetAnchorMax(const Vec2& anchor) { SetAnchors(anchorMin_, anchor); }
    void SetAnchors(const Vec2& least, const Vec2& greatest);
    void SetPivot(const Vec2& pivot);
    void SetAnchoredPosition(const Vec2& position);
    void SetAnchoredPosition3D(const Vec3& position);
    void SetSizeDelta(const Vec2& size);

    // The corners against the anchors' corners.
    Vec2 OffsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
    Vec2 OffsetMax() const { return anchoredPosition_ + sizeDelta_ * (Vec2(1) - pivot_); }
    void SetOffsetMin(const Vec2& offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(const Vec2& offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(const Vec2& least, const Vec2& greatest);
    void FillParent();  // stretched over the whole parent, without a border

    const Vec2& Size() const { return size_; }
    void SetSize(const Vec2& size);  // whatever the anchors are
    void SetSize(int axis, float size);
    // Places it from the parent's left (axis 0) or top (axis 1) edge, as layout groups do.
    void SetInsetAndSize(int axis, float inset, float size);

    // What the layout keeps here. Groups place their children, fitters their own object; a size that the layout
    // itself gives is no reason to lay out again.
    struct LayoutPart {
        uint8_t groups = 0, fitters = 0;  // that are on
        bool isBeingSized = false;
    };
    LayoutPart layout;

    Rect LocalRect() const {
        return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y};
    }                                          // from the pivot
    std::array<Vec3, 4> LocalCorners() const;  // bottom left, top left, top right, bottom right
    std::array<Vec3, 4> WorldCorners() const;

    void FieldsLoaded() override;
    void ParentChanged() override;

  protected:
    void LocalPositionSet() override;
    void ParentSet() override;
    void Moved() override;
    void ChildrenReordered() override;  // also when one has joined, left or been switched

  private:
    friend class Canvas;

    void Refresh(bool childrenToo);
    Vec2 AnchorPoint() const;

    Vec2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f};
    Vec2 anchoredPosition_{0, 0}, sizeDelta_{100, 100};
    Vec2 size_{100, 100};
    Ref<Canvas> canvas_;  // whose content it is part of; set when that is put together
};

// The object's rectangle, or null for one with a plain transform.
RectTransform* RectOf(const SceneObject* object);

}  // namespace engine
