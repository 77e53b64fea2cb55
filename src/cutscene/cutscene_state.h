#pragma once
// What a cutscene is about to do, from its creation to its end:
//     Born -> Preparatory (its actors load) -> Play <-> Pause -> FinishPlay -> Play again, where it stays that long
// A state that doesn't expect an event only logs it. Each is made anew when it begins.

#include <cstdint>
#include <string_view>

#include "engine/reflect/enum.h"

class CutSceneControl;

class CutsceneState {
  public:
    TARN_CLASS_ENUM(EventType, int32_t, InitActor, Play, DirectorPlay, Pause, Continue, ManualLoadActors,
                    EndPlay)

    virtual ~CutsceneState() = default;
    virtual void Enter(CutSceneControl&) {}
    virtual void Leave(CutSceneControl&) {}
    virtual void UpdateState(CutSceneControl&) {}
    virtual void EventHandler(CutSceneControl&, EventType) {}
    virtual std::string_view Name() const = 0;

  protected:
    // A movie doesn't keep the player waiting for ever. Logs it, once: `reason` says what has been missing.
    bool HasWaitedLong(const CutSceneControl& control, std::string_view reason);

  private:
    float waited_ = 0;
};

class CutscenBornState final : public CutsceneState {
  public:
    void Enter(CutSceneControl& control) override;
    void UpdateState(CutSceneControl& control) override;
    void EventHandler(CutSceneControl& control, EventType event) override;
    std::string_view Name() const override { return "CutscenBornState"; }

  private:
    bool manualLoadActor = false;
    bool waitForMainRoleData = false;
};

class CutscenePreparatoryState final : public CutsceneState {
  public:
    void UpdateState(CutSceneControl& control) override;
    void EventHandler(CutSceneControl& control, EventType event) override;
    std::string_view Name() const override { return "CutscenePreparatoryState"; }
};

class CutscenePlayState final : public CutsceneState {
  public:
    void Enter(CutSceneControl& control) override;
    void UpdateState(CutSceneControl& control) override;
    void EventHandler(CutSceneControl& control, EventType event) override;
    std::string_view Name() const override { return "CutscenePlayState"; }

  private:
    void StartSequence(CutSceneControl& control);

    bool directorControlPlay = false;
    bool directorUsePlay = false;
    bool playing = false;
};

class CutscenePauseState final : public CutsceneState {
  public:
    void UpdateState(CutSceneControl& control) override;
    void EventHandler(CutSceneControl& control, EventType event) override;
    std::string_view Name() const override { return "CutscenePauseState"; }
};

class CutsceneFinishPlayState final : public CutsceneState {
  public:
    void EventHandler(CutSceneControl& control, EventType event) override;
    std::string_view Name() const override { return "CutsceneFinishPlayState"; }
};
