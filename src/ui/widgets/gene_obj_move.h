#pragma once
// The endless column of levels, made of objects in the scene: three slots that move up by bands of levels, two panels
// that leapfrog each other while the player scrolls, and pictures that light up for the levels reached.

#include "engine/gfx/renderer.h"

class GeneObjMove : public engine::Component {
    TARN_TYPE(GeneObjMove, engine::Component, "GeneObjMove")
  public:
    static void Describe(engine::TypeBuilder<GeneObjMove>& type);
    using Place = engine::Ref<engine::Transform>;

    std::vector<engine::Ref<engine::Renderer>> Renderers;          // by level
    std::vector<std::shared_ptr<engine::Material>> tureMaterials;  // of a reached level
    Place MovePosi, MovePosi2;                                     // the panels
    int32_t SelectIndex = 1;                                       // the chosen level, from 1
    Place LeftObj, CenterObj, RightObj;                            // the slots, which change their parts
    int32_t LiefNum = 0;                                           // the band; 0 up to level 18

    void InitLiefNum();
    void OnValueChangedUP();  // after the panels have moved
    void OnValueChangedDown();
    void ObjDoLocalMoveWithOffset(float x, float y, float z, float duration);
    void ReplaceMaterials(int lv);  // of that many levels
    void ReplaceMaterialsToTure(int index);
    void InitObj(int lv);  // one more slot like the left one
    void Enabled() override;
};
