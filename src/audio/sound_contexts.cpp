/*
 * Builds sound and music contexts from the text fields of table rows, and lets a SoundRef repeat
 * its clip. Init finds or adds an audio source and gives the TimerManager a step; each step runs
 * LoopPlaySound, which draws a new random interval after each play. Null ends this and may be
 * called repeatedly.
 */
#include "audio/sound_contexts.h"

#include "core/log.h"
#include "data/schema/teleports.h"
#include "engine/audio/audio_source.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/scene/scene_object.h"

namespace {

template <class T>
T Read(std::string_view text) {
    // Text that is no number reads as zero.
    return engine::ParseNumber<T>(text).value_or(T());
}

}  // namespace

namespace Vosk {

SoundContext::SoundContext(const VoskStaticDataSoundEle& row, std::shared_ptr<engine::AudioClip> clip)
    : id(row.Id),
      loop(engine::EqualsIgnoringCase(engine::Trim(row.loop), "true")),
      minInterval(Read<float>(row.minInterval)),
      maxInterval(Read<float>(row.maxInterval)),
      audioClip(std::move(clip)) {}

SoundRef::SoundRef(engine::Transform* at, std::shared_ptr<const SoundContext> context)
    : soundId(context->id), transform(at), soundContext(std::move(context)) {
    Init();
}

void SoundRef::Init() {
    engine::SceneObject* object = transform ? transform->Owner() : nullptr;
    if (!object) return;
    // Both start equal, so the first step plays at once instead of waiting for an interval.
    interval = time = NextInterval();
    audioSource = object->GetComponent<engine::AudioSource>();
    if (!audioSource) audioSource = object->AddComponent<engine::AudioSource>();
    self_ = std::make_shared<SoundRef*>(this);
    // The step holds only a weak pointer: once Null has dropped self_, a late call finds nothing
    // and doesn't touch a destroyed SoundRef.
    step_ = [self = std::weak_ptr(self_)](float seconds) {
        if (const auto live = self.lock()) (*live)->LoopPlaySound(seconds);
    };
    Manager::TimerManager::Instance()->ResignTimeAction(step_);
}

float SoundRef::NextInterval() const {
    return engine::Random::Get().Range(soundContext->minInterval, soundContext->maxInterval);
}

void SoundRef::LoopPlaySound(float seconds) {
    // With an interval of 2 and steps of 0.5 seconds, the clip sounds again on the fourth step
    // after the last play.
    if (time >= interval) {
        time = 0;
        interval = NextInterval();
        LogMgr::LogParam(LogMgr::Effect, "{0}", interval);
        if (audioSource && soundContext->audioClip) audioSource->PlayOneShot(soundContext->audioClip);
    }
    time += seconds;
}

void SoundRef::Null() {
    // Empty if Init found no object or Null has already run; then there is no step to take back.
    if (!self_) return;
    self_ = nullptr;
    if (auto* timers = Manager::TimerManager::Instance()) timers->UnResignTimeAction(step_);
    if (audioSource) audioSource->Destroy();
}

}  // namespace Vosk

MusicContext::MusicContext(const VoskStaticDataSoundEle& row, std::shared_ptr<engine::AudioClip> clip)
    : id(row.Id),
      cullingOffTime(Read<float>(row.cullingOffTime)),
      cullingOnTime(Read<float>(row.cullingOnTime)),
      weight(Read<int>(row.weight)),
      audioClip(std::move(clip)) {}
