/*
 * Plays short decoded sounds on the mixer's channels and one streamed piece of music beside them.
 * Until Open succeeds, Play, PlayStream and Stop leave the mixer alone. Music passes through two
 * slots: PlayStream puts a piece in `next`, and UpdateStream moves it to `stream` once the old one
 * has stopped, so it must be called regularly. Close halts the music and frees both slots before
 * it closes the device.
 */
#include "engine/audio/mixer.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <algorithm>
#include <cmath>

#include "engine/base/console.h"

namespace engine {

namespace {

struct Stream {
    Mix_Music* music = nullptr;
    std::shared_ptr<const void> memory;
    bool loops = false;
    float volume = 1;
};

bool isOpen = false;
Stream stream, next;  // the next one begins when the last has faded

void Free(Stream& ended) {
    // The decoder may still read the bytes, so the music goes before the memory that holds them.
    if (ended.music) Mix_FreeMusic(ended.music);
    ended = {};
}

SDL_RWops* Reader(std::span<const uint8_t> bytes) {
    return SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
}

int Loudness(float volume) {
    return static_cast<int>(std::lround(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME));
}

}  // namespace

bool Mixer::Open() {
    if (isOpen) return true;
    constexpr int rate = 48000, samplesAtOnce = 1024;
    // SDL chooses its converters with the first conversion. Two threads that do so at once may find none.
    SDL_AudioCVT first;
    SDL_BuildAudioCVT(&first, AUDIO_S16SYS, 1, rate / 2, AUDIO_F32SYS, 2, rate);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 ||
        Mix_OpenAudio(rate, MIX_DEFAULT_FORMAT, 2, samplesAtOnce) != 0) {
        Log("There is no sound: {0}", SDL_GetError());
        return false;
    }
    Mix_AllocateChannels(channelCount);
    return isOpen = true;
}

void Mixer::Close() {
    if (!isOpen) return;
    Mix_HaltMusic();
    Free(stream);
    Free(next);
    Mix_HaltChannel(-1);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    isOpen = false;
}

bool Mixer::IsOpen() {
    return isOpen;
}

void Mixer::Pause(bool paused) {
    if (!isOpen) return;
    paused ? Mix_Pause(-1) : Mix_Resume(-1);
    paused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

Mixer::Samples Mixer::Decode(std::span<const uint8_t> bytes) {
    Mix_Chunk* chunk = Mix_LoadWAV_RW(Reader(bytes), 1);
    if (!chunk) return nullptr;
    // From here the chunk belongs to the pointer, so an empty one is freed on the way out, too.
    Samples samples(chunk, [](void* made) { Mix_FreeChunk(static_cast<Mix_Chunk*>(made)); });
    return chunk->alen > 0 ? samples : nullptr;
}

size_t Mixer::SizeOf(const Samples& samples) {
    return static_cast<const Mix_Chunk*>(samples.get())->alen;
}

int Mixer::Play(const Samples& samples, bool loops, float left, float right) {
    if (!isOpen) return -1;
    int channel = 0;
    while (channel < channelCount && Mix_Playing(channel)) ++channel;
    if (channel == channelCount) return -1;
    SetVolume(channel, left, right);  // it would begin with that of the last sound
    return Mix_PlayChannel(channel, static_cast<Mix_Chunk*>(samples.get()), loops ? -1 : 0);
}

void Mixer::SetVolume(int channel, float left, float right) {
    // The channel takes the louder side, the panning the ratio: 0.5 and 0.1 become volume 64 of
    // 128 with panning 255 and 51. The floor of 0.001 keeps two zeros from dividing by zero and
    // still rounds to volume 0.
    const float louder = std::max({left, right, 0.001f});
    const auto side = [&](float volume) { return static_cast<Uint8>(std::lround(volume / louder * 255)); };
    Mix_Volume(channel, Loudness(louder));
    Mix_SetPanning(channel, side(left), side(right));
}

// What is cut off clicks, so it fades, however quickly.
void Mixer::Stop(int channel) {
    constexpr int milliseconds = 60;
    if (!isOpen) return;
    // Asking with -1 changes nothing. A channel that fades stays busy until it is done, so Play
    // passes over it.
    const bool isSilent = Mix_Volume(channel, -1) == 0;  // nothing fades then
    isSilent ? Mix_HaltChannel(channel) : Mix_FadeOutChannel(channel, milliseconds);
}

bool Mixer::PlayStream(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory, bool loops,
                       float volume) {
    // The old piece begins to fade before the new one is loaded, so it ends even when the new
    // bytes are damaged.
    StopStream();
    if (!isOpen) return true;
    Mix_Music* music = Mix_LoadMUS_RW(Reader(bytes), 1);
    if (!music) return false;
    next = {music, std::move(memory), loops, volume};
    UpdateStream();
    return true;
}

void Mixer::SetStreamVolume(float volume) {
    // While a piece waits, the volume is meant for it; the one that fades keeps its own.
    if (next.music) {
        next.volume = volume;
    } else if (isOpen) {
        Mix_VolumeMusic(Loudness(volume));
    }
}

void Mixer::StopStream() {
    constexpr int milliseconds = 300;
    Free(next);
    if (stream.music) Mix_FadeOutMusic(milliseconds);
}

void Mixer::UpdateStream() {
    constexpr int milliseconds = 50;  // music that loops may begin in the middle of a note
    if (stream.music && !Mix_PlayingMusic()) Free(stream);
    if (stream.music || !next.music) return;
    stream = std::exchange(next, {});
    Mix_VolumeMusic(Loudness(stream.volume));
    // Music counts its plays and a channel its repeats, so once is 1 here and 0 in Play. A piece
    // that fails stays in `stream` until the next call finds it not playing and frees it.
    if (Mix_FadeInMusic(stream.music, stream.loops ? -1 : 1, milliseconds) != 0) {
        LogError("Music can't be played: {0}", SDL_GetError());
    }
}

}  // namespace engine
