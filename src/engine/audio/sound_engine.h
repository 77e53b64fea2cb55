#pragma once
// Sounds by name: banks bring events, whoever wants to be heard posts one on an object. What an event plays
// may depend on a switch of that object or on a state of the whole game, its volume on parameters. An event
// whose bank isn't there is silent and ends at once; all others end by the game's clock. Main thread only.

#include <memory>
#include <span>
#include <unordered_map>

#include "engine/audio/sound_bank.h"
#include "engine/audio/voices.h"
#include "engine/base/callback.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/enum.h"

namespace engine {

TARN_ENUM(SoundResult, int, Success = 1, InvalidFile, NotAligned, AlreadyLoaded, UnknownBank)

class SoundEngine {
  public:
    static SoundEngine& Get();

    // The bytes begin at an address divisible by 16 and are read in place, so whatever still reads them shares their
    // memory. A sound in it that is none is named, after the bank's own name, and stays silent.
    SoundResult LoadBank(std::span<const uint8_t> bytes, const std::shared_ptr<const void>& memory,
                         uint32_t& bankId, std::string_view name = "A sound bank");
    // Ends its sounds, too.
    SoundResult UnloadBank(uint32_t bankId);

    // `ended` gets the event's name in a later frame. The answer, 0 for a silent event, is good for
    // StopEvent.
    using Ended = Callback<void(const std::string&)>;
    uint32_t PostEvent(std::string_view name, SceneObject* object, Ended ended = {});
    void StopEvent(uint32_t playingId);
    void StopAll();

    void SetSwitch(std::string_view group, std::string_view value, SceneObject* object);
    void SetState(std::string_view group, std::string_view value);
    void SetParameter(std::string_view name, float value);
    float Parameter(std::string_view name) const;  // 100 until it is set

    // While the program is in the background
    void Suspend();
    void WakeUp();
    void RenderAudio() { Update(0); }  // what was asked since the last frame sounds now

    void Update(float seconds);  // the frame's step

  private:
    struct Bank {
        uint32_t id;
        const uint8_t* memory;
        SoundEventList list;
        HashMap<std::string, std::shared_ptr<AudioClip>> clips;
    };
    struct EventPlace {
        Bank* bank;
        const SoundEvent* event;
    };
    struct Playing {
        uint32_t id;
        Voices::Id voice;
        Ref<SceneObject> object;
        std::string name;
        uint32_t bank;
        float volume;
        std::span<const std::string> volumeBy;  // of its bank, which doesn't go before it
        Ended ended;
    };
    struct Switches {
        Ref<SceneObject> object;
        HashMap<std::string, std::string> values;
    };

    std::shared_ptr<AudioClip> Choose(const EventPlace& place, SceneObject* object) const;
    const std::string* FindChoice(const std::string& group, SceneObject* object) const;
    float VolumeOf(const Playing& playing) const;
    void FindEvents();
    template <class F>
    void StopWhere(F&& stops);

    std::vector<std::unique_ptr<Bank>> banks_;
    HashMap<std::string, EventPlace> events_;  // the last bank that has it counts
    std::vector<Playing> playing_, ended_;
    std::unordered_map<int, Switches> switches_;  // by the object's instance id
    HashMap<std::string, std::string> states_;
    HashMap<std::string, float> parameters_;
    uint32_t lastId_ = 0;
    size_t switchesToClean_ = 64;
    bool volumesChanged_ = false;
};

}  // namespace engine
