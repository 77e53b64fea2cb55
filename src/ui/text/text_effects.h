#pragma once
// Changes to the mesh of the text on the same object: a line below it, and wider spacing.

#include "engine/ui/text.h"

// Adds a solid bar to the mesh: the middle of the underscore in the text's font. `interpolation` is the share that is
// cut off at each of the glyph's ends, so that they don't show when it is stretched.
void AddUnderline(engine::UiMesh& mesh, const engine::Text& text, const engine::Rect& bar,
                  float interpolation, engine::Color32 color);

// One line below the whole text, however many lines that has.
class UnderLineEffect : public engine::Component, public engine::MeshModifier {
    TARN_TYPE(UnderLineEffect, engine::Component, "UnderLineEffect")
  public:
    static void Describe(engine::TypeBuilder<UnderLineEffect>& type);

    float height = 4;
    engine::Color lineColor{0, 0, 0, 1};
    engine::Ref<engine::Text> text;
    float interpolation = 0.2f;
    bool useTextSameColor = false;

    void ModifyMesh(engine::UiMesh& mesh) override;
};

// Moves each character on by a fixed step more than the one before it.
class TextCharSpacing : public engine::Component, public engine::MeshModifier {
    TARN_TYPE(TextCharSpacing, engine::Component, "TextCharSpacing")
  public:
    static void Describe(engine::TypeBuilder<TextCharSpacing>& type);

    float charSpacing = 1;

    void ModifyMesh(engine::UiMesh& mesh) override;
};
