/*
 * Moves a view by small offsets over time: a swing led by curves, a pull, a fading pose, a spring
 * and an even back and forth. Each Update advances its own state by the frame time, and the base
 * calls it before IsActive, so a movement that ends gives nothing in that same frame. The shakes
 * return one offset for both place and aim, which shifts the picture without turning it. Start or
 * Init sets the movement going.
 */
#include "camera/modes/overlays.h"

#include "engine/base/random.h"
#include "engine/base/time.h"

using engine::Vec3;

// --- Swings

void Swing::Start(float seconds, Vec3 direction, const engine::Curve& speed,
                  const engine::Curve& mostOffset) {
    // Used when the caller gives no direction; the number of entries has to match the range drawn
    // below.
    static constexpr Vec3 ways[] = {{0, 1, 0},  {-1, 1, 0}, {-1, 0, 0}, {-1, -1, 0},
                                    {0, -1, 0}, {1, -1, 0}, {1, 0, 0},  {1, 1, 0}};
    // Keeps Advance from dividing by zero.
    if (seconds <= 0) return;
    // One that runs goes on with the new values.
    if (!std::exchange(isRunning_, true)) {
        offset_ = timer_ = 0;
        way_ = 1;
    }
    if (direction == engine::zero3) direction = ways[engine::Random::Get().Range(0, 8)];
    // With a length of 1 the curves alone set how far it swings, diagonally as well as straight.
    direction_ = engine::Normalized(direction);
    seconds_ = seconds;
    speed_ = speed;
    mostOffset_ = mostOffset;
}

bool Swing::Advance(float seconds) {
    if (!isRunning_) return false;
    timer_ += seconds;
    // Ending here keeps the time for the curves below 1.
    if (timer_ >= seconds_) return isRunning_ = false;
    const float t = timer_ / seconds_, most = mostOffset_.Evaluate(t);
    offset_ += speed_.Evaluate(t) * seconds * way_;
    // The way is part of the test so that it turns once at each end. With a limit of 0.2, an
    // offset of 0.21 turns back, and 0.205 in the next frame doesn't turn it again.
    if ((way_ > 0 && offset_ >= most) || (way_ < 0 && offset_ <= -most)) way_ = -way_;
    return true;
}

void CameraVibrationMode::Update() {
    swing_.Advance(engine::Time::Delta());
}

// --- Pull and push

void PullPushCameraMode::Init(float targetOffset, float newSpeed) {
    goal_ = targetOffset;
    speed = newSpeed;
    const float way = goal_ - offset;
    // The offset isn't reset, so a new pull goes on from the present one. Less than 0.05 to go
    // counts as being there: from 0.98 to 1 nothing moves.
    initDir = way > 0.05f ? 1.0f : way < -0.05f ? -1.0f : 0.0f;
}

void PullPushCameraMode::Activate(bool on) {
    if (!on) goal_ = 0;
}

void PullPushCameraMode::Update() {
    offset += engine::Time::Delta() * speed * initDir;
    // Limited only in the direction of travel, so a step past the goal ends on it.
    if (initDir > 0) offset = std::min(offset, goal_);
    if (initDir < 0) offset = std::max(offset, goal_);
}

// --- A pose

void PlaybackCameraMode::Activate(bool on) {
    const bool isShown = playbackState == FadingState::IN || playbackState == FadingState::RUNNING;
    // Switching on again while it is shown must not restart the fade.
    if (on && isShown) return;
    playbackState = on ? FadingState::IN : FadingState::OUT;
    playbackFadingTime = 0;
}

void PlaybackCameraMode::Update() {
    if (playbackState == FadingState::IN || playbackState == FadingState::OUT) {
        playbackFadingTime += engine::Time::Delta();
        if (playbackFadingTime > fadingDuration) {
            playbackFadingTime = fadingDuration;
            playbackState = playbackState == FadingState::IN ? FadingState::RUNNING : FadingState::NONE;
        }
    }
    // Runs after the state may have changed, so the end value shows in the same frame. After 0.25
    // of the 0.5 seconds either fade stands at 0.5.
    switch (playbackState) {
        case FadingState::NONE:
            playbackFadingValue = 0;
            break;
        case FadingState::IN:
            playbackFadingValue = playbackFadingTime / fadingDuration;
            break;
        case FadingState::RUNNING:
            playbackFadingValue = 1;
            break;
        case FadingState::OUT:
            playbackFadingValue = 1 - playbackFadingTime / fadingDuration;
            break;
    }
    valid = false;
}

// --- A spring

void CameraShakeMode::Init(float v, Vec3 dir, float k, float d) {
    offset = 0;
    V = initV = v;
    Dir = dir;
    K = k;
    D = d;
    shakeRemain = shakeMaxDura;
    active = true;
}

void CameraShakeMode::Update() {
    const float seconds = engine::Time::Delta();
    if (active) {
        shakeRemain -= seconds;
        // A very long frame ends the shake, as one step of that size would throw the spring about.
        if (shakeRemain <= 0 || seconds > 0.2f) active = false;
    }
    if (!active) {
        offset = 0;
        return;
    }
    const float bound = std::abs(V), most = std::abs(initV);
    // The damping can stop the movement but not reverse it: with V 2, D 30 and 0.1 seconds, -6 is
    // cut to -2. The pull of the spring comes on top.
    const float change = std::clamp(-seconds * V * D, -bound, bound) - seconds * offset * K;
    V = std::clamp(V + change, -most, most);
    offset = std::clamp(offset + seconds * V, -1.0f, 1.0f);
    // At a turning point V is near zero while the spring still pulls hard, so both must be small
    // before it ends.
    active = std::abs(V) > 0.05f || std::abs(change) > 0.05f;
}

// --- Back and forth

void CameraShakeSimpleMode::Init(float v, Vec3 dir, float m, float d) {
    offset = 0;
    active = true;
    V = v;
    Dir = dir;
    magnitude = m;
    duration = d;
}

void CameraShakeSimpleMode::Update() {
    const float seconds = engine::Time::Delta();
    if (active) {
        // What Init took as the whole duration is counted down as the time left.
        duration -= seconds;
        active = duration > 0;
    }
    if (!active) {
        offset = 0;
        return;
    }
    offset += seconds * V;
    if ((V > 0 && offset >= magnitude) || (V <= 0 && offset < -magnitude)) {
        // Drops the overshoot before V changes sign. With a magnitude of 0.5, V 10 and 0.06
        // seconds, 0.6 becomes 0.5 and V becomes -10.
        offset = std::copysign(magnitude, V);
        V = -V;
    }
}
