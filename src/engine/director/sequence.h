#pragma once
// A scene that plays by itself: it runs through the items below its object in game time (sequence_item.h). One
// without items is a clock that tells its end. It rests while its object is inactive.
//
// Items and listeners may do anything to the sequence, also destroy it. What is added below it, or switched on
// there, counts from the next begin.

#include <vector>

#include "engine/base/callback.h"
#include "engine/director/sequence_item.h"
#include "engine/director/track_group.h"

namespace engine {

TARN_ENUM(SequenceState, uint8_t, Inactive, Playing, PreviewPlaying, Scrubbing, Paused)

class Sequence : public Component {
    TARN_TYPE(Sequence, Component, "Sequence")
  public:
    static void Describe(TypeBuilder<Sequence>& type);
    bool canSkip = true;

    // From where it stands, with its next update; goes on after a pause.
    void Play();
    void Pause();
    void Resume();
    // Back to the beginning. An idle one tells nobody.
    void Stop();
    // Jumps to the end and stops. Tells its end also while idle, so whoever waits for a sequence that hasn't
    // begun can be released.
    void Skip();
    void SetTime(float seconds);  // jumps there; idle ones stay idle

    float Time() const { return static_cast<float>(time_); }
    float Duration() const { return duration_; }
    void SetDuration(float seconds) { duration_ = seconds; }
    SequenceState State() const { return isJumping_ ? SequenceState::Scrubbing : state_; }

    Event<> onFinished;  // it has ended, or was stopped
    Event<> onPaused;

    void Update() override;
    void Destroyed() override;

  private:
    using Moment = SequenceItem::Moment;

    struct Entry {
        Ref<SequenceItem> item;
        Ref<ActorTrackGroup> group;  // none for those that need no actor
        Ref<SceneObject> actor;      // that has heard of its begin
        double begin, end;
        bool lasts, needsActor;
        bool isUnderWay = false;
        bool hasBegun = false;  // heard Trigger in this run
    };
    struct Mark {  // where an item begins, or an action ends
        double time;
        uint32_t entry;
        bool isEnd;
    };

    void Prepare();
    void Collect(const SceneObject& object, ActorTrackGroup* group);
    void SortMarks();
    void End();
    void Rewind();

    // All that call items answer false once the sequence has been moved, ended or destroyed by them: whoever walks
    // the items leaves them alone then.
    bool PlayTo(double time);
    bool JumpTo(double time);
    bool JumpForward(float way);
    bool JumpBack();
    bool Begin(Entry& entry);
    bool TellBegin(Entry& entry);
    bool Advance(Entry& entry, double from, double to);
    bool Finish(Entry& entry, double from);
    bool Tell(const Entry& entry, Moment moment, double time = 0, double deltaTime = 0);
    bool Tell(const Entry& entry, void (SequenceItem::*call)());
    bool TellUnderWay(void (SequenceItem::*call)());

    void SetUnderWay(Entry& entry, bool isUnderWay);
    void ReportMissingActor(const Entry& entry);

    float duration_ = 0;
    double time_ = 0;
    SequenceState state_ = SequenceState::Inactive;
    bool isJumping_ = false, isTellingEnd_ = false;
    bool isPrepared_ = false;  // the lists below are those of this run
    uint64_t begunIn_ = 0;     // the frame in which it was set going
    uint32_t turn_ = 0;        // changes whenever it is moved or ended
    std::vector<Entry> entries_;
    std::vector<Mark> marks_;         // by time
    size_t next_ = 0;                 // among the marks
    std::vector<uint32_t> underWay_;  // actions, in the order of their begin
};

// Has a sequence begin with the scene that it is in.
class SequenceTrigger : public Component {
    TARN_TYPE(SequenceTrigger, Component, "SequenceTrigger")
  public:
    static void Describe(TypeBuilder<SequenceTrigger>& type);
    Ref<Sequence> sequence;  // none: the first one on its object or below
    bool startsByItself = true;
    void Started() override;
};

}  // namespace engine
