#pragma once
// Clips played directly, without events and banks: music and single sounds for scripts of the command framework.

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/ordered_map.h"
#include "engine/base/ref.h"
#include "facade/base.h"

namespace engine {
class AudioClip;
class AudioSource;
}  // namespace engine

namespace Velder {

class SoundManager : public Manager {
    TARN_TYPE(SoundManager, Manager, "Velder.SoundManager")
  public:
    using Clip = std::shared_ptr<engine::AudioClip>;

    // Once under each path
    void Add(std::string_view key, const Clip& clip);
    Clip Get(std::string_view key) const;       // none when there is none
    Clip LoadAudioClip(std::string_view path);  // of the program's own resources

    // The player's settings
    static bool CanPlayBackSound();
    static bool CanPlaySoundEffect();

    void PlayBacksound(std::string_view name,
                       bool canPlay);  // goes on if it plays already; false ends any music
    static void Play(const Clip& clip, const engine::Vec3& position);
    void PlayAwwise() {}
    void PlayAreaSoundAwwise() {}

    void Started() override;

  private:
    engine::Ref<engine::AudioSource> audio;
    engine::HashMap<std::string, Clip> sounds;
};

}  // namespace Velder
