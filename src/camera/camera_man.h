/*
 * Gives the camera manager one interface to every kind of camera. Masking and switching work on
 * the linked camera, so LinkCamara has to come first; the other effects are virtuals that do
 * nothing, or return false or 0, until a subclass overrides them. Callers therefore needn't ask
 * which kind they hold.
 */
#pragma once
// On every camera that the camera manager loads. Most only show what is before them.

#include "data/env_var.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
class Texture;
}  // namespace engine

class CameraMan : public engine::Component {
    TARN_TYPE(CameraMan, engine::Component, "CameraMan")
  public:
    void LinkCamara(engine::Camera* c);
    engine::Camera* CachedCam() const { return cachedCam.Get(); }
    void Mask(uint32_t layers, bool on);  // which layers it shows
    void Toggle(bool on);
    void ResetTransform();

    // False means that this camera took no target; CameraManager::TargetCamera returns the answer
    // to its caller.
    virtual bool TargetPlayer(engine::Transform* transform) { return false; }
    virtual bool TargetTransform2(engine::Transform* transform) { return false; }
    virtual void SwitchPlayback(bool on) {}
    virtual void CustomLateUpdate() {}
    virtual void Shake(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                       const engine::Curve& shakeMaxOffsetCurve) {}
    virtual void Pull(float offset, float speed) {}
    virtual void MotionBlur(bool on) {}
    virtual void Fog(bool on) {}
    virtual void FreezePosition(bool on) {}
    virtual void EnableColorPP(bool on) {}
    virtual void SetColorPPLutTexture(const std::shared_ptr<engine::Texture>& texture) {}
    virtual void SetColorPPAdjust(engine::Color color) {}
    virtual void SetPPParam(const UberPPParam& param) {}
    virtual float GetCurrentDistance() { return 0; }
    virtual void EnableDOF(bool on) {}
    virtual void EnableDistanceFade(bool on) {}
    virtual void ChangeDrawDepthCount(int count) {}
    virtual void ResetCameraPP() {}

  protected:
    // May be null, as a prefab can have a CameraMan and no camera.
    engine::Ref<engine::Camera> cachedCam;
};

// Accepts a target without keeping it: the caller sees success, and the camera stays where it is.
class GameCamerMan : public CameraMan {
    TARN_TYPE(GameCamerMan, CameraMan, "GameCamerMan")
  public:
    bool TargetPlayer(engine::Transform*) override { return true; }
};
