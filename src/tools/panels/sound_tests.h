#pragma once
// For trying sound banks and events in a scene, past the game's sound manager.

#include <span>
#include <string>

#include "engine/scene/scene_object.h"

namespace engine {
class Slider;
}

// Loads a bank from a bundle or a file, and gives it back when it goes.
class TestLoadBank : public engine::Component {
    TARN_TYPE(TestLoadBank, engine::Component, "TestLoadBank")
  public:
    static void Describe(engine::TypeBuilder<TestLoadBank>& type);
    std::string bankName;
    bool isLocalizedBank = false;
    std::string bundlePath, m_bankPath;  // that was loaded last

    void PublicLoadBank(const std::string& path);  // whatever the path: the test bundle's bank
    void LoadNonLocalizedBank(const std::string& fileName);
    void LoadLocalizedBank(const std::string& fileName);  // in the language of the game's dialogues
    void DoLoadBank(const std::string& bankPath);
    uint32_t BankId() const { return ms_bankID; }  // 0: none

    void Destroyed() override;

  private:
    engine::Routine LoadingSoundBankCoroutine();
    engine::Routine LoadFile();
    void TakeBank(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory,
                  const std::string& name);
    void UnloadBank();

    uint32_t ms_bankID = 0;
};

// Buttons below it, named "LoadBank", "UnLoadEvent" and "PlayEvent", of which only the last one does something, and a
// slider for a parameter.
class SoundAwwise : public engine::Component {
    TARN_TYPE(SoundAwwise, engine::Component, "SoundAwwise")
  public:
    static void Describe(engine::TypeBuilder<SoundAwwise>& type);
    std::string BankName = "test";
    std::string EventName;
    std::string SwitchName = "test_switches", SwitchStateName;
    std::string StateName = "test_states", StateStateName;
    std::string eventName1, eventName2, RTPCName;
    uint32_t RTPCPlayingID = 1;
    engine::Ref<engine::SceneObject> switchObj, stateObj, bankObj, rtpcObj;
    engine::Ref<engine::Slider> slider;
    engine::Ref<TestLoadBank> testLoadBank;

    void ChangeRTPCValue();
    void PlayEvent();

    void Started() override;
};
