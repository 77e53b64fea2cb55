#pragma once
// For the showroom's camera: a drag turns it around the exhibit, and nothing stands in its way.

#include "engine/gfx/camera.h"
#include "engine/scene/scene_object.h"

class DragTSSimulation : public engine::Component {
    TARN_TYPE(DragTSSimulation, engine::Component, "DragTSSimulation")
  public:
    static void Describe(engine::TypeBuilder<DragTSSimulation>& type);
    engine::Ref<engine::Transform> target;
    float rotateSpeed = 5;                    // degrees a pixel
    float effectiveTouchRangeX = 200;         // pixels beside the target within which a drag begins
    engine::Ref<engine::Transform> ShootPos;  // turned together with the camera

    void Started() override;
    void Update() override;

  private:
    void Press(engine::Vec2 position);
    void Drag(engine::Vec2 position);

    bool isDrag = false;
    engine::Vec2 lastPos{0};
    engine::Ref<engine::Camera> tlcamera;
};

// Hides what stands between the seat and the camera when it starts. It stays hidden.
class TSSimulateCameraFilter : public engine::Component {
    TARN_TYPE(TSSimulateCameraFilter, engine::Component, "TSSimulateCameraFilter")
  public:
    static void Describe(engine::TypeBuilder<TSSimulateCameraFilter>& type);
    engine::Ref<engine::Transform> seat;
    std::vector<engine::Ref<engine::SceneObject>> filterObjs;

    void Started() override;
};
