#pragma once
// Copies of a graphic's mesh behind it, in one colour: a shadow on one side, an outline on all four. They sit
// on the object of the text or image that they belong to.

#include "engine/scene/component.h"
#include "engine/text/ui_mesh.h"

namespace engine {

class Shadow : public Component, public MeshModifier {
    TARN_TYPE(Shadow, Component, "Shadow")
  public:
    static void Describe(TypeBuilder<Shadow>& type);

    const Color& EffectColor() const { return effectColor_; }
    void SetEffectColor(const Color& color);
    const Vec2& EffectDistance() const { return effectDistance_; }  // units to the right and up
    void SetEffectDistance(const Vec2& distance);
    void SetUseGraphicAlpha(bool uses);

    void ModifyMesh(UiMesh& mesh) override;
    void Enabled() override { Changed(); }
    void Disabled() override { Changed(); }

  protected:
    void AddBehind(UiMesh& mesh, std::span<const Vec2> ways) const;

  private:
    void Changed();

    Color effectColor_{0, 0, 0, 0.5f};
    Vec2 effectDistance_{1, -1};
    bool useGraphicAlpha_ = true;
};

class Outline : public Shadow {
    TARN_TYPE(Outline, Shadow, "Outline")
  public:
    void ModifyMesh(UiMesh& mesh) override;
};

}  // namespace engine
