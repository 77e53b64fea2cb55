#include "messages/zip_tool.h"

#include <zlib.h>

namespace {

using Bytes = std::span<const uint8_t>;

void Offer(z_stream& stream, Bytes from, std::span<uint8_t> to) {
    stream.next_in = const_cast<Bytef*>(from.data());
    stream.avail_in = static_cast<uInt>(from.size());
    stream.next_out = to.data();
    stream.avail_out = static_cast<uInt>(to.size());
}

// The bytes that come out, at most as many as there is room for; 0 for a broken stream.
int Inflate(Bytes from, std::span<uint8_t> to) {
    static z_stream mUnCompressTool;
    static const bool isReady = inflateInit(&mUnCompressTool) == Z_OK;
    if (!isReady || to.empty() || inflateReset(&mUnCompressTool) != Z_OK) return 0;
    Offer(mUnCompressTool, from, to);
    const int result = inflate(&mUnCompressTool, Z_SYNC_FLUSH);
    const bool isSound = result == Z_OK || result == Z_STREAM_END || result == Z_BUF_ERROR;
    return isSound ? static_cast<int>(mUnCompressTool.total_out) : 0;
}

// 0 when the whole result has no room.
int Deflate(Bytes from, std::span<uint8_t> to) {
    static z_stream mCompressTool;
    static const bool isReady = deflateInit(&mCompressTool, Z_DEFAULT_COMPRESSION) == Z_OK;
    if (!isReady || deflateReset(&mCompressTool) != Z_OK) return 0;
    Offer(mCompressTool, from, to);
    return deflate(&mCompressTool, Z_FINISH) == Z_STREAM_END ? static_cast<int>(mCompressTool.total_out) : 0;
}

bool Grow(std::vector<uint8_t>& buffer, int needSize) {
    if (needSize > ZipTool::MAX_BUFFER_SIZE) return false;
    size_t size = buffer.size();
    while (needSize > 0 && size < static_cast<size_t>(needSize)) size += ZipTool::DEFAULT_BUFFER_SIZE;
    if (size != buffer.size()) buffer = std::vector<uint8_t>(size);
    return true;
}

// Empty when the range isn't inside.
Bytes Part(Bytes bytes, int position, int size) {
    if (position < 0 || size < 0 || static_cast<size_t>(position) > bytes.size()) return {};
    bytes = bytes.subspan(static_cast<size_t>(position));
    return static_cast<size_t>(size) <= bytes.size() ? bytes.first(static_cast<size_t>(size)) : Bytes();
}

}  // namespace

bool ZipTool::ReadyZipBuffer(std::span<uint8_t>& getBuffer, int needSize) {
    getBuffer = {};
    if (!Grow(zipBuffer, needSize)) return false;
    getBuffer = zipBuffer;
    return true;
}

bool ZipTool::_ResetResultBuffer(int needSize) {
    return Grow(resultBuffer, needSize);
}

bool ZipTool::PeekResultBuffer(std::span<uint8_t>& getBuffer) {
    getBuffer = resultBuffer;
    return true;
}

bool ZipTool::RestoreZipData(std::span<const uint8_t> zipData, int zipDataPos, int zipSize,
                             std::span<uint8_t> resultData, int resultDataSize) {
    if (resultDataSize < 0 || static_cast<size_t>(resultDataSize) > resultData.size()) return false;
    const std::span<uint8_t> result = resultData.first(static_cast<size_t>(resultDataSize));
    return Inflate(Part(zipData, zipDataPos, zipSize), result) == resultDataSize;
}

int ZipTool::ZipData(std::span<const uint8_t> scrData, int dataPos, int dataSize,
                     std::span<uint8_t>& resultData) {
    _ResetResultBuffer(dataSize);
    resultData = resultBuffer;
    return Deflate(Part(scrData, dataPos, dataSize), resultBuffer);
}

int ZipTool::Compress(int scrDataSize) {
    return _ResetResultBuffer(scrDataSize) ? Deflate(Part(zipBuffer, 0, scrDataSize), resultBuffer) : 0;
}

int ZipTool::UnCompress(int scrZipDataSize, int resultDataSize) {
    if (resultDataSize < 0 || !_ResetResultBuffer(resultDataSize)) return 0;
    const std::span<uint8_t> result = std::span(resultBuffer).first(static_cast<size_t>(resultDataSize));
    return Inflate(Part(zipBuffer, 0, scrZipDataSize), result);
}
