#pragma once
// What a step tells the guide window. The numbers stand in content and scripts.

#include <string>

#include "engine/base/maths.h"
#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"

TARN_ENUM(DialogType, int32_t, ArrowRight, ArrowLeft, ArrowUp, ArrowDown, ArrowNone)
TARN_ENUM(HintType, int32_t, Button_1, Task)
TARN_ENUM(FallbackType, int32_t, None, Notify, AutoComplete, CloseGuide, ShowSkip)
TARN_ENUM(PosType, int32_t, None, Left, Right, Top, Bottom)

struct GuideInfo {
    bool isForce = false;  // the player may touch nothing but the guided control
    DialogType dialogType = DialogType::ArrowRight;
    engine::Vec2 dialogAnchoredPosition{0};
    std::string dialogComment;
    engine::Vec2 arrowAnchoredPosition{0};
    engine::Vec2 girlAnchoredPosition{0};
    float arrowZRotation = 0;
    int relativePos = 0;  // a PosType
    bool skipEnable = false;
    // What happens when the player does nothing for so many seconds, and then again
    float waitTime = 0;
    FallbackType waitResult = FallbackType::None;
    float waitTime1 = 0;
    FallbackType waitResult1 = FallbackType::None;
    // and when he has tapped beside it so often
    int triggerFallbackCount = 0;
    FallbackType fallback = FallbackType::None;
    bool joystickEnable = false;
    static void Describe(engine::TypeBuilder<GuideInfo>& type);
};
