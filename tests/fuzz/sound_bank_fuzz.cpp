#include "engine/audio/mixer.h"
#include "engine/audio/sound_bank.h"
#include "engine/audio/sound_file.h"
#include "engine/base/console.h"

// A sound bank: what is taken has its sounds inside the bank, and they can be decoded or are refused.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    engine::console::SetPrinted(engine::LogKind::Exception);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    engine::Mixer::Open();
    engine::SoundBankData bank;
    if (!bank.Read({data, size})) return 0;
    bank.FindMistakes();
    for (const engine::SoundBankData::Sound& sound : bank.sounds) {
        if (engine::SoundLength(sound.bytes).value_or(100) < 1) engine::Mixer::Decode(sound.bytes);
    }
    return 0;
}
