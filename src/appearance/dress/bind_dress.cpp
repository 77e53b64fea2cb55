// The actors that scripts show outside of the world.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/animation/animator_ik_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "appearance/dress/dress_room.h"
#include "appearance/dress/dress_room_list.h"
#include "appearance/dress/turntables.h"
#include "appearance/looks/appearance_manager.h"
#include "appearance/looks/appearance_modify_com.h"
#include "appearance/weapons/weapon_com.h"
#include "combat/timeline/base_skill_request.h"
#include "core/bind_singleton.h"
#include "engine/animation/animator_controller.h"
#include "engine/gfx/material.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"

using engine::script::Binder;
using engine::script::Overload;

// Fields bound here are plain values that trigger nothing when set: showAttachments, UseFHD or
// currentFashionId count from the next showing on. DetailData and Proxy go through setters that do
// more than store.
void BindDressActors(Binder& binder) {
    using A = DressActor;
    // Reading DetailData gives the record the actor itself uses, so a change made in it counts at
    // the next showing but skips LoadConfig. Assigning stores a copy and runs LoadConfig.
    // ShowAppearance and TriggerDissolve are overloaded in C++, so the wanted signatures have to
    // be picked by hand.
    binder.Class<A>("DressActor")
        .Base<BaseActor>()
        .Fields<&A::hasSoulEyeShow, &A::customAdditionalLoadedCallback, &A::showAttachments, &A::SPEmpty,
                &A::NeedSyncLayer>()
        // The actor may drop its record at any time, so the script has a share in it.
        .Property(
            "DetailData", [](const A& self) { return self.SharedDetailData(); }, &A::SetDetailData)
        .Property<&A::Proxy, &A::SetProxy>()
        .Properties<&A::Transform>()
        .Methods<Overload<bool, int>(&A::TriggerDissolve), Overload<bool>(&A::TriggerDissolve)>()
        .Method("ShowAppearance", Overload<engine::Transform*, int>(&A::ShowAppearance))
        .Methods<&A::ReloadAppearance, &A::ForceStopCurrentCommand, &A::ForceStopAllCommands, &A::ChangePose,
                 &A::OnEnterPoseState, &A::OnLeavePoseState>()
        .TakesNil();
    // The empty Overload picks the version that works from the record. The inherited one with an
    // id and a flag would bypass loadedFashionEffectId, and the next comparison would start from a
    // stale id.
    binder.Class<DressRole>("DressRole")
        .Base<A>()
        .Fields<&DressRole::needCheckIdleShow, &DressRole::UseFHD>()
        .Method("UpdateFashionEffect", Overload<>(&DressRole::UpdateFashionEffect))
        .Methods<&DressRole::Ride, &DressRole::UpdateFashion>();
    binder.Class<DressNpc>("DressNpc")
        .Base<A>()
        .Fields<&DressNpc::currentFashionId>()
        .Methods<&DressNpc::SetFHD>();
    // Setting lucencyState changes nothing until UpdateDressPetSoulShow is called after it.
    binder.Class<DressPet>("DressPet")
        .Base<A>()
        .Fields<&DressPet::lucencyState>()
        .Methods<&DressPet::UpdateDressPetSoulShow>();
    // MountSoulState starts as true, so UpdateMountSoulStateShow acts unless a script has turned
    // it off; a pet's lucencyState starts as false.
    binder.Class<DressMount>("DressMount")
        .Base<A>()
        .Fields<&DressMount::MountSoulState>()
        .Methods<&DressMount::UpdateMountSoulStateShow>()
        .TakesNil();
    // These four derive from DressThing, which isn't bound, so they name DressActor as their base.
    // The overrides in DressThing still apply, as they are virtual.
    binder.Class<DressTreasure>("DressTreasure").Base<A>();
    binder.Class<DressArtifact>("DressArtifact").Base<A>();
    binder.Class<DressWings>("DressWings").Base<A>();
    binder.Class<DressShenqi>("DressShenqi").Base<A>();
    using P = DressActorProxy;
    binder.Class<P>()
        .Property<&P::Actor, &P::SetActor>()
        .Property<&P::Layer, &P::SetLayer>()
        .Methods<&P::FindSocket>();
}

void BindDressActorManager(Binder& binder) {
    using M = DressActorManager;
    // RegisterProxy and ChangeActorID take the short uid with a use type and run GenerateId
    // themselves. GetLoadedProxy, GetLoadedActor and UnregisterProxy want the finished id.
    BindSingleton<M>(binder)
        .Properties<&M::InitProgress>()
        .Methods<&M::GenerateId, &M::IsValidId, &M::RegisterProxy, &M::ChangeActorID, &M::UnregisterProxy,
                 &M::GetLoadedProxy, &M::GetLoadedActor, &M::LoadEntity, &M::UnloadEntity, &M::Init>()
        .TakesNil();
    using L = DressActorLoader;
    // The overload with callbacks calls neither unless both are given, though just one fits the
    // kind. LoadedEntity is null for a doodad, LoadedDoodad for the other kinds.
    binder.Class<L>()
        .Properties<&L::LoadedProxy, &L::LoadedEntity, &L::LoadedDoodad>()
        .Methods<Overload<>(&L::LoadDressActor),
                 Overload<const L::OnLoadedEntityCallBack&, const L::OnLoadedDoodadCallBack&>(
                     &L::LoadDressActor)>()
        .Methods<&L::UnloadDressActor, &L::CopyMainRoleData, &L::CopyRoleData>()
        .TakesNil();
    binder.Class<Seat>().Fields<&Seat::EnableSeat>().Methods<&Seat::Reset>();
    binder.Class<SeatMgr>().Methods<&SeatMgr::AddScript>();
    using S = SeatRotationListern;
    binder.Class<S>().Methods<&S::OnBeginDrag, &S::OnDrag, &S::OnEndDrag, &S::ResetPosi>();
}

void BindDressRooms(Binder& binder) {
    using R = DressRoom;
    binder.Class<R>().Properties<&R::DressedActor, &R::BodyCamPos, &R::BodyCamRot>().Methods<&R::IsLoaded>();
    using L = DressRoomList;
    binder.Class<L>()
        .Methods<&L::Select, &L::disableAllRoom, &L::CameraPosition, &L::SelectGlobalCamera,
                 &L::ShowCurrentActorWeapon, &L::AssingEquipForSelectedCreature,
                 &L::AssignEquipForSelectedMainActor, &L::PreloadEquipForSelectedMainActor,
                 &L::ResumeCurrentRoom, &L::BeforeDestroy>();
}
