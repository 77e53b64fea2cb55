#pragma once
// A sound as it is stored. It is decoded on another thread when it is first played, and the samples of what
// hasn't been heard for longest go once there are many. What plays needs no samples to know when it ends.

#include "engine/asset/asset_loader.h"
#include "engine/audio/mixer.h"

namespace engine {

class AudioClip : public Asset {
    TARN_TYPE(AudioClip, Asset, "AudioClip")
  public:
    // None when it is no sound.
    static std::shared_ptr<AudioClip> Create(std::span<const uint8_t> bytes,
                                             std::shared_ptr<const void> memory);
    static std::shared_ptr<Asset> Load(const PackedAsset& packed, AssetSource& others);
    ~AudioClip() override;

    float Length() const { return seconds_; }
    std::string_view ShortName() const;  // "bgm_town" of "Music/bgm_town.ogg"
    std::span<const uint8_t> Bytes() const { return bytes_; }
    const std::shared_ptr<const void>& Memory() const { return memory_; }  // that the bytes lie in

    // For whoever plays it: none until they are decoded.
    const Mixer::Samples& Samples();

  private:
    AudioClip() = default;
    void TakeSamples(Mixer::Samples samples);

    std::span<const uint8_t> bytes_;
    std::shared_ptr<const void> memory_;
    Mixer::Samples samples_;
    float seconds_ = 0;
    bool isDecoding_ = false, isDamaged_ = false;
};

}  // namespace engine
