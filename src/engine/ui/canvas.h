#pragma once
// The root of a tree of user interface: it decides where the tree is drawn and in which order. An overlay
// canvas covers the screen, one world unit a pixel; a camera canvas stands before its camera at the plane
// distance and fills the picture, or stays in place when it carries that camera itself; a world canvas stays
// where its transform puts it. Within a canvas the hierarchy is the order: later siblings and children lie in
// front. A canvas inside another one belongs to it, unless it overrides the sorting order.

#include <memory>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/scene/component.h"
#include "engine/text/ui_mesh.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class Material;
class Texture;

// A vertex as it is drawn: in the space of the canvas, with the number of its texture within the batch.
struct UiDrawVertex {
    Vec3 position;
    Color32 color;
    Vec2 uv;
    float texture;  // -1: none
};

// What one draw call covers.
struct UiBatch {
    static constexpr int mostTextures = 8;

    enum class Stencil : uint8_t { None, Test, Push, Pop };

    Ref<Canvas> canvas;  // the innermost; cameras that don't see its layer leave the batch out
    std::shared_ptr<Material> material;  // none: the default one
    std::array<std::shared_ptr<Texture>, mostTextures> textures;
    int textureCount = 0;
    bool isPremultiplied = false;  // as what cameras have drawn is; its vertices are, too
    bool isClipped = false;
    Rect clip;  // in the space of the canvas
    Stencil stencil = Stencil::None;
    uint8_t stencilDepth = 0;
    uint32_t firstIndex = 0, indexCount = 0;
};

class Canvas : public Component {
    TARN_TYPE(Canvas, Component, "Canvas")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<Canvas>& type);

    TARN_CLASS_ENUM(Mode, uint8_t, Overlay, Camera, World)

    Mode GetMode() const { return mode_; }
    void SetMode(Mode mode);
    Camera* WorldCamera() const;  // null for overlays
    void SetWorldCamera(Camera* camera);
    float PlaneDistance() const { return planeDistance_; }
    void SetPlaneDistance(float distance);
    bool OverridesSorting() const { return overrideSorting_; }
    void SetOverrideSorting(bool overrides);
    int SortingOrder() const { return sortingOrder_; }
    void SetSortingOrder(int order);
    int SortingLayer() const { return sortingLayer_; }  // goes before the order
    void SetSortingLayer(int layer);

    bool IsRoot() const { return GetRoot() == this; }
    Canvas* GetRoot() const;
    Canvas* Drawn() const;  // itself, or the canvas above that it is drawn as part of
    // Pixels per unit. Set by a CanvasScaler, else 1.
    float ScaleFactor() const { return scaleFactor_; }

    // What the drawing step reads. `Version` changes with the content.
    struct Content {
        std::vector<UiDrawVertex> vertices;
        std::vector<uint32_t> indices;
        std::vector<UiBatch> batches;
        uint32_t version = 0;
    };
    const Content& GetContent() const { return content_; }
    // Windows are put away by moving them far towards the viewer: what stands nearer than this before a
    // canvas on the screen is neither drawn nor touched, wherever its camera is.
    static constexpr float outOfSight = -1000;
    bool IsInSight(const Transform& element) const;
    // The graphics of this canvas, back to front; those of canvases with an order of their own are theirs.
    const std::vector<Graphic*>& Graphics();
    // Where pointers may find its graphics, back to front; without those that are out of sight.
    struct Target {
        Graphic* graphic;
        Rect bounds;  // in the space of the canvas, at that depth; a little too large rather than too small
        float depth;
    };
    const std::vector<Target>& Targets();

    void MarkOrderDirty();    // something joined, left or changed places
    void MarkContentDirty();  // a mesh or colour changed
    void MarkPlacesDirty();   // something moved or has another size

    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override;

  private:
    friend class UiSystem;
    friend class CanvasContentBuilder;

    bool HasOwnOrder() const;  // else it is drawn as part of the canvas above it
    void RefreshItems();
    void FitToScreen(const Vec2& screen);
    void FitToCamera(const Vec2& screen, const Camera& camera);
    void UpdateContent();

    Ref<Camera> worldCamera_;
    float planeDistance_ = 100;
    float scaleFactor_ = 1;
    int sortingLayer_ = 0, sortingOrder_ = 0;
    Mode mode_ = Mode::Overlay;
    bool overrideSorting_ = false;
    bool orderDirty_ = true;
    bool contentDirty_ = true;
    bool targetsDirty_ = true;

    // The tree below, flattened: graphics back to front, between the begin and end of what acts on them.
    struct Item {
        enum class Kind : uint8_t {
            Graphic,
            BeginCanvas,
            EndCanvas,
            BeginGroup,
            EndGroup,
            BeginClip,
            EndClip,
            BeginMask,
            EndMask
        };
        Kind kind;
        Component* component;
    };
    void Collect(SceneObject& object);
    std::vector<Item> items_;
    std::vector<Graphic*> graphics_;
    std::vector<Target> targets_;
    Content content_;
};

// The nearest canvas on the object or above it.
Canvas* CanvasOf(const SceneObject* object);

// Fits the canvas on its object to screens of any size: the reference resolution is what windows are designed
// for.
class CanvasScaler : public Component {
    TARN_TYPE(CanvasScaler, Component, "CanvasScaler")
  public:
    static void Describe(TypeBuilder<CanvasScaler>& type);

    const Vec2& ReferenceResolution() const { return referenceResolution_; }
    void SetReferenceResolution(const Vec2& resolution) { referenceResolution_ = resolution; }
    float Match() const { return match_; }  // 0: the width fits, 1: the height fits
    void SetMatch(float match) { match_ = match; }
    float FactorFor(const Vec2& screen) const;

  private:
    Vec2 referenceResolution_{1920, 1080};
    float match_ = 0;
};

// Fades, locks or makes permeable everything below its object.
class CanvasGroup : public Component {
    TARN_TYPE(CanvasGroup, Component, "CanvasGroup")
  public:
    static void Describe(TypeBuilder<CanvasGroup>& type);

    float Alpha() const { return alpha_; }
    void SetAlpha(float alpha);
    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable);  // the controls below show it
    bool blocksRaycasts = true;
    bool ignoreParentGroups = false;

    void Enabled() override;
    void Disabled() override;

  private:
    void ShowInteractable();

    float alpha_ = 1;
    bool interactable_ = true;
};

// What all groups above an object say together.
struct GroupState {
    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;
};
GroupState GroupStateOf(const SceneObject* object);

}  // namespace engine
