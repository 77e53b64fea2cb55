/*
 * Reads a row's text into bank, event and a flag for posting. ParseWwiseEvent sets the object
 * first, because the counting strategy builds its key from it, and then leaves the rest to the
 * ParseEvent of the subclass.
 */
#include "audio/sound_strategy.h"

#include <algorithm>

#include "engine/base/text.h"

bool SoundStrategy::ParseWwiseEvent(engine::SceneObject* obj, std::string_view eventContext,
                                    std::optional<bool> isAdded) {
    eventObj = obj;
    ParseEvent(eventContext, isAdded);
    return !mEventName.empty();
}

void SoundStrategy::Split(std::string_view eventContext) {
    const auto parts = engine::Split(eventContext, '/');
    if (parts.size() > 1) mBankName = parts[0];
    mEventName = parts.size() > 1 ? parts[1] : eventContext;
}

std::string AmbSceneSoundStrategy::NameIn(std::string_view scenePath, const std::string& eventName) {
    const auto parts = engine::Split(scenePath, '/');
    // The level's folder is the last part but one, so a path needs three parts; with fewer the
    // event keeps its plain name.
    if (parts.size() < 3) return eventName;
    std::string name = "Play_amb_" + std::string(parts[parts.size() - 2]) + "_" + eventName;
    std::replace(name.begin(), name.end(), '-', '_');
    return name;
}

void AmbSceneSoundStrategy::ParseEvent(std::string_view eventContext, std::optional<bool>) {
    Split(eventContext);
    mEventName = NameIn(scenePath_, mEventName);
}

void IndependCountSoundStrategy::ParseEvent(std::string_view eventContext, std::optional<bool> isAdded) {
    // Nothing is posted unless this call brings the first user or removes the last.
    playFlg = false;
    Split(eventContext);
    if (isAdded && eventObj) DependCnt(eventObj->name + ":" + mEventName, *isAdded);
}

void IndependCountSoundStrategy::DependCnt(const std::string& key, bool addFlg) {
    if (addFlg) {
        // Two users come and go: the counts 1, 2, 1, 0 post the event at the first 1 and its
        // "_stop" form at 0.
        if (++Dict_Count[key] == 1) PlayEvent();
        return;
    }
    const auto found = Dict_Count.find(key);
    if (found == Dict_Count.end() || --found->second > 0) return;
    Dict_Count.erase(found);
    StopEvent();
}

void IndependCountSoundStrategy::StopEvent() {
    playFlg = true;
    mEventName += "_stop";
}
