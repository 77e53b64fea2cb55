#pragma once
// Everything that sounds right now. Each voice ends by the game's own clock after the length of its clip, so
// a run without a sound card, or with frames of fixed length, goes the same way. With a place in the world it
// fades with the distance to the listener and comes from its side. Events may be heard from elsewhere, say by
// the hero, while clips are heard by the camera.

#include <memory>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/base/ref.h"

namespace engine {

class SceneObject;

struct VoiceSettings {
    std::shared_ptr<AudioClip> clip;
    bool loops = false;
    bool streams = false;  // decoded while it plays, for long ones: a new one takes the place of the last
    float volume = 1;
    float near = 2,
          range = 0;  // metres: full volume up to `near`, silent from `range` on; 0: alike everywhere
    Ref<SceneObject> emitter;  // it moves along with it
    Vec3 position{0, 0, 0};    // without one
    bool ofEvent = false;      // an event plays it, so it is heard from where events are
};

class Voices {
  public:
    using Id = uint32_t;  // 0: none

    static Id Play(VoiceSettings settings);
    static void Stop(Id id);
    static bool IsPlaying(Id id);
    static void SetVolume(Id id, float volume);
    static void StopAll();

    // Each stands in for the other one. With none at all places don't count.
    static void SetListener(SceneObject* listener);
    static void SetEventListener(SceneObject* listener);
    static SceneObject* EventListener();
    static Vec2 Heard(Id id);  // by the left and the right ear, from 0 to 1
    static void Update(float seconds);
};

}  // namespace engine
