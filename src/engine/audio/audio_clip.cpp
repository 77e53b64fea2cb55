/*
 * Makes clips from stored sound bytes, decodes them in the background when samples are first asked
 * for, and limits the memory that samples take. Samples() answers what is there or starts a
 * decode, whose second callback passes the result to TakeSamples. Only TakeSamples changes
 * samples_, and it keeps the shared list and decodedSize in step with it. Neither is locked, so
 * these methods belong on one thread.
 */
#include "engine/audio/audio_clip.h"

#include <algorithm>

#include "engine/audio/sound_file.h"
#include "engine/base/console.h"
#include "engine/base/worker.h"

namespace engine {

namespace {

constexpr size_t mostSamples = 48 << 20;  // bytes

// Those with samples, the one that was played last at the end.
std::vector<AudioClip*>& Decoded() {
    // Not deleted at exit, as clips that end late still take themselves out of it.
    static auto* decoded = new std::vector<AudioClip*>;
    return *decoded;
}
size_t decodedSize = 0;

}  // namespace

std::shared_ptr<AudioClip> AudioClip::Create(std::span<const uint8_t> bytes,
                                             std::shared_ptr<const void> memory) {
    const std::optional<float> seconds = SoundLength(bytes);
    if (!seconds) return nullptr;
    std::shared_ptr<AudioClip> clip(new AudioClip);
    clip->bytes_ = bytes;
    clip->memory_ = std::move(memory);
    clip->seconds_ = *seconds;
    return clip;
}

std::shared_ptr<Asset> AudioClip::Load(const PackedAsset& packed, AssetSource&) {
    std::shared_ptr<AudioClip> clip = Create(packed.bytes, packed.memory);
    if (!clip) LogError("{0}: it is no sound that can be played", packed.path);
    return clip;
}

AudioClip::~AudioClip() {
    // The list holds plain pointers, so the clip must leave it before it is gone.
    TakeSamples(nullptr);
}

std::string_view AudioClip::ShortName() const {
    std::string_view file = name;
    // Without a slash, npos + 1 wraps to 0 and nothing is cut.
    file.remove_prefix(file.rfind('/') + 1);
    return file.substr(0, file.find('.'));
}

void AudioClip::TakeSamples(Mixer::Samples samples) {
    std::vector<AudioClip*>& decoded = Decoded();
    if (samples_) {
        decodedSize -= Mixer::SizeOf(samples_);
        std::erase(decoded, this);
    }
    samples_ = std::move(samples);
    if (!samples_) return;
    decodedSize += Mixer::SizeOf(samples_);
    // Being last, this clip keeps its samples even if it alone exceeds the limit. With 30 and 15
    // MiB held and 10 added, 55 is over 48, so the first goes and 25 remain.
    decoded.push_back(this);
    // Whatever still plays one holds its samples.
    while (decodedSize > mostSamples && decoded.front() != this) decoded.front()->TakeSamples(nullptr);
}

const Mixer::Samples& AudioClip::Samples() {
    if (samples_) {
        std::vector<AudioClip*>& decoded = Decoded();
        const auto own = std::find(decoded.begin(), decoded.end(), this);
        // Moves this clip to the end and keeps the order of the rest: a, b, c becomes b, c, a.
        std::rotate(own, own + 1, decoded.end());
    } else if (Mixer::IsOpen() && !isDecoding_ && !isDamaged_) {
        // Keeps further calls from starting a second decode while this one runs.
        isDecoding_ = true;
        const auto made = std::make_shared<Mixer::Samples>();
        // The clip may be gone by then; its bytes must not, and end on this thread, as they may belong to an asset.
        RunInBackground([made, bytes = bytes_] { *made = Mixer::Decode(bytes); },
                        [made, self = Ref<AudioClip>(this), memory = memory_] {
                            AudioClip* clip = self.Get();
                            if (!clip) return;
                            clip->isDecoding_ = false;
                            clip->isDamaged_ = !*made;
                            if (clip->isDamaged_) LogError("Sound {0} can't be decoded", clip->name);
                            clip->TakeSamples(std::move(*made));
                        });
    }
    return samples_;
}

}  // namespace engine
