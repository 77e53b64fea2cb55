/*
 * Runs three tweens directly on the engine instead of handing them on to TweenHelper. Each checks
 * its target, starts the tween and hangs the script's callback on its end; without a target
 * nothing starts and the callback does not come.
 */
#include "ui/widgets/ui_animation_util.h"

#include "engine/ui/animate.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/widgets/tween_ends.h"

using namespace tween_ends;

void UIAnimationUtil::DoShakePosition(engine::Transform* transform, float duration, float strength,
                                      int vibrato, float randomness, const Table& table,
                                      const Function& func) {
    if (transform)
        engine::ShakePosition(*transform, duration, {engine::Vec3(strength), vibrato, randomness})
            .OnComplete(CallBare(table, func));
}

void UIAnimationUtil::DoFade(Object* target, Name type, float startVal, float endVal, float duration,
                             const Table& table, const Function& func) {
    // "Transform" is ruled out by name, and a target that is no Graphic ends at the next line.
    auto* graphic = type == "Transform" ? nullptr : engine::As<engine::Graphic>(TakenAs(target, type));
    if (!graphic) return;
    // Fade takes only the end value, so the start alpha is written first: 0 to 1 on a graphic at
    // 0.5 drops to 0 at once, then rises.
    engine::Color color = graphic->GetColor();
    color.a = startVal;
    graphic->SetColor(color);
    engine::Fade(*graphic, endVal, duration).OnComplete(CallMethod(table, func));
}

void UIAnimationUtil::DoText(engine::Text* text, Name content, float duration, bool isRichText,
                             const Table& table, const Function& func) {
    if (text) engine::TypeOut(*text, content, duration, isRichText).OnComplete(CallMethod(table, func));
}
