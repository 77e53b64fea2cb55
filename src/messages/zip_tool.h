#pragma once
// zlib compression for received packets and downloaded parts. The coders and the two staging buffers are
// shared and reused, so all of it belongs to one thread at a time, in practice the main one.

#include <cstdint>
#include <span>
#include <vector>

class ZipTool {
  public:
    static constexpr int DEFAULT_BUFFER_SIZE =
        128 * 1024;  // of each buffer at first, and its steps of growth
    static constexpr int MAX_BUFFER_SIZE = 1024 * 1024;

    // The input buffer of Compress and UnCompress, at least that large. Growing keeps nothing.
    static bool ReadyZipBuffer(std::span<uint8_t>& getBuffer, int needSize);
    static bool _ResetResultBuffer(int needSize);
    static bool PeekResultBuffer(std::span<uint8_t>& getBuffer);

    // True when exactly `resultDataSize` bytes came out and fit into `resultData`.
    static bool RestoreZipData(std::span<const uint8_t> zipData, int zipDataPos, int zipSize,
                               std::span<uint8_t> resultData, int resultDataSize);

    // Into the result buffer. They give the number of bytes, or 0 when the result doesn't fit there whole.
    static int ZipData(std::span<const uint8_t> scrData, int dataPos, int dataSize,
                       std::span<uint8_t>& resultData);
    static int Compress(int scrDataSize);

    // At most `resultDataSize` bytes of what the input buffer holds.
    static int UnCompress(int scrZipDataSize, int resultDataSize);

  private:
    static inline std::vector<uint8_t> zipBuffer = std::vector<uint8_t>(DEFAULT_BUFFER_SIZE);
    static inline std::vector<uint8_t> resultBuffer = std::vector<uint8_t>(DEFAULT_BUFFER_SIZE);
};
