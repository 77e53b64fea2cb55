#pragma once
// What comes out of the loudspeakers, over SDL2_mixer; only this file's other half knows it. Until Open, and
// without a sound card, everything is silent and costs nothing: nobody above relies on what the mixer says
// about time. Main thread, except Decode.

#include <memory>
#include <span>

namespace engine {

class Mixer {
  public:
    static constexpr int channelCount = 64;

    static bool Open();  // false without a sound card
    static void Close();
    static bool IsOpen();
    static void Pause(bool paused);

    // Samples as the mixer takes them. Any thread; none when the bytes are damaged.
    using Samples = std::shared_ptr<void>;
    static Samples Decode(std::span<const uint8_t> bytes);
    static size_t SizeOf(const Samples& samples);

    // The channel, or -1 when all are busy. Volumes go from 0 to 1.
    static int Play(const Samples& samples, bool loops, float left, float right);
    static void SetVolume(int channel, float left, float right);
    static void Stop(int channel);

    // One long sound at a time is decoded while it plays, and holds the memory of its bytes meanwhile. The one before fades
    // first.
    static bool PlayStream(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory, bool loops,
                           float volume);
    static void SetStreamVolume(float volume);
    static void StopStream();
    static void UpdateStream();  // once a frame
};

}  // namespace engine
