/*
 * Turns the items below an object into marks sorted by time and walks these forwards or backwards,
 * telling the items what happens. Prepare collects and sorts once for each run; Update then plays
 * through PlayTo, SetTime and Skip go through JumpTo, and Rewind drops the lists and tells the
 * items Stop. `next_` parts the marks already passed from those to come, and `underWay_` holds the
 * actions between their two marks. Since items may call back into the sequence, a jump or rewind
 * changes `turn_`, and a walk that finds it changed gives up.
 */
#include "engine/director/sequence.h"

#include <algorithm>
#include <tuple>

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

// Times that should be the same differ by less, whatever has been added up to them.
constexpr double slack = 1e-4;

SceneObject* ActorOf(const Ref<ActorTrackGroup>& group) {
    const Transform* actor = group ? group->Actor() : nullptr;
    return actor ? actor->Owner() : nullptr;
}

}  // namespace

void Sequence::Describe(TypeBuilder<Sequence>& type) {
    type.Fields<&Sequence::duration_>(fieldReadOnly).Fields<&Sequence::canSkip>();
}

void Sequence::Play() {
    if (state_ == SequenceState::Paused) return Resume();
    if (state_ == SequenceState::Playing) return;
    state_ = SequenceState::Playing;
    // Update counts no time in this frame, so the first items begin at 0 whether or not an update
    // still follows in it.
    begunIn_ = engine::Time::Frame();
    Prepare();
}

void Sequence::Pause() {
    if (state_ != SequenceState::Playing) return;
    state_ = SequenceState::Paused;
    // onPaused stays silent when an item has moved or ended the sequence on hearing Pause.
    if (TellUnderWay(&SequenceItem::Pause)) onPaused();
}

void Sequence::Resume() {
    if (state_ != SequenceState::Paused) return;
    state_ = SequenceState::Playing;
    begunIn_ = engine::Time::Frame();
    TellUnderWay(&SequenceItem::Resume);
}

void Sequence::Stop() {
    if (state_ == SequenceState::Inactive) {
        Rewind();
    } else {
        End();
    }
}

void Sequence::Skip() {
    if (!canSkip) return;
    if (state_ != SequenceState::Inactive) {
        JumpTo(std::max(0.f, duration_));
        if (state_ == SequenceState::Inactive) return;  // an item has ended it
    } else if (isTellingEnd_) {
        // Without this, a listener of onFinished that calls Skip would bring on End and onFinished
        // again, without end.
        return;  // a listener asks for what it is being told
    }
    End();
}

void Sequence::SetTime(float seconds) {
    Prepare();
    JumpTo(std::max(0.f, std::min(seconds, duration_)));
}

void Sequence::Update() {
    if (state_ != SequenceState::Playing) return;
    const double passed = engine::Time::Frame() == begunIn_ ? 0 : engine::Time::DeltaExact();
    // If the duration has been set below the time already reached, the time doesn't run back and
    // the sequence ends at once. With a duration of 5 s and 4.99 s reached, a frame of 0.02 s
    // plays to exactly 5 and ends.
    const double end = std::max<double>(duration_, time_);
    if (PlayTo(std::min(time_ + passed, end)) && time_ >= end) End();
}

void Sequence::Destroyed() {
    if (World::Get().IsQuitting()) return;
    Rewind();  // what its items have done to others ends with it
}

// --- A run

void Sequence::Prepare() {
    if (isPrepared_) return;
    // Set before the items are told, because Initialize may call SetTime, which comes back here.
    isPrepared_ = true;
    Collect(*Owner(), nullptr);
    SortMarks();
    for (size_t i = 0; i < entries_.size(); ++i) {
        if (!Tell(entries_[i], &SequenceItem::Initialize)) return;
    }
}

void Sequence::Collect(const SceneObject& object, ActorTrackGroup* group) {
    // The nearest group at or above an item supplies its actor. The order of collecting also
    // decides which of two items comes first when both begin at the same time.
    if (ActorTrackGroup* own = object.GetComponent<ActorTrackGroup>()) group = own;
    for (Component* component : object.Components()) {
        SequenceItem* item = As<SequenceItem>(component);
        if (!item || !item->IsEnabled()) continue;
        const SequenceAction* action = As<SequenceAction>(item);
        const double begin = std::max(0.f, item->fireTime);
        const double end = begin + (action ? std::max(0.f, action->duration) : 0);
        const bool needsActor = item->NeedsActor();
        entries_.push_back(
            {item, needsActor ? group : nullptr, {}, begin, end, action != nullptr, needsActor});
    }
    for (const SceneObject* child : object.Children()) {
        // A child with a sequence of its own is left out together with everything below it.
        if (child->IsActive() && !child->GetComponent<Sequence>()) Collect(*child, group);
    }
}

void Sequence::SortMarks() {
    const Entry* late = nullptr;
    for (uint32_t i = 0; i < entries_.size(); ++i) {
        const Entry& entry = entries_[i];
        marks_.push_back({entry.begin, i, false});
        if (entry.lasts) marks_.push_back({entry.end, i, true});
        if (!late && entry.begin > duration_ + slack) late = &entry;
    }
    // At the same time, what ends makes room for what begins; only an action without a length ends after it.
    std::stable_sort(marks_.begin(), marks_.end(), [this](const Mark& a, const Mark& b) {
        const auto order = [this](const Mark& mark) {
            const Entry& entry = entries_[mark.entry];
            // An action that ends at 2 s (0) is told before one that begins there (1), while an
            // action of length 0 at 2 s gets its begin (1) before its end (2).
            return std::tuple(mark.time, !mark.isEnd ? 1 : entry.end > entry.begin ? 0 : 2);
        };
        return order(a) < order(b);
    });
    underWay_.reserve(entries_.size());
    if (late) {
        LogWarning("{0} ends after {1} s, so {2} at {3} s never comes", DisplayText(), duration_,
                   late->item->DisplayText(), late->begin);
    }
}

void Sequence::End() {
    // An item may destroy the sequence on hearing Stop; then there is no end left to tell.
    const Ref<Sequence> self = this;
    Rewind();
    if (!self) return;
    isTellingEnd_ = true;
    // The rewind comes first, so a listener may start the sequence afresh.
    onFinished();
    isTellingEnd_ = false;
}

void Sequence::Rewind() {
    // The lists are emptied before anyone hears Stop, so an item may play the sequence again from
    // there while `entries` still holds the old run. The loop below ignores what Tell answers, so
    // the rest hear Stop even then.
    const std::vector<Entry> entries = std::exchange(entries_, {});
    marks_.clear();
    underWay_.clear();
    next_ = 0;
    time_ = 0;
    state_ = SequenceState::Inactive;
    isJumping_ = isPrepared_ = false;
    ++turn_;
    for (const Entry& entry : entries) Tell(entry, Moment::Stop);
}

bool Sequence::PlayTo(double time) {
    const double from = time_;
    while (next_ < marks_.size() && marks_[next_].time <= time + slack) {
        // Copied and counted as passed before the item is told: the item may clear the list, and
        // after a pause the same mark must not come twice.
        const Mark mark = marks_[next_++];
        // A mark may lie up to the slack beyond `time`; the clock neither runs past the step nor
        // back.
        time_ = std::clamp(mark.time, time_, time);
        Entry& entry = entries_[mark.entry];
        // An item may pause the sequence: what comes behind it then waits.
        if (!(mark.isEnd ? Finish(entry, from) : Begin(entry)) || state_ != SequenceState::Playing)
            return false;
    }
    time_ = time;
    for (size_t i = 0; i < underWay_.size(); ++i) {
        if (!Advance(entries_[underWay_[i]], from, time)) return false;
    }
    return true;
}

bool Sequence::JumpTo(double time) {
    // If an item asks for this jump during another walk, that walk sees the new turn and stops.
    ++turn_;
    const double way = time - time_;
    time_ = time;
    isJumping_ = true;
    // What breaks off a jump is another jump or a rewind, and those reset `isJumping_` themselves.
    if (!(way < 0 ? JumpBack() : JumpForward(static_cast<float>(way)))) return false;
    for (size_t i = 0; i < underWay_.size(); ++i) {
        const Entry& entry = entries_[underWay_[i]];
        if (!Tell(entry, Moment::Jump, time - entry.begin, way)) return false;
    }
    isJumping_ = false;
    return true;
}

// `time_` is already the goal here. An action from 1 to 3 s that a jump to 10 s passes whole gets
// the times 2 and 9; if the jump goes to 3 s, it gets 2 and 2.0001, so the second still lies
// beyond its duration.
bool Sequence::JumpForward(float way) {
    while (next_ < marks_.size() && marks_[next_].time <= time_ + slack) {
        const Mark mark = marks_[next_++];
        Entry& entry = entries_[mark.entry];
        const double time = time_ - entry.begin, length = entry.end - entry.begin;
        if (!entry.lasts) {
            if (!Tell(entry, Moment::Jump, time, way)) return false;
        } else if (!mark.isEnd) {
            // Begins only an action that lasts beyond the goal; one that is over by then is dealt
            // with at its end mark.
            if (entry.end > time_ + slack && !Begin(entry)) return false;
        } else if (entry.isUnderWay) {
            // With `from` at the end itself, the last update has a time step of 0.
            if (!Finish(entry, entry.end)) return false;
        } else if (!Tell(entry, Moment::Jump, length, way) ||
                   !Tell(entry, Moment::Jump, std::max(time, length + slack), way)) {
            return false;
        }
    }
    return true;
}

bool Sequence::JumpBack() {
    while (next_ > 0 && marks_[next_ - 1].time > time_ + slack) {
        const Mark mark = marks_[--next_];
        Entry& entry = entries_[mark.entry];
        // Going back over an end puts the action under way again, going back over its begin takes
        // it out.
        if (entry.lasts) SetUnderWay(entry, mark.isEnd);
        if (!Tell(entry, mark.isEnd ? Moment::ReverseEnd : Moment::Reverse)) return false;
    }
    // One that was jumped over on the way there begins only now.
    for (size_t i = 0; i < underWay_.size(); ++i) {
        Entry& entry = entries_[underWay_[i]];
        if (!entry.hasBegun && !TellBegin(entry)) return false;
    }
    return true;
}

// --- Items

bool Sequence::Begin(Entry& entry) {
    if (entry.lasts) {
        SetUnderWay(entry, true);
    } else {
        // An event needs its actor now. An action may still get one while it lasts, so Finish
        // reports for it.
        ReportMissingActor(entry);
    }
    return TellBegin(entry);
}

bool Sequence::TellBegin(Entry& entry) {
    entry.actor = ActorOf(entry.group);
    entry.hasBegun = true;
    return Tell(entry, Moment::Trigger);
}

bool Sequence::Advance(Entry& entry, double from, double to) {
    const double time = to - entry.begin;
    SceneObject* actor = ActorOf(entry.group);
    if (entry.actor != actor) {  // one that has come since takes the action up where it is
        entry.actor = actor;
        if (!Tell(entry, Moment::Trigger) || !Tell(entry, Moment::Jump, time)) return false;
    }
    // In a step from 1 to 1.5 s, an action that begins at 1.2 s gets the time 0.3 and a time step
    // of 0.3, not 0.5.
    return Tell(entry, Moment::Update, time, to - std::max(from, entry.begin));
}

bool Sequence::Finish(Entry& entry, double from) {
    SetUnderWay(entry, false);
    ReportMissingActor(entry);
    return Advance(entry, from, entry.end) && Tell(entry, Moment::End);
}

bool Sequence::Tell(const Entry& entry, Moment moment, double time, double deltaTime) {
    SequenceItem* item = entry.item.Get();
    SceneObject* actor = ActorOf(entry.group);
    // A skipped item counts as told, so the walk goes on.
    if (!item || (entry.needsActor && !actor)) return true;
    const uint32_t turn = turn_;
    item->CallGuarded(
        [&] { item->Handle(moment, actor, static_cast<float>(time), static_cast<float>(deltaTime)); });
    return turn == turn_;
}

// Asks for no actor: Initialize, Pause and Resume also reach an item that has none yet.
bool Sequence::Tell(const Entry& entry, void (SequenceItem::*call)()) {
    SequenceItem* item = entry.item.Get();
    const uint32_t turn = turn_;
    if (item) item->CallGuarded([&] { (item->*call)(); });
    return turn == turn_;
}

// Nobody knows when what an event has set off is over, so all that have happened count.
bool Sequence::TellUnderWay(void (SequenceItem::*call)()) {
    for (size_t i = 0; i < entries_.size(); ++i) {
        const Entry& entry = entries_[i];
        const bool isUnderWay = entry.lasts ? entry.isUnderWay : entry.begin <= time_;
        if (isUnderWay && !Tell(entry, call)) return false;
    }
    return true;
}

// `entry` has to be an element of `entries_`, since its index comes from its address. Setting an
// action under way twice would list it twice and update it twice in a step.
void Sequence::SetUnderWay(Entry& entry, bool isUnderWay) {
    entry.isUnderWay = isUnderWay;
    const auto index = static_cast<uint32_t>(&entry - entries_.data());
    if (isUnderWay) {
        underWay_.push_back(index);
    } else {
        std::erase(underWay_, index);
    }
}

// A group is reported once on behalf of its items, an item without a group whenever it comes up
// here.
void Sequence::ReportMissingActor(const Entry& entry) {
    if (!entry.needsActor || ActorOf(entry.group)) return;
    if (!entry.group) {
        LogWarning("{0}: {1} stands below no track group, so it has no actor", DisplayText(),
                   entry.item ? entry.item->DisplayText() : "");
    } else if (!std::exchange(entry.group->isMissingReported_, true)) {
        LogWarning("{0}: {1} has no actor", DisplayText(), entry.group->DisplayText());
    }
}

void SequenceTrigger::Describe(TypeBuilder<SequenceTrigger>& type) {
    type.Fields<&SequenceTrigger::sequence, &SequenceTrigger::startsByItself>();
}

void SequenceTrigger::Started() {
    if (!startsByItself) return;
    // Looked for only when none is set; what is found stays in the field.
    if (!sequence) sequence = Owner()->GetComponentInChildren<Sequence>();
    if (sequence) {
        sequence->Play();
    } else {
        LogWarning("{0} finds no sequence to start", DisplayText());
    }
}

}  // namespace engine
