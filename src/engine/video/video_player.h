#pragma once
// Stands in for a video: nothing is decoded, but it takes as long as the video would and tells its end, so that whatever
// waits for it goes on. A RawImage with the same texture shows a still picture meanwhile.

#include <span>

#include "engine/base/callback.h"
#include "engine/scene/component.h"

namespace engine {

class Texture;

class VideoPlayer : public Component {
    TARN_TYPE(VideoPlayer, Component, "VideoPlayer")
  public:
    static void Describe(TypeBuilder<VideoPlayer>& type);
    static constexpr int finishedPlaying = 4;

    std::string file;  // an MP4 file beside the bundles: "VideoRes/Intro.mp4"
    float length = 0;  // seconds; 0: what the file says of itself
    std::shared_ptr<Texture> texture;
    bool playsByItself = true;

    void Play();  // from the beginning
    bool IsPlaying() const { return left_ >= 0; }
    Event<int> onEvent;  // finishedPlaying

    void Started() override;
    void Update() override;

  private:
    double left_ = -1;
};

// Of an MP4 file, in seconds; 0 when it doesn't say.
double VideoLength(std::span<const uint8_t> file);

}  // namespace engine
