#pragma once
// Movements on top of a view: shakes, a pull along the line of sight, a pose that fades in.

#include "camera/modes/camera_mode.h"
#include "engine/base/maths.h"

// A swing back and forth along one direction, as two curves over its time have it. Also moves objects
// (CameraVibration).
class Swing {
  public:
    void Start(float seconds, engine::Vec3 direction, const engine::Curve& speed,
               const engine::Curve& mostOffset);
    bool Advance(float seconds);  // false when it has ended, and from then on
    bool IsRunning() const { return isRunning_; }
    engine::Vec3 Offset() const { return direction_ * offset_; }

  private:
    float timer_ = 0;
    float seconds_ = 0;
    engine::Vec3 direction_{0};
    engine::Curve speed_;
    engine::Curve mostOffset_;
    float offset_ = 0;
    float way_ = 1;
    bool isRunning_ = false;
};

class CameraVibrationMode : public CameraMode {
  public:
    void ShakeCamera(float shakeTime, engine::Vec3 shakeDirection, const engine::Curve& shakeSpeedCurve,
                     const engine::Curve& shakeMaxOffsetCurve) {
        swing_.Start(shakeTime, shakeDirection, shakeSpeedCurve, shakeMaxOffsetCurve);
    }
    bool IsActive() const override { return swing_.IsRunning(); }

  protected:
    void Update() override;
    engine::Vec3 ProduceCameraPosition() override { return swing_.Offset(); }
    engine::Vec3 ProduceAimPosition() override { return swing_.Offset(); }

  private:
    Swing swing_;
};

// Towards what the camera looks at, or away from it.
class PullPushCameraMode : public CameraMode {
  public:
    void Init(float targetOffset, float speed);
    void Activate(bool on) override;
    bool IsActive() const override { return std::abs(offset) > 0.05f; }

  protected:
    void Update() override;
    engine::Vec3 ProduceCameraPosition() override { return {0, 0, offset}; }  // in the camera's own space

  private:
    float goal_ = 0;
    float speed = 0;  // metres a second
    float offset = 0;
    float initDir = 0;
};

// Fades a pose in and out. Nothing gives it one yet, so it shows nothing.
class PlaybackCameraMode : public CameraMode {
  public:
    enum class FadingState : uint8_t { NONE, IN, RUNNING, OUT };
    void Activate(bool on) override;
    bool IsActive() const override { return playbackFadingValue > 0 && valid; }
    FadingState State() const { return playbackState; }

  protected:
    void Update() override;
    float ProduceAlpha() override { return playbackFadingValue; }
    engine::Vec3 ProduceCameraPosition() override { return pos; }
    engine::Vec3 ProduceAimPosition() override { return aim; }

  private:
    static constexpr float fadingDuration = 0.5f;
    FadingState playbackState = FadingState::NONE;
    float playbackFadingValue = 0;
    float playbackFadingTime = 0;
    bool valid = false;
    engine::Vec3 pos{0};
    engine::Vec3 aim{0};
};

// A spring.
class CameraShakeMode : public CameraMode {
  public:
    void Init(float v, engine::Vec3 dir, float k, float d);
    void Activate(bool) override { offset = 0; }
    bool IsActive() const override { return active; }

  protected:
    void Update() override;
    engine::Vec3 ProduceCameraPosition() override { return Dir * offset; }
    engine::Vec3 ProduceAimPosition() override { return Dir * offset; }

  private:
    static constexpr float shakeMaxDura = 1;
    float offset = 0;
    float V = 0;
    engine::Vec3 Dir{1};
    float K = 0;
    float D = 0;
    bool active = false;
    float initV = 0;
    float shakeRemain = 0;
};

// Back and forth at an even speed.
class CameraShakeSimpleMode : public CameraMode {
  public:
    void Init(float v, engine::Vec3 dir, float m, float d);
    void Activate(bool) override { offset = 0; }
    bool IsActive() const override { return active; }

  protected:
    void Update() override;
    engine::Vec3 ProduceCameraPosition() override { return Dir * offset; }
    engine::Vec3 ProduceAimPosition() override { return Dir * offset; }

  private:
    float offset = 0;
    float V = 0;
    bool active = false;
    engine::Vec3 Dir{1};
    float magnitude = 0;
    float duration = 0;
};
