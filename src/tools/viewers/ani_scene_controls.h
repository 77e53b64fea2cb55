#pragma once
// A scene in which one figure plays its animations: the right mouse button turns the camera around it, the wheel brings
// it nearer, the middle button moves the figure. It sits on the camera.

#include "engine/scene/component.h"

namespace engine {
class Animator;
}

class AniSceneControls : public engine::Component {
    TARN_TYPE(AniSceneControls, engine::Component, "AniSceneControls")
  public:
    static void Describe(engine::TypeBuilder<AniSceneControls>& type);
    engine::Ref<engine::SceneObject> player;
    engine::Ref<engine::Animator> anim;
    int MouseWheelSensitivity = 1;
    int MouseZoomMin = 1;
    int MouseZoomMax = 5;
    float normalDistance = 3;
    float xSpeed = 250, ySpeed = 120;
    int yMinLimit = -20, yMaxLimit = 80;  // degrees

    void onClickCycle();
    void onClickStop();
    void onClickAttack() {}
    void createButton() {}
    void setCameraPos(int state);  // 0 to 3: one of four sides
    static float ClampAngle(float angle, float min, float max);

    void Started() override;
    void Update() override;

  private:
    void Turn(const engine::Vec2& movement);
    void Zoom(float scroll);
    engine::Vec3 UnderMouse() const;  // at the figure's depth

    float x = 0, y = 0;  // yaw and pitch of the camera
    engine::Vec3 CameraTarget{0};
    bool isMoved_ = false;   // the middle button has taken the figure
    float depth_ = 0;        // of the figure then
    engine::Vec3 offset{0};  // from the mouse to its place
};
