#pragma once
// A bank: sounds and the events that play them. tarnpack writes it from a folder ("UI.bnk/") with sounds and
// a list of events, events.json; docs/content.md tells what stands there. The client reads it in place.

#include <span>
#include <string>
#include <vector>

#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"

namespace engine {

TARN_ENUM(SoundAction, uint8_t, Play, Stop, StopAll)

// Sounds for one value of a switch or a state.
struct SoundChoice {
    std::string value;
    std::vector<std::string> sounds;
    static void Describe(TypeBuilder<SoundChoice>& type);
};

struct SoundEvent {
    std::string name;
    SoundAction action = SoundAction::Play;
    std::string target;               // of Stop: the event whose sounds end, on the same object
    std::vector<std::string> sounds;  // one of them by chance
    std::string group;                // the object's switch of this group decides, or else the state
    std::vector<SoundChoice> choices;
    bool loops = false, streams = false;
    float volume = 1;
    float near = 2, range = 0;          // metres; without a range it is heard everywhere alike
    std::vector<std::string> volumeBy;  // parameters from 0 to 100
    static void Describe(TypeBuilder<SoundEvent>& type);
};

struct SoundEventList {
    std::vector<std::string> volumeBy;  // of all events without their own
    std::vector<SoundEvent> events;
    static void Describe(TypeBuilder<SoundEventList>& type);
};

struct SoundBankData {
    struct Sound {
        std::string name;
        std::span<const uint8_t> bytes;
    };
    SoundEventList list;
    std::vector<Sound> sounds;

    std::vector<uint8_t> Pack() const;
    // The sounds stay in the given bytes. False when they are damaged.
    bool Read(std::span<const uint8_t> bytes);
    // What doesn't fit together, one line each.
    std::vector<std::string> FindMistakes() const;
};

}  // namespace engine
