/*
 * Records mono 16-bit samples through SDL's queue: Open starts a device without a callback, so
 * sound gathers until Read takes it out.
 */
#include "engine/audio/microphone.h"

#include <SDL2/SDL.h>

#include "engine/base/console.h"

namespace engine {

std::unique_ptr<Microphone> Microphone::Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = rate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 1;
    wanted.samples = 1024;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        if (const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 1, &wanted, nullptr, 0)) {
            // SDL opens a device paused, and 0 sets it recording.
            SDL_PauseAudioDevice(device, 0);
            return std::unique_ptr<Microphone>(new Microphone(device));
        }
        // Balances the init above when no device opens; otherwise the destructor does so.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    Log("There is no microphone: {0}", SDL_GetError());
    return nullptr;
}

Microphone::~Microphone() {
    SDL_CloseAudioDevice(device_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

std::vector<int16_t> Microphone::Read() {
    std::vector<int16_t> samples(SDL_GetQueuedAudioSize(device_) / sizeof(int16_t));
    const uint32_t size =
        SDL_DequeueAudio(device_, samples.data(), static_cast<uint32_t>(samples.size() * sizeof(int16_t)));
    // Cuts the buffer to what was really delivered, which is empty when nothing was queued.
    samples.resize(size / sizeof(int16_t));
    return samples;
}

}  // namespace engine
