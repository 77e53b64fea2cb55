#pragma once
// The scripts' way to move, fade and turn what is in their windows:
//     TweenHelper.DoScale(self.btnOk, 1, 1, 1, 0.2, self, self.OnScaled)
// Where a transform is asked for, any component of the object will do, or the object itself. A kind ("Transform",
// "Image", "Text", "RawImage") says as what the target is taken; one of another kind is no target, and without a target
// nothing happens. At the end comes func(table), when both are given; where it differs, the operation says so. A
// tween that is killed calls nobody.

#include <string>

#include "engine/base/maths.h"
#include "engine/script/handles.h"

class BaseEffect;
namespace engine {
class Image;
class Object;
class RawImage;
class Text;
}  // namespace engine

class TweenHelper {
  public:
    using Object = engine::Object;
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;
    using Name = const std::string&;

    // --- Places. The first three add up with others of their kind; those with "trans" want a rectangle, and call
    // func(table, trans).
    static void DoLocalMoveWithOffset(Object* target, float x, float y, float z, float duration,
                                      const Table& table = {}, const Function& func = {});
    static void DoLocalMove(Object* trans, const Vec3& pos, float dt, const Table& table = {},
                            const Function& func = {});
    static void DoLocalMoveByLinear(Object* trans, const Vec3& pos, float dt, const Table& table = {},
                                    const Function& func = {});
    static void DoLocalMoveTo(Object* trans, const Vec3& pos, float dt, const Table& table = {},
                              const Function& func = {});
    static void DoMoveTo(Object* target, float x, float y, float z, float duration, const Table& table = {},
                         const Function& func = {});
    static void DoMoveTo(Object* target, const Vec3& pos, float duration, const Table& table = {},
                         const Function& func = {});
    static void DoPosition(Object* target, const Vec3& end, float duration, const Table& table = {},
                           const Function& func = {});
    static void DoMoveToAndDestroy(Object* target, BaseEffect* effect, const Vec3& pos, float duration);
    static void DoAnchoredPosition(Object* target, const Vec2& dest, float duration, const Table& lua = {},
                                   const Function& func = {});
    // From one size to another. `func` comes also without a table.
    static void DoMaskSize(Object* trans, float x, float y, float xEnd, float yEnd, float dt,
                           const Table& lua = {}, const Function& func = {});

    // --- Rotation and scale
    static void DoRotate(Object* target, float x, float y, float z, float duration, const Table& table = {},
                         const Function& func = {});
    static void DoRotate(Object* target, float x, float y, float z, float duration, const Table& table,
                         const Function& func, bool loop);
    static void DoRotate(Object* target, const Vec3& vec3, float duration, const Table& table = {},
                         const Function& func = {});
    static void DoScale(Object* target, float x, float y, float z, float duration, const Table& table = {},
                        const Function& func = {});
    static void DoScale(Object* target, float end, float duration, const Table& table = {},
                        const Function& func = {});

    // --- Shaking: a camera on the target's object goes before the object. `func` gets no arguments, but needs a table.
    static void DoShakePosition(Object* target, float duration, float strength, int vibrato, float randomNess,
                                const Table& table = {}, const Function& func = {});
    static void DOShakeRotation(Object* target, float duration, float strength, int vibrato, float randomNess,
                                const Table& table = {}, const Function& func = {});
    // Cameras never loop.
    static void DOShakeRotation(Object* target, float duration, const Vec3& strength, int vibrato,
                                float randomNess, const Table& table, const Function& func, bool loop);

    // --- Colours and values
    static void DoColor(Object* target, Name type, float duration, float r, float g, float b, float a,
                        const Table& table = {}, const Function& func = {});
    // An image begins at its own alpha unless `startVal` is above 0.
    static void DoFade(Object* target, Name type, float startVal, float endVal, float duration,
                       const Table& table = {}, const Function& func = {});
    static void ImageDoFade(engine::Image* image, float start, float end, float dt, const Table& table = {},
                            const Function& func = {});
    static void TextDoFade(engine::Text* text, float start, float end, float dt, const Table& lua = {},
                           const Function& func = {});  // `func` comes also without a table
    static void DOFadeTo(Object* trans, float alpha, float duration, const Table& table = {},
                         const Function& func = {});  // the object's canvas group; func(table, trans)
    static void ImageColorChange(engine::Image* image, float r, float g, float b, float dt,
                                 const Table& table = {}, const Function& func = {});
    static void RawImageColorChange(engine::RawImage* rimage, float r, float g, float b, float dt,
                                    const Table& table = {}, const Function& func = {});
    static void DoImageFillAmount(engine::Image* target, float endVal, float startVal, float duration,
                                  const Table& table = {}, const Function& func = {});
    static void ImageFillAmountChange(Object* trans, float end, float dt, float start,
                                      const Table& table = {},
                                      const Function& func = {});  // start -1: from where it is
    static void DoSliderValueTo(Object* trans, float numT, float duration, const Table& table = {},
                                const Function& func = {});
    static void DOVerticalNormalizedPos(Object* trans, float endValue, float duration,
                                        const Function& func = {});
    static void DOHorizontalNormalizedPos(Object* trans, float endValue, float duration,
                                          const Function& func = {});

    // --- Texts, written out character by character
    static void DoText(engine::Text* target, Name text, float duration, bool isRichText,
                       const Table& table = {}, const Function& func = {});
    static void TypewriterForText(engine::Text* text, Name content, float time);

    // --- Delays, and what runs already
    static void DoDelay(Object* trans, float dt, const Table& lua = {},
                        const Function& func = {});  // leaves the object at local z 0
    static void DoKill(Object* target, Name type, bool complete);
    static void DoFlip(Object* target, Name type);
    // Of the object's transform (1), canvas group (2), slider (3) or image (4). `func` comes at once.
    static void StopTweens(Object* target, int type, bool isComplete, const Table& lua = {},
                           const Function& func = {});
};
