/*
 * Gives C++ callers one static call per tween, with the table and callback as required arguments.
 * Most methods pass straight on to TweenHelper, so its rules for targets hold here too; shaking,
 * fading and typing out text have their own code in the .cpp file. The class keeps no state, and
 * the calls need no order among themselves.
 */
#pragma once
// Tweens in one call for C++ that works for a script: at the end comes func(table), when both are given. The scripts
// themselves have TweenHelper.

#include "engine/scene/transform.h"
#include "ui/widgets/tween_helper.h"

class UIAnimationUtil {
  public:
    using Object = engine::Object;
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using Name = const std::string&;

    static void DoAnimationByID(int animId, Object* target, const Table& table, const Function& func) {}
    static void DoLocalMoveWithOffset(Object* transform, float x, float y, float z, float duration,
                                      const Table& table, const Function& func) {
        TweenHelper::DoLocalMoveWithOffset(transform, x, y, z, duration, table, func);
    }
    static void DoScale(Object* transform, float x, float y, float z, float duration, const Table& table,
                        const Function& func) {
        TweenHelper::DoScale(transform, x, y, z, duration, table, func);
    }
    static void DoRotate(Object* transform, float x, float y, float z, float duration, const Table& table,
                         const Function& func) {
        TweenHelper::DoRotate(transform, x, y, z, duration, table, func);
    }
    static void DoMoveTo(Object* transform, float x, float y, float z, float duration, const Table& table,
                         const Function& func) {
        TweenHelper::DoMoveTo(transform, x, y, z, duration, table, func);
    }
    // Always the transform, also that of a camera. `func` gets no arguments.
    static void DoShakePosition(engine::Transform* transform, float duration, float strength, int vibrato,
                                float randomness, const Table& table, const Function& func);
    // The end comes before the start, as in TweenHelper: endVal 1 and startVal 0 fill an empty
    // image.
    static void DoImageFillAmount(engine::Image* image, float endVal, float startVal, float duration,
                                  const Table& table, const Function& func) {
        TweenHelper::DoImageFillAmount(image, endVal, startVal, duration, table, func);
    }
    // The duration stands before the colour here, but after the values in DoFade; all are floats,
    // so a mix-up still compiles.
    static void DoColor(Object* target, Name type, float duration, float r, float g, float b, float a,
                        const Table& table, const Function& func) {
        TweenHelper::DoColor(target, type, duration, r, g, b, a, table, func);
    }
    // Differs from TweenHelper::DoFade, where an image given a startVal of 0 begins at its own
    // alpha. Here 0 is taken as it is, so the graphic turns fully transparent first.
    static void DoFade(Object* target, Name type, float startVal, float endVal, float duration,
                       const Table& table, const Function& func);  // always from startVal
    static void DoText(engine::Text* text, Name content, float duration, bool isRichText, const Table& table,
                       const Function& func);
    // Follows TweenHelper's rule for this tween, not the one above: func also gets the transform,
    // and comes even without a table.
    static void DoMaskSize(Object* transform, float x, float y, float xEnd, float yEnd, float duration,
                           const Table& table, const Function& func) {
        TweenHelper::DoMaskSize(transform, x, y, xEnd, yEnd, duration, table, func);
    }
    // Callers cannot choose completion here: `complete` is always false.
    static void DoKill(Object* target, Name type) { TweenHelper::DoKill(target, type, false); }
    static void DoFlip(Object* target, Name type) { TweenHelper::DoFlip(target, type); }
};
