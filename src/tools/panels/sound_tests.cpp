/*
 * Fetches a sound bank over a file URL, gives its bytes to the loader and keeps the id that comes
 * back. The bank comes either out of a test bundle or from a file that the caller names; both ways
 * run as routines and end in TakeBank, which gives up the former bank before it takes the next.
 * The second component posts an event when its button is clicked and passes a slider's value on as
 * a parameter.
 */
#include "tools/panels/sound_tests.h"

#include "audio/sound_bank_loader.h"
#include "core/game_const.h"
#include "engine/application.h"
#include "engine/asset/asset_bundle.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/console.h"
#include "engine/script/binder.h"
#include "engine/ui/slider.h"
#include "engine/web/http.h"
#include "start/app_engine.h"

using engine::LogError;  // for all lines: they show in every build

namespace {

std::string BankFolder() {
    return "file://" + engine::Application::ContentPath() + "/" + std::string(GameConst::SoundBankPath);
}

}  // namespace

void TestLoadBank::Describe(engine::TypeBuilder<TestLoadBank>& type) {
    using T = TestLoadBank;
    type.Fields<&T::bankName, &T::isLocalizedBank, &T::bundlePath, &T::m_bankPath>();
}

void TestLoadBank::PublicLoadBank(const std::string&) {
    bundlePath = "file://" + engine::Application::ContentPath() +
                 "/Output/assets_zadu_generatedsoundbanks_windows" +
                 Corvel::AppEngine::GetConfig(Corvel::CorvelDefaultConfigs::AssetBundleExt).value_or("");
    LogError("bankPath {0}", bundlePath);
    StartRoutine(LoadingSoundBankCoroutine());
}

engine::Routine TestLoadBank::LoadingSoundBankCoroutine() {
    const engine::WebRequest answer = co_await engine::WebRequest::Get(bundlePath);
    const auto bundle =
        engine::AssetBundle::FromMemory({answer.Bytes().begin(), answer.Bytes().end()}, bundlePath);
    if (!bundle) co_return;
    for (const std::string& name : bundle->AssetNames()) LogError(name);
    const std::string name = "assets/zadu/generatedsoundbanks/windows/test.bytes";
    // The asset goes along as the owner of the bytes, since the span points into it. If the bundle
    // lacks it, the former bank stays.
    if (const auto asset = bundle->Load<engine::TextAsset>(name)) TakeBank(asset->Bytes(), asset, name);
}

// Folder and name are joined as they are, so the separator has to come from the end of
// SoundBankPath or the start of fileName.
void TestLoadBank::LoadNonLocalizedBank(const std::string& fileName) {
    DoLoadBank(BankFolder() + fileName);
}

void TestLoadBank::LoadLocalizedBank(const std::string& fileName) {
    DoLoadBank(BankFolder() + std::string(GameConst::SoundDialogueLanguage) + "/" + fileName);
}

void TestLoadBank::DoLoadBank(const std::string& bankPath) {
    m_bankPath = bankPath;
    StartRoutine(LoadFile());
}

engine::Routine TestLoadBank::LoadFile() {
    // Copied before the wait: another DoLoadBank may change m_bankPath while this request is out,
    // and the bank has to keep the name it was asked for by.
    const std::string path = m_bankPath;
    const auto answer = std::make_shared<engine::WebRequest>(co_await engine::WebRequest::Get(path));
    LogError("length {0}", answer->Bytes().size());
    // After an error the former bank stays loaded.
    if (answer->Error().empty()) TakeBank(answer->Bytes(), answer, path);
}

void TestLoadBank::TakeBank(std::span<const uint8_t> bytes, std::shared_ptr<const void> memory,
                            const std::string& name) {
    // Comes first, because the new id overwrites the old one, and without that id the old bank
    // couldn't be unloaded.
    UnloadBank();
    ms_bankID = TarnGame::SoundBankLoader::LoadBank(bytes, std::move(memory), name);
}

void TestLoadBank::UnloadBank() {
    // The id becomes 0 before the engine is called, so a second call, such as the one from
    // Destroyed, does nothing.
    if (const uint32_t bank = std::exchange(ms_bankID, 0)) engine::SoundEngine::Get().UnloadBank(bank);
}

void TestLoadBank::Destroyed() {
    UnloadBank();
}

void SoundAwwise::Describe(engine::TypeBuilder<SoundAwwise>& type) {
    using S = SoundAwwise;
    type.Fields<&S::BankName, &S::EventName, &S::SwitchName, &S::SwitchStateName, &S::StateName,
                &S::StateStateName, &S::eventName1, &S::eventName2, &S::RTPCName, &S::RTPCPlayingID,
                &S::switchObj, &S::stateObj, &S::bankObj, &S::rtpcObj, &S::slider, &S::testLoadBank>();
}

void SoundAwwise::Started() {
    const engine::SceneObject* play = Owner()->FindDeep("PlayEvent");
    if (auto* button = play ? play->GetComponent<engine::Button>() : nullptr)
        button->onClick.Add(this, &SoundAwwise::PlayEvent);
    // The new value is dropped here because ChangeRTPCValue reads it from the slider.
    if (slider) slider->onValueChanged.Add({this, [this](float) { ChangeRTPCValue(); }});
}

void SoundAwwise::PlayEvent() {
    engine::SoundEngine::Get().PostEvent(EventName, Owner());
}

void SoundAwwise::ChangeRTPCValue() {
    if (!slider) return;
    LogError("ChagneRTPCValue");
    engine::SoundEngine::Get().SetParameter(RTPCName, slider->Value());
    LogError("success");
    LogError("result {0}", engine::SoundResult::Success);
}

void BindSoundTests(engine::script::Binder& binder) {
    using T = TestLoadBank;
    binder.Class<T>()
        .Properties<&T::BankId>()
        .Methods<&T::PublicLoadBank, &T::LoadNonLocalizedBank, &T::LoadLocalizedBank, &T::DoLoadBank>();
}
