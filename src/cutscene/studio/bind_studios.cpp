/*
 * Makes the studio manager, the studios, the simulation room and the picture selector callable
 * from scripts. Each function fills the Binder it is given and keeps no state. Members listed
 * without a text are known by their C++ names, so renaming one also changes what scripts must
 * call. TeleStudio is spread over two functions: one for entering, showing and changing, the other
 * for the Create requests.
 */
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/timeline/timeline_assets.h"
#include "core/bind_singleton.h"
#include "cutscene/studio/camera_presets.h"
#include "cutscene/studio/tele_studio_manager.h"
#include "cutscene/studio/tele_studio_simulation.h"

using engine::script::Binder;
using engine::script::Function;
using engine::script::Overload;
using engine::script::Table;

void BindTeleStudioManager(Binder& binder) {
    using M = TeleStudioManager;
    // The lambda hands the result of Init to StartRoutine, so a script's call sets the work going
    // on the manager and gets nothing back. InitProgress is bound beside it as a property.
    BindSingleton<M>(binder)
        .Method("Init", [](M& self) { self.StartRoutine(self.Init()); })
        .Properties<&M::InitProgress>()
        .Methods<&M::LoadAllStudios, &M::QueryStudio, &M::UnloadStudio, &M::GetTeleStudioItem,
                 &M::GetTeleStudioAvatar, &M::QueryAvatarStudio, &M::UnloadAvatarStudio,
                 &M::EnterSimulateScene, &M::LeaveSimulateScene, &M::GetTeleStudioSimulation,
                 &M::ChangeSimulateShootPos>()
        .Methods<&M::SelectStudioForTeamMember, &M::CreateDefaultPlayerForTeam, &M::ClearTeamMember,
                 &M::CreateNpcHalfLengthPhoto, &M::CreateRoleHalfLengthPhoto, &M::GetAllStudioLayerMask,
                 &M::AllNotReceiveGameSceneLightMask>();
}

void BindTeleStudio(Binder& binder) {
    using S = TeleStudio;
    // ShowActor has several signatures, and its bare address would be ambiguous, so Overload picks
    // each by its parameter types. One form takes the two C++ callback types, the other a Table
    // and a Function. A further signature stays out of reach for scripts until it is listed here.
    binder.Class<S>()
        .Fields<&S::onDissolveFinished>()
        .Properties<&S::IsUsing>()
        .Methods<&S::EnterStudio, &S::LeaveStudio, &S::CanLeaveStudio, &S::GetActor,
                 &S::UnloadDressActorAppearance, &S::DelActor, &S::SetSeatScale, &S::SetStudioCamera,
                 &S::AdaptHeightForCamera, &S::EnableCameraDepth>()
        .Methods<Overload<const SyncEntityData*, const S::OnAppearanceLoaded&, const S::OnEntityCreated&,
                          bool, std::string_view, int>(&S::ShowActor),
                 Overload<const SyncEntityData*, bool, Table, Function>(&S::ShowActor)>()
        .Methods<&S::ShowTimeline, &S::ShowSpawnAction, &S::ForceShowAction, &S::ShowSkillAction,
                 &S::MakeActorPerformAnimClip, &S::ShowAnimation, &S::UpdateAuraState, &S::AddEffectOnActor,
                 &S::DeleteEffectOnActor, &S::SwitchActorDissolve, &S::DoDissolveAnim>()
        .TakesNil();
}

void BindStudioRequests(Binder& binder) {
    using S = TeleStudio;
    // CreateDressMount is bound in three forms: from SyncMountData, from an int with two bools,
    // and from an int with a bool, a Table and a Function. A call with (5, true, false) fits the
    // second. The last form gives its name as text, which must stay equal to the method's name if
    // all three are to share it.
    binder.Class<S>()
        .Methods<&S::CreateDressMainRole, &S::CreateDressMainRoleOverrideIdle,
                 &S::CreateDressGuildBossOverrideIdle, &S::CreateDressNpcWithAnimClip,
                 &S::CreateIdleUIDressNpc, &S::CreateDressNpcShowSpawnWithCallback>()
        .Method<&S::CreateDressNpc>(Table(), Function())
        .Methods<Overload<const SyncPetData*, bool>(&S::CreateDressPet),
                 Overload<int, bool>(&S::CreateDressPet), &S::CreatePetWithSoulBornShowTime,
                 &S::CreatePetWithPetBornShowTime, &S::CreatePetPerformSkill>()
        .Methods<Overload<const SyncMountData*, bool, Table, Function>(&S::CreateDressMount),
                 Overload<int, bool, bool>(&S::CreateDressMount)>()
        .Method("CreateDressMount", Overload<int, bool, Table, Function>(&S::CreateDressMount), Table(),
                Function())
        .Methods<&S::CreateDressTreasure, &S::WithPetBornShowTimeWithPetBornShowTime, &S::CreateDressArtifact,
                 &S::CreateShenQi>()
        .Method<&S::CreateDressWings>(Table(), Function())
        .TakesNil();
}

void BindRoomStudios(Binder& binder) {
    binder.Class<BackdropStudio>().Methods<&BackdropStudio::EnterIntoRoom>();
    using S = TeleStudioSimulation;
    // SelectNpc is bound in a short form, with an int and a text, and in a long one that adds a
    // Table and a Function. Both need their own Overload entry, and a changed signature in the
    // class must be changed here too or this no longer compiles.
    binder.Class<S>()
        .Methods<&S::EnterIntoRoom, &S::StduioEnableCamera, &S::SelectStudioConfig, &S::SelectLightConfig,
                 &S::SelectRenderTexture, &S::SetTitleName, &S::ShowMainRoleActor, &S::SelectPet,
                 &S::SelectPetFashion, &S::SelectDriveMount, &S::SelectNpcFashion, &S::SelectTreasure,
                 &S::SelectFashion>()
        .Methods<Overload<int, std::string_view>(&S::SelectNpc),
                 Overload<int, std::string_view, Table, Function>(&S::SelectNpc)>()
        .Methods<&S::GetActorPos, &S::SetStudioTransform, &S::SetStudioTransformForward,
                 &S::SetSeatTransform>()
        .TakesNil();
    // Scripts may pass any index, as SelectIndex checks it against the list itself.
    binder.Class<TeleStudioSelector>().Methods<&TeleStudioSelector::SelectIndex>();
}
