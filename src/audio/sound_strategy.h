#pragma once
// What the doodads' table says about a sound: which event, and by which rule it is played. A strategy reads the
// text of a row ("bank/event", or only the event) and tells what to post; whoever asks posts it.
//     NormalSoundStrategy sound;
//     if (sound.ParseWwiseEvent(object, row.aliveSoundEvent) && sound.playFlg) ...

#include <optional>
#include <string>
#include <string_view>

#include "data/schema/enums/npcs.h"
#include "engine/base/ordered_map.h"
#include "engine/base/ref.h"
#include "engine/scene/scene_object.h"

class SoundStrategy {
  public:
    explicit SoundStrategy(AudioEventLogic logic) : mLogic(logic) {}
    virtual ~SoundStrategy() = default;

    const AudioEventLogic mLogic;
    std::string mBankName, mEventName;
    engine::Ref<engine::SceneObject> eventObj;
    bool playFlg = true;  // to be posted now

    // `isAdded` is for those that count: another user of the sound has come, or gone. False without an event.
    bool ParseWwiseEvent(engine::SceneObject* obj, std::string_view eventContext,
                         std::optional<bool> isAdded = {});

  protected:
    virtual void ParseEvent(std::string_view eventContext, std::optional<bool> isAdded) = 0;
    void Split(std::string_view eventContext);
};

class NormalSoundStrategy : public SoundStrategy {
  public:
    NormalSoundStrategy() : SoundStrategy(AudioEventLogic::Normal) {}

  protected:
    void ParseEvent(std::string_view eventContext, std::optional<bool>) override { Split(eventContext); }
};

// Every level has an ambience of its own.
class AmbSceneSoundStrategy : public SoundStrategy {
  public:
    explicit AmbSceneSoundStrategy(std::string scenePath)
        : SoundStrategy(AudioEventLogic::AmbScene), scenePath_(std::move(scenePath)) {}
    // "Play_amb_forest_01_wind" for the scene "Assets/Scenes/forest-01/forest01"
    static std::string NameIn(std::string_view scenePath, const std::string& eventName);

  protected:
    void ParseEvent(std::string_view eventContext, std::optional<bool>) override;

  private:
    const std::string scenePath_;
};

// The first user of a sound starts it, the last one stops it. Counts as long as it lives.
class IndependCountSoundStrategy : public SoundStrategy {
  public:
    IndependCountSoundStrategy() : SoundStrategy(AudioEventLogic::IndependCount) {}
    void DependCnt(const std::string& key, bool addFlg);
    void PlayEvent() { playFlg = true; }
    void StopEvent();

  protected:
    void ParseEvent(std::string_view eventContext, std::optional<bool> isAdded) override;

  private:
    engine::HashMap<std::string, int> Dict_Count;  // by the object's name and the event
};

class LoopTillEndSoundStrategy : public SoundStrategy {
  public:
    LoopTillEndSoundStrategy() : SoundStrategy(AudioEventLogic::LoopTillEnd) {}

  protected:
    void ParseEvent(std::string_view, std::optional<bool>) override {}
};

class OnlyIn1rdStrategy : public SoundStrategy {
  public:
    OnlyIn1rdStrategy() : SoundStrategy(AudioEventLogic::OnlyIn1rd) {}

  protected:
    void ParseEvent(std::string_view, std::optional<bool>) override { playFlg = false; }
};

class OnlyIn3rdStrategy : public SoundStrategy {
  public:
    OnlyIn3rdStrategy() : SoundStrategy(AudioEventLogic::OnlyIn3rd) {}

  protected:
    void ParseEvent(std::string_view, std::optional<bool>) override { playFlg = false; }
};
