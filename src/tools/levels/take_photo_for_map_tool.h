#pragma once
// For the tool that takes a picture of a level from above: its name, and the corners of what is in it.

#include <string>

#include "engine/scene/component.h"

class TakePhotoForMapTool : public engine::Component {
    TARN_TYPE(TakePhotoForMapTool, engine::Component, "TakePhotoForMapTool")
  public:
    static void Describe(engine::TypeBuilder<TakePhotoForMapTool>& type) {
        using T = TakePhotoForMapTool;
        type.Fields<&T::imageName, &T::leftBottom, &T::rightTop, &T::leftBottomPos, &T::rightTopPos>();
    }
    std::string imageName;
    engine::Ref<engine::Transform> leftBottom, rightTop;
    engine::Vec3 leftBottomPos{0}, rightTopPos{0};  // in place of the objects
};
