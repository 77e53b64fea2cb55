/*
 * Opens the sound manager to scripts as a singleton. Most calls are bound directly; lambdas stand
 * where a coroutine has to be started or where a script may pass no name.
 */
#include "audio/wwise_manager.h"
#include "core/bind_singleton.h"
#include "entity/model/entity.h"

using engine::script::Overload;

void BindWwiseManager(engine::script::Binder& binder) {
    using T = TarnGame::WwiseManager;
    using Name = std::optional<std::string_view>;
    // Init is a coroutine for scripts: the call starts it and returns, and InitProgress tells how
    // far it is. PostEventCoroutine is bound under two names, one with a leading underscore.
    BindSingleton<T>(binder)
        .Method("Init", [](T& self) { self.StartRoutine(self.Init()); })
        .Method("_PostEventCoroutine", &T::PostEventCoroutine)
        .Method<&T::PostEvent>(static_cast<engine::SceneObject*>(nullptr))
        .Method<&T::PostEventEndCallback>(engine::script::Value())
        .Methods<&T::InitVolume, &T::PostEventEndWithCallback, &T::PostEventCoroutine, &T::SetRTPCState,
                 &T::SetRTPCValue, &T::LoadBank, &T::UnLoadBank, &T::IsBankLoaded, &T::LoadStaticBank,
                 &T::UnLoadStaticBank, &T::GetWwiseListener, &T::GiveBackWwiseListener, &T::DebugSkillLog,
                 &T::IsValidEventName, &T::ReportLoadedBank,
                 Overload<std::string_view>(&T::ClearReportedBank), Overload<>(&T::ClearReportedBank),
                 &T::EventLog, &T::DebugLog>()
        // Scripts may have no name at hand.
        .Method(
            "SetSwitch",
            [](T& self, Name group, Name name, engine::SceneObject* obj) {
                // A missing group or name is passed on as an empty string.
                self.SetSwitch(group.value_or(""), name.value_or(""), obj);
            },
            static_cast<engine::SceneObject*>(nullptr))
        .Method(
            "SetState",
            [](T& self, Name group, Name name, engine::SceneObject* obj) {
                self.SetState(group.value_or(""), name.value_or(""), obj);
            },
            static_cast<engine::SceneObject*>(nullptr))
        .Method("IsValidBankName",
                [](T& self, const Entity* actor, Name bank, bool isLog) {
                    // Without a bank the answer is false and the manager is not asked; the test
                    // must come first, since *bank needs a value.
                    return bank && self.IsValidBankName(actor, *bank, isLog);
                })
        .Fields<&T::isMapEditor>()
        .Property("InitProgress", &T::InitProgress)
        .TakesNil();
}
