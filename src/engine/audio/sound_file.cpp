/*
 * Works out how long a sound lasts by walking the container's pages or chunks, without decoding a
 * sample. SoundLength picks the walker by the first bytes; both walkers check that a piece fits in
 * what is left before they read it, and give the number of samples and the rate to Duration.
 * Whatever doesn't add up ends in no length.
 */
#include "engine/audio/sound_file.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "engine/base/bytes.h"

namespace engine {

namespace {

constexpr float longest = 24 * 3600;

std::optional<float> Duration(double samples, double rate) {
    // Written as negations so that a NaN fails, too. 96000 samples at a rate of 48000 give 2
    // seconds.
    if (!(rate >= 1000 && rate <= 400000) || !(samples > 0)) return std::nullopt;
    const auto seconds = static_cast<float>(samples / rate);
    return seconds <= longest ? std::optional(seconds) : std::nullopt;
}

// The checksum of Ogg's pages: a remainder by 0x04c11db7, highest bit first.
uint32_t Checksum(std::span<const uint8_t> page) {
    // Made once: entry i is the remainder of byte i after eight single steps, so the loop below
    // can take a whole byte at a time.
    static const std::array<uint32_t, 256> table = [] {
        std::array<uint32_t, 256> made{};
        for (uint32_t i = 0; i < made.size(); ++i) {
            uint32_t value = i << 24;
            for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? 0x04c11db7u : 0);
            made[i] = value;
        }
        return made;
    }();
    constexpr size_t own = 22;  // where the checksum itself stands, which counts as 0
    uint32_t value = 0;
    for (size_t i = 0; i < page.size(); ++i) {
        const uint8_t byte = i >= own && i < own + 4 ? 0 : page[i];
        value = value << 8 ^ table[value >> 24 ^ byte];
    }
    return value;
}

std::optional<float> OggLength(std::span<const uint8_t> bytes, bool everyByte) {
    constexpr size_t headSize = 27;
    constexpr std::string_view firstPacket("\x01vorbis", 7);
    constexpr uint8_t lastPage = 4;
    uint32_t rate = 0;
    int64_t samples = 0;
    bool isWhole = false;
    while (!bytes.empty()) {
        if (bytes.size() < headSize || !AsText(bytes).starts_with("OggS")) return std::nullopt;
        // Byte 26 tells how many size bytes follow the head, and their sum is the body. With two
        // of them, 255 and 10, the body begins at 29 and the page has 294 bytes.
        const size_t bodyAt = headSize + bytes[26];
        size_t size = bodyAt;
        if (bytes.size() < bodyAt) return std::nullopt;
        for (size_t i = headSize; i < bodyAt; ++i) size += bytes[i];
        if (bytes.size() < size) return std::nullopt;
        const std::span page = bytes.first(size);
        if (everyByte && Checksum(page) != GetLittle<uint32_t>(&page[22])) return std::nullopt;
        // A rate of 0 marks the first page, which must begin with the packet that tells the rate.
        if (rate == 0) {
            constexpr size_t rateAt = 12;
            if (!AsText(page.subspan(bodyAt)).starts_with(firstPacket) || size < bodyAt + rateAt + 4) {
                return std::nullopt;
            }
            rate = GetLittle<uint32_t>(&page[bodyAt + rateAt]);
        }
        samples = std::max(samples, GetLittle<int64_t>(&page[6]));  // -1 while no packet ends
        // Each page overwrites this, so the final one decides: a file cut off exactly between two
        // pages is still found out.
        isWhole = (page[5] & lastPage) != 0;
        bytes = bytes.subspan(size);
    }
    return isWhole ? Duration(static_cast<double>(samples), rate) : std::nullopt;
}

std::optional<float> WavLength(std::span<const uint8_t> bytes) {
    constexpr size_t headSize = 12, chunkHeadSize = 8, formatSize = 16;
    // SoundLength has made sure that these 12 bytes are there.
    bytes = bytes.subspan(headSize);
    double bytesInSecond = 0;
    uint32_t rate = 0, sampleSize = 0;
    while (bytes.size() >= chunkHeadSize) {
        const std::string_view name = AsText(bytes).substr(0, 4);
        const size_t size = GetLittle<uint32_t>(&bytes[4]);
        bytes = bytes.subspan(chunkHeadSize);
        if (size > bytes.size()) return std::nullopt;
        if (name == "fmt " && size >= formatSize) {
            rate = GetLittle<uint32_t>(&bytes[4]);
            // The bytes of one sample over all channels. With 4 of them, 384000 bytes at a rate of
            // 48000 are 96000 samples, or 2 seconds.
            sampleSize = GetLittle<uint16_t>(&bytes[12]);
            bytesInSecond = static_cast<double>(rate) * sampleSize;
        } else if (name == "data") {
            // Zero when the format hasn't come yet or has a zero in it; the division below relies
            // on this.
            if (bytesInSecond == 0) return std::nullopt;
            return Duration(static_cast<double>(size / sampleSize), rate);
        }
        // A chunk of odd size is followed by one byte of padding, which may be missing at the very
        // end.
        bytes = bytes.subspan(std::min(size + size % 2, bytes.size()));
    }
    return std::nullopt;
}

}  // namespace

std::optional<float> SoundLength(std::span<const uint8_t> bytes, bool everyByte) {
    const std::string_view text = AsText(bytes);
    if (text.starts_with("OggS")) return OggLength(bytes, everyByte);
    // The size is checked before `substr`, which throws when it begins past the end.
    if (text.starts_with("RIFF") && text.size() >= 12 && text.substr(8, 4) == "WAVE") return WavLength(bytes);
    return std::nullopt;
}

}  // namespace engine
