#pragma once
// The changes that windows and cameras ask for most. Each tween belongs to the component it changes: killing
// an image's tweens leaves those of its transform alone. Windows' parts don't wait for a game that stands still, but
// Fill and Slide do, which show how far something in the game is.

#include <string_view>

#include "engine/tween/tween.h"

namespace engine {

class CanvasGroup;
class Component;
class Graphic;
class Image;
class RectTransform;
class ScrollRect;
class Slider;
class Text;
class Transform;

Tween MoveLocal(Transform& transform, const Vec3& end, float seconds);
Tween MoveWorld(Transform& transform, const Vec3& end, float seconds);
Tween MoveLocalBy(Transform& transform, const Vec3& way, float seconds);  // adds up with other such moves
Tween MoveAnchored(RectTransform& rect, const Vec2& end, float seconds);
Tween Resize(RectTransform& rect, const Vec2& sizeDelta, float seconds);
Tween Turn(Transform& transform, const Quat& end, float seconds);           // in the world, the shortest way
Tween TurnEuler(Transform& transform, const Vec3& degrees, float seconds);  // likewise, each angle by itself
Tween Scale(Transform& transform, const Vec3& end, float seconds);

Tween ChangeColor(Graphic& graphic, const Color& end, float seconds);
Tween Fade(Graphic& graphic, float alpha, float seconds);
Tween Fade(CanvasGroup& group, float alpha, float seconds);
Tween Fill(Image& image, float amount, float seconds);
Tween Slide(Slider& slider, float value, float seconds);
Tween Scroll(ScrollRect& scroll, int axis, float normalizedPosition, float seconds);
// Writes the text out character by character. With whole tags, markup never shows in part.
Tween TypeOut(Text& text, std::string_view content, float seconds, bool wholeTags = true);

struct Shaking {
    Vec3 strength{1, 1, 1};  // units or degrees along each axis, dying away towards the end
    int vibrato = 10;        // swings a second
    float randomness = 90;   // degrees by which a swing may leave the line of the one before
};
// The target is a transform or, to keep its tweens apart, a camera; its object is what shakes.
Tween ShakePosition(Component& target, float seconds, const Shaking& shaking);
Tween ShakeRotation(Component& target, float seconds, const Shaking& shaking);

}  // namespace engine
