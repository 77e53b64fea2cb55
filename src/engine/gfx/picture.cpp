/*
 * Reads PNG and JPEG files into RGBA pixels and writes such pixels as either. The first bytes of a
 * file decide which library gets it, and DecodePicture asks ReadPictureSize for the size before it
 * allocates. Files begin with the top row and pictures with the bottom one, so each library is
 * told to turn the rows round. Failures come back as an empty result.
 */
#include "engine/gfx/picture.h"

#include <memory>
#include <png.h>
#include <turbojpeg.h>

namespace engine {

namespace {

using JpegHandle = std::unique_ptr<void, int (*)(tjhandle)>;

bool IsPng(std::span<const uint8_t> bytes) {
    return bytes.size() > 8 && png_sig_cmp(bytes.data(), 0, 8) == 0;
}

// An open PNG file, which frees what it has asked for.
struct PngImage : png_image {
    // The library needs a zeroed struct with the version set before its first call.
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngImage() { png_image_free(this); }
};

// Pictures begin at the bottom: their rows are counted backwards.
int BackwardStride(const Picture& picture) {
    // For libpng a negative stride means that the bottom row comes first in memory, with the
    // pointer still at the start of the buffer. A width of 100 gives -400.
    return -picture.width * 4;
}

}  // namespace

bool ReadPictureSize(std::span<const uint8_t> bytes, int& width, int& height) {
    if (IsPng(bytes)) {
        PngImage png;
        if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return false;
        // Cut off before the conversion, so that a width above the range of int doesn't turn
        // negative; the limit below then refuses it.
        width = static_cast<int>(std::min<uint32_t>(png.width, INT32_MAX));
        height = static_cast<int>(std::min<uint32_t>(png.height, INT32_MAX));
    } else {
        const JpegHandle jpeg(tjInitDecompress(), tjDestroy);
        int sampling = 0, colors = 0;
        if (tjDecompressHeader3(jpeg.get(), bytes.data(), bytes.size(), &width, &height, &sampling,
                                &colors) != 0) {
            return false;
        }
    }
    return width > 0 && height > 0 && width <= largestPictureSide && height <= largestPictureSide;
}

Picture DecodePicture(std::span<const uint8_t> bytes) {
    Picture picture;
    // A refused size may already stand in width and height, so an empty picture is returned and
    // not this one. The limit keeps the pixels at 8192 * 8192 * 4 bytes, or 256 MiB, at most.
    if (!ReadPictureSize(bytes, picture.width, picture.height)) return {};
    picture.pixels.resize(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height) * 4);
    if (IsPng(bytes)) {
        PngImage png;
        png_image_begin_read_from_memory(&png, bytes.data(), bytes.size());
        png.format = PNG_FORMAT_RGBA;
        if (!png_image_finish_read(&png, nullptr, picture.pixels.data(), BackwardStride(picture), nullptr))
            return {};
    } else {
        const JpegHandle jpeg(tjInitDecompress(), tjDestroy);
        const int failed = tjDecompress2(jpeg.get(), bytes.data(), bytes.size(), picture.pixels.data(),
                                         picture.width, 0, picture.height, TJPF_RGBA, TJFLAG_BOTTOMUP);
        // Cameras write files that aren't quite right; what can be seen of them is shown.
        if (failed && tjGetErrorCode(jpeg.get()) != TJERR_WARNING) return {};
    }
    return picture;
}

void SpreadColors(Picture& picture) {
    const auto pixelAt = [&picture](int x, int y) {
        return &picture.pixels[static_cast<size_t>(y * picture.width + x) * 4];
    };
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            uint8_t* pixel = pixelAt(x, y);
            // A filled pixel keeps alpha 0 and so doesn't count as a neighbour itself. Colour thus
            // spreads by one pixel only, whatever the order, and a pixel with nothing visible
            // around it stays as it is.
            if (pixel[3] != 0) continue;
            int sum[3] = {}, count = 0;
            for (int row = std::max(y - 1, 0); row <= std::min(y + 1, picture.height - 1); ++row) {
                for (int column = std::max(x - 1, 0); column <= std::min(x + 1, picture.width - 1);
                     ++column) {
                    const uint8_t* beside = pixelAt(column, row);
                    if (beside[3] == 0) continue;
                    for (int i = 0; i < 3; ++i) sum[i] += beside[i];
                    ++count;
                }
            }
            // The plain mean, rounded down: reds of 200 and 101 give 150.
            for (int i = 0; i < 3 && count > 0; ++i) pixel[i] = static_cast<uint8_t>(sum[i] / count);
        }
    }
}

std::vector<uint8_t> EncodePng(const Picture& picture) {
    PngImage png;
    png.width = static_cast<uint32_t>(picture.width);
    png.height = static_cast<uint32_t>(picture.height);
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;
    // An upper bound for the file. The call below puts the real length into size, and the vector
    // is cut to it.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<uint8_t> bytes(size);
    if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, picture.pixels.data(),
                                   BackwardStride(picture), nullptr)) {
        return {};
    }
    bytes.resize(size);
    return bytes;
}

std::vector<uint8_t> EncodeJpeg(const Picture& picture, int quality) {
    const JpegHandle jpeg(tjInitCompress(), tjDestroy);
    unsigned long size = tjBufSize(picture.width, picture.height, TJSAMP_444);
    std::vector<uint8_t> bytes(size);
    uint8_t* place = bytes.data();
    // The buffer has the largest size a JPEG of this sampling can need, so the sampling has to be
    // the same in both calls. Without the no-realloc flag the library could move the data out of
    // the vector.
    if (tjCompress2(jpeg.get(), picture.pixels.data(), picture.width, 0, picture.height, TJPF_RGBA, &place,
                    &size, TJSAMP_444, quality, TJFLAG_BOTTOMUP | TJFLAG_NOREALLOC) != 0) {
        return {};
    }
    bytes.resize(size);
    return bytes;
}

}  // namespace engine
