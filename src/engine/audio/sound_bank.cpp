/*
 * Turns a bank into bytes and back, and checks one for mistakes. Pack writes the signature, the
 * events as JSON, the number of sounds and then name and bytes of each; Read takes them in the
 * same order, so a change to one needs the same change in the other. FindMistakes compares the
 * names that events ask for with the sounds that are there, in both directions.
 */
#include "engine/audio/sound_bank.h"

#include <algorithm>

#include "engine/asset/packed_objects.h"
#include "engine/audio/sound_file.h"
#include "engine/base/format.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/json.h"

namespace engine {

namespace {
constexpr std::string_view signature = "TarnBnk1";
}

void SoundChoice::Describe(TypeBuilder<SoundChoice>& type) {
    type.Name("SoundChoice").Fields<&SoundChoice::value, &SoundChoice::sounds>();
}

void SoundEvent::Describe(TypeBuilder<SoundEvent>& type) {
    type.Name("SoundEvent")
        .Fields<&SoundEvent::name, &SoundEvent::action, &SoundEvent::target, &SoundEvent::sounds,
                &SoundEvent::group, &SoundEvent::choices, &SoundEvent::loops, &SoundEvent::streams,
                &SoundEvent::volume, &SoundEvent::near, &SoundEvent::range, &SoundEvent::volumeBy>();
}

void SoundEventList::Describe(TypeBuilder<SoundEventList>& type) {
    type.Name("SoundEventList").Fields<&SoundEventList::volumeBy, &SoundEventList::events>();
}

std::vector<uint8_t> SoundBankData::Pack() const {
    PackWriter writer;
    // The size stands before the bytes, where Read takes it with CountLeft.
    const auto add = [&writer](const auto& bytes) {
        writer.Count(bytes.size());
        writer.Raw(bytes.data(), bytes.size());
    };
    // No size goes before the signature: Read takes exactly as many characters as it expects.
    writer.Raw(signature.data(), signature.size());
    add(ToJson(list));
    writer.Count(sounds.size());
    for (const Sound& sound : sounds) {
        add(sound.name);
        add(sound.bytes);
    }
    return std::move(writer.bytes);
}

// Sounds are added to those already here, and a failure may leave the list and some sounds filled
// in, so start with an empty object and drop it on false.
bool SoundBankData::Read(std::span<const uint8_t> bytes) {
    PackReader reader(bytes);
    if (reader.Text(signature.size()) != signature) return false;
    std::string error;
    if (!FromJson(reader.Text(reader.CountLeft()), list, error)) return false;
    const size_t count = reader.CountLeft();
    for (size_t i = 0; i < count && !reader.Failed(); ++i) {
        Sound sound;
        sound.name = reader.Text(reader.CountLeft());
        const size_t size = reader.CountLeft();
        // Without the bytes the span stays empty; the check after the loop then decides about the
        // whole bank.
        if (const uint8_t* first = reader.Raw(size)) sound.bytes = {first, size};
        sounds.push_back(std::move(sound));
    }
    // Bytes left over count as damage, too.
    return !reader.Failed() && reader.Left() == 0;
}

std::vector<std::string> SoundBankData::FindMistakes() const {
    std::vector<std::string> mistakes;
    // False until an event asks for the sound.
    HashMap<std::string, bool> used;
    for (const Sound& sound : sounds) {
        used.emplace(sound.name, false);
        // Here the slow check is worth its time: it also finds Ogg pages whose checksum doesn't
        // match.
        if (!SoundLength(sound.bytes, true)) {
            mistakes.push_back(Format("{0}: it is no sound that the client can play", sound.name));
        }
    }
    HashMap<std::string, bool> names;
    for (const SoundEvent& event : list.events) {
        const auto fail = [&](std::string_view mistake) {
            mistakes.push_back(Format("event {0}: {1}", event.name, mistake));
        };
        const auto check = [&](const std::vector<std::string>& wanted) {
            if (wanted.empty()) fail("it has no sounds");
            for (const std::string& sound : wanted) {
                const auto found = used.find(sound);
                if (found == used.end())
                    fail(Format("there is no sound {0}", sound));
                else
                    found->second = true;
            }
        };
        if (event.name.empty()) fail("it has no name");
        if (!names.emplace(event.name, true).second) fail("there are two of this name");
        // The other actions play nothing, so their sounds and choices don't matter.
        if (event.action != SoundAction::Play) continue;
        // With choices, the event's own sounds are a fallback that may be missing. An event with
        // neither is reported as having no sounds.
        if (event.choices.empty() || !event.sounds.empty()) check(event.sounds);
        for (const SoundChoice& choice : event.choices) check(choice.sounds);
        if (!event.choices.empty() && event.group.empty()) fail("its choices need a group");
    }
    // This needs a second pass, since the last event may be the one that uses the first sound.
    for (const Sound& sound : sounds) {
        if (!used.at(sound.name)) mistakes.push_back(Format("{0}: no event plays it", sound.name));
    }
    return mistakes;
}

}  // namespace engine
