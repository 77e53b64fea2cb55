/*
 * Keeps the list of sounding voices and decides what the mixer gets of them. Play adds a voice and
 * renders it at once; Update counts down its time, drops it when it is over and renders the
 * others. Render asks Hear for the volume of both ears, then begins the sound, changes its volume
 * or takes a loop off its channel. Time comes from the caller's seconds and not from the mixer, so
 * voices also end without a sound card.
 */
#include "engine/audio/voices.h"

#include <algorithm>
#include <cmath>

#include "engine/base/console.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

struct Voice {
    Voices::Id id = 0;
    VoiceSettings settings;
    double left = 0;  // seconds
    // Tells a voice whose emitter is gone from one that had none to begin with.
    bool hadEmitter = false;
    bool isWaiting = true;  // for its samples
    int channel = -1;
    float sentLeft = -1, sentRight = -1;
};

struct State {
    // Ids grow and new voices go to the end, so the order holds by itself; Find's binary search
    // needs it.
    std::vector<Voice> voices;  // by id
    Ref<SceneObject> listener, eventListener;
    Voices::Id lastId = 0;
};

State& Get() {
    static auto* state = new State;
    return *state;
}

Voice* Find(Voices::Id id) {
    std::vector<Voice>& voices = Get().voices;
    const auto found =
        std::lower_bound(voices.begin(), voices.end(), id,
                         [](const Voice& voice, Voices::Id wanted) { return voice.id < wanted; });
    return found != voices.end() && found->id == id ? &*found : nullptr;
}

void Silence(const Voice& voice) {
    // A stream that hasn't begun has no music in the mixer to stop.
    if (voice.settings.streams && !voice.isWaiting) Mixer::StopStream();
    if (voice.channel >= 0) Mixer::Stop(voice.channel);
}

struct Ears {
    bool exist = false;
    Vec3 position{0, 0, 0}, right = right3;
};

// What is on the left of the picture is heard on the left, however the hero stands who hears the events.
Ears FindEars(bool forEvents) {
    const SceneObject *camera = Get().listener.Get(), *hero = Get().eventListener.Get();
    // Events are heard from the hero if there is one, other sounds from the camera; each falls
    // back on the other.
    const SceneObject* place = (forEvents && hero) || !camera ? hero : camera;
    if (!place) return {};
    return {true, place->GetTransform()->Position(), (camera ? camera : place)->GetTransform()->Right()};
}

// What each ear hears of it.
void Hear(Voice& voice, const Ears& ears, float& left, float& right) {
    const VoiceSettings& settings = voice.settings;
    left = right = std::max(settings.volume, 0.0f);
    if (settings.range <= 0) return;
    if (const SceneObject* emitter = settings.emitter.Get()) {
        // The place is kept, so a sound that outlives its emitter goes on from where that was
        // last.
        voice.settings.position = emitter->GetTransform()->Position();
    }
    if (!ears.exist) return;
    const Vec3 way = settings.position - ears.position;
    const float distance = Length(way);
    // The floor keeps the division below finite when `near` reaches `range`.
    const float fade = std::max(settings.range - settings.near, 0.01f);
    // 1 up to `near`, 0 from `range` on. With near 2 and range 10, a distance of 6 gives a share
    // of 0.5 and, squared, a quarter of the volume.
    const float share = 1 - Clamp01((distance - settings.near) / fade);
    // Twice as far sounds half as loud. What is close comes from everywhere.
    const float volume = left * share * share;
    // From -1, fully left, to 1, fully right. Straight to the right, the left ear gets 0.3 of the
    // volume and the right ear all of it. At 1 metre with near 2 the side is only 0.5, and the
    // left ear gets 0.65.
    const float side = distance > 0 ? glm::dot(way, ears.right) / std::max(distance, settings.near) : 0;
    constexpr float otherEar = 0.7f;  // that much less on the far side
    left = volume * (1 - otherEar * std::max(side, 0.0f));
    right = volume * (1 + otherEar * std::min(side, 0.0f));
}

// Its sound begins once the samples are there and it can be heard, unless the moment has passed. What is out of
// reach leaves the mixer's few channels to others.
void Begin(Voice& voice, float left, float right) {
    constexpr double latest = 0.5;
    AudioClip& clip = *voice.settings.clip;
    if (voice.settings.streams) {
        // Set before the attempt, so that a stream that fails is logged once and not tried again
        // in each frame.
        voice.isWaiting = false;
        if (!Mixer::PlayStream(clip.Bytes(), clip.Memory(), voice.settings.loops, left)) {
            LogError("Sound {0} can't be played", clip.name);
        }
        return;
    }
    const Mixer::Samples& samples = clip.Samples();
    if (!samples) return;
    // The difference is the time since Play. A clip of 2 seconds with 1.7 left is 0.3 late and
    // still begins, from its start; with 1.4 left it is dropped.
    if (voice.settings.loops || clip.Length() - voice.left < latest) {
        voice.channel = Mixer::Play(samples, voice.settings.loops, left, right);
    }
    // A single sound gets one try: without a free channel it stays silent until its time is over.
    voice.isWaiting = voice.settings.loops && voice.channel < 0;  // until a channel is free
}

void Render(Voice& voice, const Ears& ears) {
    if (!Mixer::IsOpen()) return;
    constexpr float audible = 0.004f;
    float left = 0, right = 0;
    Hear(voice, ears, left, right);
    // A stream counts as heard even at volume 0, so turning music down doesn't make it start over.
    const bool isHeard = left + right > audible || voice.settings.streams;
    if (voice.isWaiting) {
        if (!isHeard) return;
        Begin(voice, left, right);
    } else if (!isHeard && voice.settings.loops) {
        // A loop out of reach goes back to waiting, and begins from its start when it can be heard
        // again.
        Silence(voice);
        voice.channel = -1;
        voice.isWaiting = true;
        return;
    } else if (std::abs(left - voice.sentLeft) + std::abs(right - voice.sentRight) > audible) {
        constexpr float atOnce = 0.1f;  // of what music gets louder or quieter by
        if (voice.settings.streams) {
            // Music moves by at most 0.1 a call: from 1 towards 0.3 it goes to 0.9, then 0.8. What
            // was really sent is stored below, so the next call goes on from there.
            left = right = std::clamp(left, voice.sentLeft - atOnce, voice.sentLeft + atOnce);
            Mixer::SetStreamVolume(left);
        }
        if (voice.channel >= 0) Mixer::SetVolume(voice.channel, left, right);
    } else {
        // The sent values stay as they were, so small changes add up until they are worth sending.
        return;
    }
    voice.sentLeft = left;
    voice.sentRight = right;
}

}  // namespace

Voices::Id Voices::Play(VoiceSettings settings) {
    if (!settings.clip) return 0;
    State& state = Get();
    if (settings.streams) {
        // Backwards, because Stop erases from the list that is being walked.
        for (size_t i = state.voices.size(); i-- > 0;) {
            if (state.voices[i].settings.streams) Stop(state.voices[i].id);
        }
    }
    Voice voice{.id = ++state.lastId, .settings = std::move(settings)};
    voice.left = voice.settings.clip->Length();
    voice.hadEmitter = static_cast<bool>(voice.settings.emitter);
    Render(voice, FindEars(voice.settings.ofEvent));
    state.voices.push_back(std::move(voice));
    return state.lastId;
}

void Voices::Stop(Id id) {
    Voice* voice = Find(id);
    if (!voice) return;
    // The voice must be silenced first; the erase leaves the pointer to another voice or to none.
    Silence(*voice);
    Get().voices.erase(Get().voices.begin() + (voice - Get().voices.data()));
}

void Voices::StopAll() {
    for (const Voice& voice : Get().voices) Silence(voice);
    Get().voices.clear();
}

bool Voices::IsPlaying(Id id) {
    return Find(id);
}

void Voices::SetVolume(Id id, float volume) {
    if (Voice* voice = Find(id)) voice->settings.volume = volume;
}

void Voices::SetListener(SceneObject* listener) {
    Get().listener = listener;
}

void Voices::SetEventListener(SceneObject* listener) {
    Get().eventListener = listener;
}

SceneObject* Voices::EventListener() {
    return Get().eventListener.Get();
}

Vec2 Voices::Heard(Id id) {
    Vec2 heard(0);
    // Worked out afresh and not taken from what was sent, so it also answers without an open
    // mixer.
    if (Voice* voice = Find(id)) Hear(*voice, FindEars(voice->settings.ofEvent), heard.x, heard.y);
    return heard;
}

void Voices::Update(float seconds) {
    const Ears ears = FindEars(false), eventEars = FindEars(true);
    std::erase_if(Get().voices, [&](Voice& voice) {
        const bool lostEmitter = voice.hadEmitter && !voice.settings.emitter;
        if (voice.settings.loops) {
            // A loop would go on forever without its emitter, so it ends with it. A single sound
            // plays to its end.
            if (lostEmitter) Silence(voice);
            if (lostEmitter) return true;
        } else if ((voice.left -= seconds) <= 0) {
            return true;  // the mixer comes to its end by itself, a little later
        }
        Render(voice, voice.settings.ofEvent ? eventEars : ears);
        return false;
    });
    // Called even when no voice is left, since faded music still has to be freed and a waiting
    // piece begun.
    Mixer::UpdateStream();
}

}  // namespace engine
