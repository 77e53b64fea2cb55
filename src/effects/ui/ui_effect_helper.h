#pragma once
// Shows effects on the user interface: above all windows, on an element, or flying from one to another. A row
// whose name is "UI/0" is a placeholder and shows nothing.

#include <string_view>

#include "engine/base/callback.h"
#include "engine/base/maths.h"

namespace engine {
class Canvas;
class RectTransform;
class SceneObject;
class Transform;
}  // namespace engine

namespace TarnGame {

struct UIEffectHelper {
    // Puts the object and all below it on the UI's layer, drawn right after the canvas.
    static void SetParticleLayer(const engine::Canvas* canvas, engine::SceneObject* object);

    static void CreateTopEffect(engine::Transform* target, std::string_view id,
                                engine::Canvas* canvas = nullptr);
    static void CreateTopEffect(std::string_view id);  // in the middle
    static void RemoveTopEffect(std::string_view id);
    static void RemoveAllTopEffects();
    // Calls `callback` when it has arrived, and ends.
    static void CreateUIEffectWithMoving(engine::RectTransform* src, std::string_view effectId,
                                         engine::Vec3 dst, int duration, engine::Callback<void()> callback,
                                         engine::Canvas* canvas = nullptr);

    // Of the effect table
    static void CreateHudEffect(engine::RectTransform* rect, int effectId);
    static void CreateUIEffectWithAnimation(engine::RectTransform* src, engine::Vec3 dst, int effectId,
                                            int animId,
                                            float duration);  // animId 1: it moves to `dst`
    static void CreateEffectWithPosition(engine::Vec3 position, int id);
    static void CreateEffectWithTransform(engine::RectTransform* target, int id);
};

}  // namespace TarnGame
