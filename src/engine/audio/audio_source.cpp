/*
 * Connects components to Voices: listeners set where sound is heard, and sources turn their fields
 * into VoiceSettings. A source keeps the id of the voice that Play started, while one-shots keep
 * none, so Stop, SetVolume and IsPlaying don't concern them.
 */
#include "engine/audio/audio_source.h"

#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// In the order in which they were switched on.
std::vector<AudioListener*>& Listeners() {
    static auto* listeners = new std::vector<AudioListener*>;
    return *listeners;
}

}  // namespace

void AudioListener::Enabled() {
    Listeners().push_back(this);
    Voices::SetListener(Owner());
}

void AudioListener::Disabled() {
    std::vector<AudioListener*>& listeners = Listeners();
    std::erase(listeners, this);
    // Falls back to the listener switched on last among those left: with A then B on, switching B
    // off gives A.
    Voices::SetListener(listeners.empty() ? nullptr : listeners.back()->Owner());
}

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Fields<&AudioSource::clip, &AudioSource::loop, &AudioSource::playOnEnable, &AudioSource::stream,
                &AudioSource::near, &AudioSource::range, &AudioSource::volume_>();
}

VoiceSettings AudioSource::Settings(const std::shared_ptr<AudioClip>& played, float volume) const {
    return {.clip = played, .volume = volume, .near = near, .range = range, .emitter = Owner()};
}

void AudioSource::SetVolume(float volume) {
    volume_ = volume;
    Voices::SetVolume(voice_, volume);
}

void AudioSource::Play() {
    // Comes before the check, so Play on a source that is switched off still ends the old voice.
    Stop();
    if (!IsActiveAndEnabled()) return;
    // Settings leaves out loops and streams, which keeps one-shots from taking them over.
    VoiceSettings settings = Settings(clip, volume_);
    settings.loops = loop;
    settings.streams = stream;
    voice_ = Voices::Play(std::move(settings));
}

void AudioSource::Stop() {
    Voices::Stop(voice_);
    voice_ = 0;
}

void AudioSource::PlayOneShot(const std::shared_ptr<AudioClip>& once, float volume) {
    // The volumes multiply: 0.5 on the source and 0.5 here give 0.25.
    if (IsActiveAndEnabled()) Voices::Play(Settings(once, volume_ * volume));
}

void AudioSource::PlayClipAtPoint(const std::shared_ptr<AudioClip>& once, const Vec3& position,
                                  float volume) {
    constexpr float heardWithin = 50;
    Voices::Play({.clip = once, .volume = volume, .range = heardWithin, .position = position});
}

void AudioSource::Enabled() {
    if (playOnEnable) Play();
}

}  // namespace engine
