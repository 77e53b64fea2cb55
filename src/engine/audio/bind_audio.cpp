/*
 * Registers the clip's facts and the source's playing controls with the script binder.
 */
#include "engine/audio/audio_source.h"
#include "engine/script/binder.h"

namespace engine {

void BindAudio(script::Binder& binder) {
    binder.Class<AudioClip>()
        .Property("length", &AudioClip::Length)
        .Property("shortName", &AudioClip::ShortName);
    // The 1.0f repeats the default volume of the C++ declarations, because a method pointer
    // carries no default arguments.
    binder.Class<AudioSource>()
        .Property("isPlaying", &AudioSource::IsPlaying)
        .Setters<&AudioSource::SetVolume>()
        .Methods<&AudioSource::Play, &AudioSource::Stop>()
        .Method("PlayOneShot", &AudioSource::PlayOneShot, 1.0f)
        .StaticMethod("PlayClipAtPoint", &AudioSource::PlayClipAtPoint, 1.0f);
}

}  // namespace engine
