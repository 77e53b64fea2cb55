#pragma once
// The dark layer behind a form: a canvas with an order of its own, as transparent as it is set.

#include "engine/ui/canvas.h"
#include "ui/widgets/base_ui_form.h"

class MaskLayerUtil : public engine::Component {
    TARN_TYPE(MaskLayerUtil, engine::Component, "MaskLayerUtil")
  public:
    static void Describe(engine::TypeBuilder<MaskLayerUtil>& type);
    int32_t defaultSorting = -100;
    float alphaValue = 0;

    BaseUIForm* CurBaseUIform() const { return curBaseUIform.Get(); }
    void SetCurBaseUIform(BaseUIForm* form) { curBaseUIform = form; }
    void SetAlpha(float alpha);
    void SetSorting(int order);
    void Started() override;

  private:
    engine::Ref<engine::Canvas> canvas;
    engine::Ref<engine::CanvasGroup> canvasG;
    engine::Ref<BaseUIForm> curBaseUIform;
};
