#pragma once
// Clips of the static sound table: SoundRef plays one on an object again and again, at random intervals.

#include <memory>

#include "core/timer_manager.h"
#include "engine/base/ref.h"

namespace engine {
class AudioClip;
class AudioSource;
class Transform;
}  // namespace engine
class VoskStaticDataSoundEle;

namespace Vosk {

struct SoundContext {
    SoundContext(const VoskStaticDataSoundEle& row, std::shared_ptr<engine::AudioClip> clip);
    void Reset() { Null(); }
    void Null() { audioClip = nullptr; }
    void OnDelete() { Null(); }

    int id;
    bool loop;
    float minInterval, maxInterval;  // seconds
    std::shared_ptr<engine::AudioClip> audioClip;
};

// Plays from its making until Reset or OnDelete.
class SoundRef {
  public:
    SoundRef(engine::Transform* transform, std::shared_ptr<const SoundContext> context);
    ~SoundRef() { Null(); }
    SoundRef(const SoundRef&) = delete;

    void LoopPlaySound(float seconds);
    void Reset() { Null(); }
    void OnDelete() { Null(); }

    const int soundId;

  private:
    void Init();
    void Null();
    float NextInterval() const;

    engine::Ref<engine::Transform> transform;
    std::shared_ptr<const SoundContext> soundContext;
    float interval = 0;  // seconds from one begin to the next
    float time = 0;      // since the last one
    engine::Ref<engine::AudioSource> audioSource;
    Manager::TimerManager::TimeAction step_;
    std::shared_ptr<SoundRef*> self_;  // for the step, which may still be called in the frame of its end
};

}  // namespace Vosk

struct MusicContext {
    MusicContext(const VoskStaticDataSoundEle& row, std::shared_ptr<engine::AudioClip> clip);
    void Reset() { Null(); }
    void Null() { audioClip = nullptr; }
    void OnDelete() { Null(); }

    int id;
    float cullingOffTime, cullingOnTime;
    int weight;
    std::shared_ptr<engine::AudioClip> audioClip;
};
