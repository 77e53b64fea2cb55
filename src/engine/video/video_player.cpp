#include "engine/video/video_player.h"

#include "engine/application.h"
#include "engine/base/console.h"
#include "engine/base/file.h"
#include "engine/base/time.h"
#include "engine/gfx/texture.h"

namespace engine {

namespace {

using Bytes = std::span<const uint8_t>;

// Most significant byte first; 0 beyond the end.
uint64_t GetNumber(Bytes bytes, size_t at, size_t size) {
    uint64_t number = 0;
    for (size_t i = at; i < at + size; ++i) number = number << 8 | (i < bytes.size() ? bytes[i] : 0);
    return number;
}

// An MP4 file is a row of boxes, each with its size and a name of four letters before its content.
Bytes FindBox(Bytes boxes, std::string_view name) {
    while (boxes.size() >= 8) {
        uint64_t size = GetNumber(boxes, 0, 4);
        const size_t header = size == 1 ? 16 : 8;
        if (size == 1) size = GetNumber(boxes, 8, 8);
        if (size == 0 || size > boxes.size()) size = boxes.size();  // up to the end
        if (size < header) break;
        if (std::equal(name.begin(), name.end(), boxes.begin() + 4))
            return boxes.subspan(header, size - header);
        boxes = boxes.subspan(size);
    }
    return {};
}

}  // namespace

double VideoLength(Bytes file) {
    const Bytes header = FindBox(FindBox(file, "moov"), "mvhd");
    const bool isLong = GetNumber(header, 0, 1) == 1;
    const uint64_t ticksPerSecond = GetNumber(header, isLong ? 20 : 12, 4);
    const uint64_t ticks = GetNumber(header, isLong ? 24 : 16, isLong ? 8 : 4);
    if (ticks == (isLong ? UINT64_MAX : UINT32_MAX)) return 0;  // not known when it was written
    return ticksPerSecond > 0 ? static_cast<double>(ticks) / static_cast<double>(ticksPerSecond) : 0;
}

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& type) {
    type.Fields<&VideoPlayer::file, &VideoPlayer::length, &VideoPlayer::texture,
                &VideoPlayer::playsByItself>();
}

void VideoPlayer::Started() {
    if (playsByItself) Play();
}

void VideoPlayer::Play() {
    left_ = std::max(0.f, length);
    if (left_ > 0) return;
    std::string error = "doesn't say how long it is";
    const std::shared_ptr<const FileView> video =
        FileView::Open(Application::ContentPath() + "/" + file, error);
    if (video) left_ = VideoLength(video->Bytes());
    if (left_ == 0) LogWarning("{0}: {1} {2}, so it ends at once", DisplayText(), file, error);
}

// Videos don't slow down with the game.
void VideoPlayer::Update() {
    if (!IsPlaying()) return;
    left_ -= Time::UnscaledDelta();
    if (left_ <= 0) {
        left_ = -1;
        onEvent(finishedPlaying);
    }
}

}  // namespace engine
