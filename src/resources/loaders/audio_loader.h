/*
 * A thin layer over BridgeLoader, which does the loading; only the casts to AudioClip are
 * particular to sounds.
 */
#pragma once
// Loads a sound clip by its path.

#include "engine/audio/audio_clip.h"
#include "resources/loaders/bridge_loader.h"

namespace Corvel {

class AudioLoader : public BridgeLoader {
  public:
    static constexpr std::string_view typeName = "AudioLoader";
    using Delegate = engine::Callback<void(bool, const std::shared_ptr<engine::AudioClip>&)>;

    // Hold it until Release.
    static std::shared_ptr<AudioLoader> Load(std::string_view url, Delegate callback = {});
    std::shared_ptr<engine::AudioClip> ResultAudioClip() const;

  protected:
    // Passes the asset on whatever its kind; one that is no clip shows as null in ResultAudioClip.
    LoadedObject Take(const std::shared_ptr<engine::Asset>& asset) const override { return asset; }
    std::string_view TypeName() const override { return typeName; }
};

}  // namespace Corvel
