#pragma once
// Base of everything visible in a window: images, texts and graphics that build their own mesh. Meshes are
// rebuilt once a frame, after layout, and only where something changed; whoever changes what a mesh is made
// of marks it.

#include <memory>

#include "engine/scene/component.h"
#include "engine/text/ui_mesh.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class Camera;
class Canvas;
class Material;
class Texture;

class Graphic : public Component, public RectListener {
    TARN_TYPE(Graphic, Component, "Graphic")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<Graphic>& type);

    const engine::Color& GetColor() const { return color_; }
    void SetColor(const engine::Color& color);
    const std::shared_ptr<Material>& GetMaterial() const { return material_; }  // none: the default one
    void SetMaterial(std::shared_ptr<Material> material);
    bool raycastTarget = true;

    // Fades without touching the colour, as buttons do; the present value multiplies the colour's own alpha.
    void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale = false);
    void CrossFadeColor(const engine::Color& color, float seconds, bool ignoreTimeScale = false);
    const engine::Color& Tint() const { return tint_; }

    // Also before it is first shown.
    RectTransform* Rectangle() const { return rect_ ? rect_ : RectOf(Owner()); }
    Canvas* GetCanvas() const;  // the nearest above; null outside of any
    // How many pixels of the screen one unit of the canvas covers.
    float PixelsPerUnit() const;

    // Overrides may add to them; they run at once when something changes, and call the base.
    virtual void MarkVerticesDirty();
    virtual void MarkLayoutDirty();
    void MarkAllDirty() {
        MarkVerticesDirty();
        MarkLayoutDirty();
    }

    virtual void FillMesh(UiMesh& mesh);  // the whole rectangle in its colour
    virtual std::shared_ptr<Texture> MainTexture() const { return nullptr; }
    // Whether a pointer at that place of the screen, inside the rectangle, hits it: for shaped buttons.
    virtual bool IsHitAt(const Vec2& screenPoint, const Camera* camera) const { return true; }

    // Drawn with its pivot on a whole pixel, so that a mesh laid out in pixels stays sharp.
    virtual bool KeepsToPixels() const { return false; }

    const UiMesh& Mesh() const { return mesh_; }

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override;
    void RectChanged() override { MarkVerticesDirty(); }
    void FieldsLoaded() override { MarkVerticesDirty(); }

  protected:
    Graphic() = default;

  private:
    friend class Canvas;
    friend class UiSystem;

    void RebuildMesh();

    engine::Color color_;
    engine::Color tint_;
    std::shared_ptr<Material> material_;
    RectTransform* rect_ = nullptr;
    UiMesh mesh_;
    bool meshDirty_ = false;
};

}  // namespace engine
