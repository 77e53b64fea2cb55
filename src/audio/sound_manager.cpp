/*
 * Plays clips directly and remembers them by path, and offers this to scripts. Music runs on the
 * one audio source found in Started, so a new piece replaces the old; single sounds are played at
 * a point in the world. Play asks for the player's setting itself, while PlayBacksound goes by the
 * caller's canPlay.
 */
#include "audio/sound_manager.h"

#include "engine/asset/resource_folder.h"
#include "engine/audio/audio_source.h"
#include "engine/base/settings.h"
#include "engine/script/binder.h"

void BindSoundManager(engine::script::Binder& binder) {
    using T = Velder::SoundManager;
    binder.Class<T>()
        .Methods<&T::Add, &T::Get, &T::LoadAudioClip, &T::CanPlayBackSound, &T::CanPlaySoundEffect,
                 &T::PlayBacksound, &T::Play, &T::PlayAwwise, &T::PlayAreaSoundAwwise>()
        .TakesNil();
}

namespace Velder {

void SoundManager::Started() {
    audio = GetComponent<engine::AudioSource>();
}

void SoundManager::Add(std::string_view key, const Clip& clip) {
    // The first clip under a key stays, a later one is ignored. Null clips aren't kept, so a path
    // that failed to load is tried again next time.
    if (clip) sounds.try_emplace(std::string(key), clip);
}

SoundManager::Clip SoundManager::Get(std::string_view key) const {
    const auto found = sounds.find(key);
    return found == sounds.end() ? nullptr : found->second;
}

SoundManager::Clip SoundManager::LoadAudioClip(std::string_view path) {
    if (Clip known = Get(path)) return known;
    const Clip clip = engine::ResourceFolder::Load<engine::AudioClip>(path);
    Add(path, clip);
    return clip;
}

bool SoundManager::CanPlayBackSound() {
    // On until something else is saved; any value but 1 means off.
    return engine::SavedSettings::Get().GetInt("Velder_BackSound", 1) == 1;
}

bool SoundManager::CanPlaySoundEffect() {
    return engine::SavedSettings::Get().GetInt("Velder_SoundEffect", 1) == 1;
}

void SoundManager::PlayBacksound(std::string_view name, bool canPlay) {
    if (!audio) return;
    // The name may be a whole path: "music/town" matches a playing clip called "town", which then
    // goes on without a new start.
    const bool isPlaying = audio->clip && name.find(audio->clip->ShortName()) != std::string_view::npos;
    if (isPlaying && canPlay) return;
    audio->Stop();
    // Without canPlay, or when the clip can't be loaded, the source is left stopped and empty.
    audio->clip = canPlay ? LoadAudioClip(name) : nullptr;
    if (!audio->clip) return;
    audio->loop = true;
    audio->Play();
}

void SoundManager::Play(const Clip& clip, const engine::Vec3& position) {
    if (clip && CanPlaySoundEffect()) engine::AudioSource::PlayClipAtPoint(clip, position);
}

}  // namespace Velder
