#include "engine/audio/voices.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene_object.h"

namespace engine {

namespace {

struct Voice {
    Voices::Id id = 0;
    VoiceSettings settings;
    double left = 0;  // seconds
    bool hadEmitter = false;
    bool isWaiting = true;  // for its samples
    int channel = -1;
    float sentLeft = -1, sentRight = -1;
};

struct State {
    std::vector<Voice> voices;  // by id
    Ref<SceneObject> listener;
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
    if (voice.settings.streams && !voice.isWaiting) Mixer::StopStream();
    if (voice.channel >= 0) Mixer::Stop(voice.channel);
}

struct Ears {
    bool exist = false;
    Vec3 position{0, 0, 0}, right = right3;
};

Ears FindEars() {
    const SceneObject* listener = Get().listener.Get();
    if (!listener) return {};
    const Transform* at = listener->GetTransform();
    return {true, at->Position(), at->Right()};
}

// What each ear hears of it.
void Hear(Voice& voice, const Ears& ears, float& left, float& right) {
    const VoiceSettings& settings = voice.settings;
    left = right = std::max(settings.volume, 0.0f);
    if (settings.range <= 0) return;
    if (const SceneObject* emitter = settings.emitter.Get()) {
        voice.settings.position = emitter->GetTransform()->Position();
    }
    if (!ears.exist) return;
    const Vec3 way = settings.position - ears.position;
    const float distance = Length(way);
    const float fade = std::max(settings.range - settings.near, 0.01f);
    const float share = 1 - Clamp01((distance - settings.near) / fade);
    // Twice as far sounds half as loud. What is close comes from everywhere.
    const float volume = left * share * share;
    const float side = distance > 0 ? glm::dot(way, ears.right) / std::max(distance, settings.near) : 0;
    constexpr float otherEar = 0.7f;  // that much less on the far side
    left = volume * (1 - otherEar * std::max(side, 0.0f));
    right = volume * (1 + otherEar * std::min(side, 0.0f));
}

// Its sound begins once the samples are there, unless the moment has passed.
void Begin(Voice& voice, float left, float right) {
    constexpr double latest = 0.5;
    AudioClip& clip = *voice.settings.clip;
    if (voice.settings.streams) {
        voice.isWaiting = false;
        Mixer::PlayStream(clip.Bytes(), voice.settings.loops, left);
        return;
    }
    const Mixer::Samples& samples = clip.Samples();
    if (!samples) return;
    voice.isWaiting = false;
    if (voice.settings.loops || clip.Length() - voice.left < latest) {
        voice.channel = Mixer::Play(samples, voice.settings.loops, left, right);
    }
}

void Render(Voice& voice, const Ears& ears) {
    if (!Mixer::IsOpen()) return;
    float left = 0, right = 0;
    Hear(voice, ears, left, right);
    if (voice.isWaiting) {
        Begin(voice, left, right);
    } else if (constexpr float audible = 0.004f;
               std::abs(left - voice.sentLeft) + std::abs(right - voice.sentRight) > audible) {
        if (voice.settings.streams) Mixer::SetStreamVolume(left);
        if (voice.channel >= 0) Mixer::SetVolume(voice.channel, left, right);
    } else {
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
        for (size_t i = state.voices.size(); i-- > 0;) {
            if (state.voices[i].settings.streams) Stop(state.voices[i].id);
        }
    }
    Voice voice{.id = ++state.lastId, .settings = std::move(settings)};
    voice.left = voice.settings.clip->Length();
    voice.hadEmitter = static_cast<bool>(voice.settings.emitter);
    Render(voice, FindEars());
    state.voices.push_back(std::move(voice));
    return state.lastId;
}

void Voices::Stop(Id id) {
    Voice* voice = Find(id);
    if (!voice) return;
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

SceneObject* Voices::Listener() {
    return Get().listener.Get();
}

void Voices::Update(float seconds) {
    const Ears ears = FindEars();
    std::erase_if(Get().voices, [&](Voice& voice) {
        const bool lostEmitter = voice.hadEmitter && !voice.settings.emitter;
        if (voice.settings.loops) {
            if (lostEmitter) Silence(voice);
            if (lostEmitter) return true;
        } else if ((voice.left -= seconds) <= 0) {
            return true;  // the mixer comes to its end by itself, a little later
        }
        Render(voice, ears);
        return false;
    });
}

}  // namespace engine
