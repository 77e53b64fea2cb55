#pragma once
// Greys buttons and pictures that can't be used at the moment. Scripts call it.

#include "engine/scene/transform.h"

namespace engine {
class Button;
}

struct ButtonHelper {
    static void EnableImageButton(engine::Button* button, bool value);
    static void EnableButton(engine::Transform* target, bool enable);  // with the texts on it
    // Only the looks; `enable` makes them grey.
    static void ImageGrayWithBlendColor(engine::Transform* target, bool enable);
    static void ImageGrayWithBlendColorNew(engine::Transform* target, bool enable);
    static void RawImageGray(engine::Transform* target, bool enable, bool alphaAdd);
};
