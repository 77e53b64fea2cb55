#pragma once
// A knob that glides along a bar, with a text that counts along. Moves can wait in a line, each with a script function that
// hears of its end.

#include <deque>

#include "engine/script/handles.h"
#include "engine/ui/text.h"

class MovePosSlider : public engine::Component {
    TARN_TYPE(MovePosSlider, engine::Component, "MovePosSlider")
  public:
    static void Describe(engine::TypeBuilder<MovePosSlider>& type);
    TARN_CLASS_ENUM(TextType, int32_t, Percent, Value, MolecularFormula)
    struct LuaCallback {
        engine::script::Table table;
        engine::script::Function func;
    };
    struct MoveData {
        float originX = 0, percent = 0, maxValue = 0;
        bool isAnim = false;
        LuaCallback luaCallback;  // func(table, percent)
    };

    engine::Ref<engine::SceneObject> slider, bg;  // the knob and the bar
    engine::Ref<engine::Text> txt;
    TextType textType = TextType::MolecularFormula;
    float speed = 2;  // share of the way that is left, a second

    // From originX on by a share of the bar's width. The text counts along when there is a greatest value.
    void Move(float originX, float percent) { Move(originX, percent, true); }
    void Move(float originX, float percent, bool isAnim);
    void Move(float originX, float percent, float maxValue, bool isAnim);
    void MoveWithCallbackMulti(
        const engine::script::Table& moves);  // {originX, percent, maxValue, isAnim, ctrl, callback}
    void PlayTextAnimOnly() { isOnlyTextAnim = true; }
    void SetText(float curValue, float addValue, float maxValue, bool isAnim);

    void Update() override;

  private:
    bool SetOut(float originX, float percent);
    void EndMove();
    void RefreshText();
    float WidthOfBar() const;

    engine::Vec2 target{0, 0};
    float curPercent = 0, targetPercent = 0, maxValue = 0;
    std::deque<MoveData> moveDataQueue;
    bool isMove = false, isOnlyTextAnim = false;
    uint32_t moves_ = 0;  // that have begun
};
