/*
 * Turns changes to a graphic into three kinds of marks. A changed mesh is reported to UiSystem,
 * and RebuildMesh later fills it and passes it through the object's modifiers; a new tint or
 * material only has the canvas draw its content again; showing, hiding or reparenting also has the
 * canvas sort out its order.
 */
#include "engine/ui/graphic.h"

#include "engine/gfx/material.h"
#include "engine/scene/scene_object.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/ui_system.h"

namespace engine {

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Fields<&Graphic::color_, &Graphic::material_>(fieldReadOnly).Fields<&Graphic::raycastTarget>();
}

void Graphic::SetColor(const engine::Color& color) {
    if (color_ == color) return;
    color_ = color;
    MarkVerticesDirty();
}

void Graphic::SetMaterial(std::shared_ptr<Material> material) {
    if (material_ == material) return;
    material_ = std::move(material);
    if (Canvas* canvas = GetCanvas()) canvas->MarkContentDirty();
}

void Graphic::CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale) {
    CrossFadeColor({tint_.r, tint_.g, tint_.b, alpha}, seconds, ignoreTimeScale);
}

void Graphic::CrossFadeColor(const engine::Color& color, float seconds, bool ignoreTimeScale) {
    const auto tint = [this](const engine::Color& value) {
        tint_ = value;
        if (Canvas* canvas = GetCanvas()) canvas->MarkContentDirty();
    };
    // Before the immediate path too: a fade still running would otherwise go on and overwrite the
    // tint set there.
    Tween::KillById(this, "tint");
    if (seconds <= 0 || !Owner()->IsActiveInHierarchy()) {
        if (tint_ != color) tint(color);
        return;
    }
    Tween::Values(this, tint_, color, seconds, tint)
        .SetId("tint")
        .SetPrivate()
        .SetUiTime(ignoreTimeScale)
        .SetEase(Ease::Linear);
}

Canvas* Graphic::GetCanvas() const {
    return CanvasOf(Owner());
}

float Graphic::PixelsPerUnit() const {
    const Canvas* canvas = GetCanvas();
    return canvas ? canvas->GetRoot()->ScaleFactor() : 1;
}

void Graphic::MarkVerticesDirty() {
    // While the flag is set UiSystem has been told already. A disabled graphic isn't marked, since
    // Enabled marks everything.
    if (meshDirty_ || !IsActiveAndEnabled()) return;
    meshDirty_ = true;
    UiSystem::Get().MeshChanged(this);
}

void Graphic::MarkLayoutDirty() {
    if (IsActiveAndEnabled() && rect_) MarkForLayout(*rect_);
}

void Graphic::FillMesh(UiMesh& mesh) {
    mesh.AddQuad(rect_->LocalRect(), {0, 0, 1, 1}, color_);
}

void Graphic::RebuildMesh() {
    // Cleared before filling, so that a mark made meanwhile asks for another rebuild.
    meshDirty_ = false;
    mesh_.Clear();
    if (!rect_ || !IsActiveAndEnabled()) return;
    FillMesh(mesh_);
    // Modifiers work in the order of the components, each on what the ones before it left.
    for (size_t i = 0; i < Owner()->Components().size(); ++i) {
        Component* component = Owner()->Components()[i];
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* modifier = dynamic_cast<MeshModifier*>(component)) modifier->ModifyMesh(mesh_);
    }
    mesh_.Finish();
    if (Canvas* canvas = GetCanvas()) canvas->MarkContentDirty();
}

void Graphic::Created() {
    rect_ = RectOf(Owner());
}

void Graphic::Enabled() {
    rect_ = RectOf(Owner());
    // A flag left set from before it was disabled would make MarkVerticesDirty return at once, and
    // the mesh would stay old.
    meshDirty_ = false;
    MarkAllDirty();
    if (Canvas* canvas = GetCanvas()) canvas->MarkOrderDirty();
}

void Graphic::Disabled() {
    if (rect_) MarkForLayout(*rect_);
    if (Canvas* canvas = GetCanvas()) canvas->MarkOrderDirty();
}

void Graphic::ParentChanged() {
    if (!IsActiveAndEnabled()) return;
    MarkAllDirty();
    if (Canvas* canvas = GetCanvas()) canvas->MarkOrderDirty();
}

}  // namespace engine
