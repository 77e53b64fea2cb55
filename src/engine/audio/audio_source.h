#pragma once
// Clips played directly on objects, beside the events of the SoundEngine.

#include "engine/audio/voices.h"
#include "engine/scene/component.h"

namespace engine {

// The one that hears: of those that are on, the last that was switched on. Without any, places don't count.
class AudioListener : public Component {
    TARN_TYPE(AudioListener, Component, "AudioListener")
  public:
    void Enabled() override;
    void Disabled() override;
};

// Where the events of the SoundEngine are heard, if that isn't at the AudioListener.
class SoundEventListener : public Component {
    TARN_TYPE(SoundEventListener, Component, "SoundEventListener")
  public:
    void Enabled() override { Voices::SetEventListener(Owner()); }
    void Disabled() override {
        if (Voices::EventListener() == Owner()) Voices::SetEventListener(nullptr);
    }
};

class AudioSource : public Component {
    TARN_TYPE(AudioSource, Component, "AudioSource")
  public:
    static void Describe(TypeBuilder<AudioSource>& type);

    std::shared_ptr<AudioClip> clip;
    bool loop = false;
    bool playOnEnable = false;
    bool stream = false;        // for music: one such sound at a time
    float near = 2, range = 0;  // metres; without a range it is heard everywhere alike

    float Volume() const { return volume_; }
    void SetVolume(float volume);

    void Play();  // the clip, from its begin
    void Stop();
    bool IsPlaying() const { return Voices::IsPlaying(voice_); }
    void PlayOneShot(const std::shared_ptr<AudioClip>& once, float volume = 1);  // beside what plays already
    static void PlayClipAtPoint(const std::shared_ptr<AudioClip>& once, const Vec3& position,
                                float volume = 1);

    void Enabled() override;
    void Disabled() override { Stop(); }

  private:
    VoiceSettings Settings(const std::shared_ptr<AudioClip>& played, float volume) const;

    float volume_ = 1;
    Voices::Id voice_ = 0;
};

}  // namespace engine
