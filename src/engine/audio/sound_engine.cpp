/*
 * Finds a posted event by name, chooses one of its clips and hands it to Voices, keeping a record
 * in `playing_` while it sounds. Switches and states are read once, at the post; parameters also
 * reach sounds that already play, through `volumesChanged_` and Update. Stopping only silences a
 * record. Update removes it later and runs the callbacks after its loop, when they can change
 * `playing_` without harm. `events_` points into the banks, so FindEvents must follow each change
 * to `banks_`.
 */
#include "engine/audio/sound_engine.h"

#include <algorithm>

#include "engine/base/console.h"
#include "engine/base/random.h"
#include "engine/scene/world.h"

namespace engine {

SoundEngine& SoundEngine::Get() {
    // It is never deleted, so it can still be used while other statics are destroyed at exit.
    static auto* sounds = new SoundEngine;
    return *sounds;
}

// --- Banks

SoundResult SoundEngine::LoadBank(std::span<const uint8_t> bytes, const std::shared_ptr<const void>& memory,
                                  uint32_t& bankId, std::string_view name) {
    constexpr uintptr_t alignment = 16;
    if (reinterpret_cast<uintptr_t>(bytes.data()) % alignment != 0) return SoundResult::NotAligned;
    for (const auto& bank : banks_) {
        // A bank is known by the address of its bytes, not by their content: a copy elsewhere
        // counts as another bank.
        if (bank->memory == bytes.data()) return SoundResult::AlreadyLoaded;
    }
    SoundBankData data;
    if (!data.Read(bytes)) return SoundResult::InvalidFile;
    // Banks and posted events draw their ids from one counter that begins at 1, so 0 stays free
    // for no bank and no sound.
    auto bank = std::make_unique<Bank>(Bank{++lastId_, bytes.data(), std::move(data.list), {}});
    for (const SoundBankData::Sound& sound : data.sounds) {
        // The clip gets the shared memory along with its bytes, as they lie in the bank's own
        // block.
        std::shared_ptr<AudioClip> clip = AudioClip::Create(sound.bytes, memory);
        if (!clip) {
            LogError("{0}: {1} is no sound that can be played", name, sound.name);
            continue;
        }
        clip->name = sound.name;
        bank->clips.emplace(sound.name, std::move(clip));
    }
    bankId = bank->id;
    banks_.push_back(std::move(bank));
    FindEvents();
    return SoundResult::Success;
}

SoundResult SoundEngine::UnloadBank(uint32_t bankId) {
    const auto found =
        std::find_if(banks_.begin(), banks_.end(), [bankId](const auto& bank) { return bank->id == bankId; });
    if (found == banks_.end()) return SoundResult::UnknownBank;
    // This comes before the erase: a record's `volumeBy` points to strings in the bank. With its
    // voice at 0, Update no longer asks for its volume.
    StopWhere([bankId](const Playing& playing) { return playing.bank == bankId; });
    banks_.erase(found);
    FindEvents();
    return SoundResult::Success;
}

void SoundEngine::FindEvents() {
    // Built anew instead of patched: when two banks have an event of one name the later wins, and
    // once that is unloaded the earlier one's comes back.
    events_.clear();
    for (const auto& bank : banks_) {
        for (const SoundEvent& event : bank->list.events) events_[event.name] = {bank.get(), &event};
    }
}

// --- Events

uint32_t SoundEngine::PostEvent(std::string_view name, SceneObject* object, Ended ended) {
    const auto found = events_.find(name);
    const SoundEvent* event = found == events_.end() ? nullptr : found->second.event;
    if (event && event->action != SoundAction::Play) {
        // Without an object, Stop ends the target's sounds on whatever object they play. The new
        // record isn't in the list yet, so it can't be met here.
        StopWhere([&](const Playing& playing) {
            return event->action == SoundAction::StopAll ||
                   (playing.name == event->target && (!object || playing.object == object));
        });
    }
    Playing playing{.id = ++lastId_, .voice = 0, .object = object, .name = std::string(name), .ended = ended};
    if (event && event->action == SoundAction::Play) {
        playing.bank = found->second.bank->id;
        playing.volume = event->volume;
        // No copy is made; the span looks into the strings of the bank.
        playing.volumeBy = event->volumeBy.empty() ? found->second.bank->list.volumeBy : event->volumeBy;
        playing.voice = Voices::Play({.clip = Choose(found->second, object),
                                      .loops = event->loops,
                                      .streams = event->streams,
                                      .volume = VolumeOf(playing),
                                      .near = event->near,
                                      .range = event->range,
                                      .emitter = object,
                                      .position = object ? object->GetTransform()->Position() : zero3,
                                      .ofEvent = true});
    }
    // Voice 0 means that nothing sounds: an unknown event, a Stop, or no clip. The caller gets 0,
    // but a record with a callback is kept, so that Update still reports its end.
    const uint32_t id = playing.voice ? playing.id : 0;
    if (id || playing.ended) playing_.push_back(std::move(playing));
    return id;
}

const std::string* SoundEngine::FindChoice(const std::string& group, SceneObject* object) const {
    // The nearest object that has this group wins. With the group set on a hero and not on the
    // hand below it, a post on the hand finds the hero's value; one set on the hand itself would
    // come first. An object with other groups only is passed over.
    for (const SceneObject* at = object; at; at = at->Parent()) {  // set on the whole, posted on a part
        const auto own = switches_.find(at->InstanceId());
        if (own == switches_.end()) continue;
        const auto value = own->second.values.find(group);
        if (value != own->second.values.end()) return &value->second;
    }
    const auto state = states_.find(group);
    return state == states_.end() ? nullptr : &state->second;
}

std::shared_ptr<AudioClip> SoundEngine::Choose(const EventPlace& place, SceneObject* object) const {
    // These remain when no choice matches the value. If several match, the last counts.
    const std::vector<std::string>* sounds = &place.event->sounds;
    if (const std::string* value = FindChoice(place.event->group, object)) {
        for (const SoundChoice& choice : place.event->choices) {
            if (choice.value == *value) sounds = &choice.sounds;
        }
    }
    if (sounds->empty()) return nullptr;
    const int chosen = Random::Get().Range(0, static_cast<int>(sounds->size()));
    const auto clip = place.bank->clips.find((*sounds)[static_cast<size_t>(chosen)]);
    // LoadBank leaves out sounds that can't be played, so a listed name may have no clip.
    return clip == place.bank->clips.end() ? nullptr : clip->second;
}

template <class F>
void SoundEngine::StopWhere(F&& stops) {
    for (Playing& playing : playing_) {
        if (!stops(playing)) continue;
        // The record stays, so its callback runs from Update and not inside the call that stopped
        // it. Voice 0 belongs to nobody, so stopping it again does nothing.
        Voices::Stop(playing.voice);
        playing.voice = 0;
    }
}

void SoundEngine::StopEvent(uint32_t playingId) {
    StopWhere([playingId](const Playing& playing) { return playing.id == playingId; });
}

void SoundEngine::StopAll() {
    StopWhere([](const Playing&) { return true; });
}

void SoundEngine::Update(float seconds) {
    // Voices go first, so that a sound whose time runs out now is reported in this same call.
    Voices::Update(seconds);
    for (size_t i = 0; i < playing_.size();) {
        Playing& playing = playing_[i];
        if (playing.voice && Voices::IsPlaying(playing.voice)) {
            // This only stores the volume. The voices have been rendered above, so the change is
            // heard with the next Update.
            if (volumesChanged_) Voices::SetVolume(playing.voice, VolumeOf(playing));
            ++i;
            continue;
        }
        if (playing.ended) ended_.push_back(std::move(playing));
        playing_.erase(playing_.begin() + static_cast<std::ptrdiff_t>(i));
    }
    volumesChanged_ = false;
    if (ended_.empty()) return;
    // They may post further events, or end the banks.
    const std::vector<Playing> over = std::exchange(ended_, {});
    for (const Playing& playing : over) {
        // One callback that throws is reported and doesn't keep the rest from running.
        try {
            playing.ended(playing.name);
        } catch (...) {
            World::Get().ReportException(nullptr, std::current_exception());
        }
    }
}

// --- What they depend on

void SoundEngine::SetSwitch(std::string_view group, std::string_view value, SceneObject* object) {
    if (!object) return;
    // Entries of objects that are gone are swept out now and then, not at each call. If 100 of 200
    // remain, the next sweep comes at 200; if 20 remain, at 64.
    if (switches_.size() >= switchesToClean_) {
        std::erase_if(switches_, [](const auto& switches) { return !switches.second.object; });
        switchesToClean_ = std::max<size_t>(switches_.size() * 2, 64);
    }
    Switches& own = switches_[object->InstanceId()];
    own.object = object;
    own.values[std::string(group)] = value;
}

void SoundEngine::SetState(std::string_view group, std::string_view value) {
    states_[std::string(group)] = value;
}

void SoundEngine::SetParameter(std::string_view name, float value) {
    parameters_[std::string(name)] = value;
    volumesChanged_ = true;
}

float SoundEngine::Parameter(std::string_view name) const {
    constexpr float full = 100;
    const auto found = parameters_.find(name);
    return found == parameters_.end() ? full : found->second;
}

float SoundEngine::VolumeOf(const Playing& playing) const {
    float volume = playing.volume;
    // The parameters multiply: volume 0.8 with parameters at 50 and 25 gives 0.8 * 0.5 * 0.25 =
    // 0.1. One that isn't set counts as 100 and changes nothing, and values above 100 don't make
    // it louder.
    for (const std::string& name : playing.volumeBy) volume *= Clamp01(Parameter(name) / 100);
    return volume;
}

void SoundEngine::Suspend() {
    // This holds the mixer alone. The time of the voices runs by the seconds that Update is given.
    Mixer::Pause(true);
}

void SoundEngine::WakeUp() {
    Mixer::Pause(false);
}

}  // namespace engine
