// Who plays in a cutscene.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "audio/wwise_manager.h"
#include "core/log.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

using engine::Ref;
using Kind = DressActorLoader::LoadEntityType;

namespace {

// The player's camera shows actors instead of creatures meanwhile.
void ShowAsActor(Npc& npc, bool isActor, const TarnGame::BindPlayerCamera* binding) {
    if (!binding || !binding->changeLayer) return;
    npc.BecomeActor(isActor);
    // A model that stays as it is keeps its layer, so the creature goes back to its own before it reloads.
    if (!isActor || !binding->reloadFHD) npc.ResetLayer();
    if (binding->reloadFHD) npc.ChangeRealAppreanceFHD(isActor);
}

}  // namespace

// Its loader, too, is there.
template <class F>
void CutSceneControl::ForEachSlot(F&& call) const {
    for (CutsceneLoadActor* slot : Owner()->GetComponentsInChildren<CutsceneLoadActor>(true)) {
        if (DressActorLoader* loader = slot->Loader()) call(*slot, *loader);
    }
}

// --- Loading

void CutSceneControl::InitActors() {
    if (hadInitActors) {
        LogMgr::LogErrorFormat("多次加载演员，此次InitActors无效，当前已经加载{0}/{1}", createActorIndex,
                               loadActorCount);
        return;
    }
    hadInitActors = true;
    const auto present = Owner()->GetComponentsInChildren<CutsceneLoadActor>();
    const std::vector<Ref<CutsceneLoadActor>> slots(present.begin(), present.end());
    loadActorCount = static_cast<int>(slots.size());
    const Ref<CutSceneControl> self = this;
    SetLoadActorsComplete(loadActorCount == createActorIndex);
    for (const Ref<CutsceneLoadActor>& slot : slots) {
        if (!self || hasEnded_) return;  // somebody was told that all are there
        if (!slot) continue;
        if (!slot->bindProxyInGame) {
            slot->CreateActor(this);
        } else if (const MainRole* player = slot->bindProxyMainRoleInGame ? game::PlayerRole() : nullptr) {
            BindProxyTracks({player->UID});
        }
    }
}

void CutSceneControl::CreateActorCallBack(engine::SceneObject* actor) {
    ++createActorIndex;
    LogMgr::LogFormat("加载完成{0}:{1}/{2}", actor ? actor->name : "", createActorIndex, loadActorCount);
    if (createActorIndex == loadActorCount) SetLoadActorsComplete(true);
}

void CutSceneControl::SetLoadActorsComplete(bool value) {
    if (std::exchange(loadActorsComplete, value) != value && value)
        onLoadHeroCompleted(mainActor.Get(), nullptr);
}

void CutSceneControl::ClearActors() {
    if (std::exchange(hasBank_, false)) TarnGame::WwiseManager::Instance()->UnLoadStaticBank(bankName);
    ForEachSlot([](CutsceneLoadActor&, DressActorLoader& loader) { loader.UnloadDressActor(); });
}

// --- Creatures of the game

void CutSceneControl::BindProxyTracks(const std::vector<uint32_t>& args) {
    const auto* binding = Owner()->GetComponentInChildren<TarnGame::BindPlayerCamera>();
    for (CutsceneLoadActor* slot : Owner()->GetComponentsInChildren<CutsceneLoadActor>()) {
        const auto id = static_cast<size_t>(slot->actorId);
        ActorProxy* proxy =
            slot->bindProxyInGame && id < args.size() ? slot->BindTrackByUid(args[id]) : nullptr;
        if (!proxy) continue;
        // Whoever stood there before becomes an ordinary creature again.
        const auto before =
            std::ranges::find(bindActorProxys, slot, [](const auto& b) { return b.slot.Get(); });
        const bool isNew = before == bindActorProxys.end();
        if (!isNew) {
            Release(*before);
            bindActorProxys.erase(before);
        }
        if (std::ranges::any_of(bindActorProxys, [&](const auto& b) { return b.proxy.Get() == proxy; })) {
            LogMgr::LogErrorFormat("非法 => 连续绑定{0}同一个proxy{1}!!!", slot->actorId,
                                   proxy->Owner()->name);
            continue;
        }
        if (isNew) ++createActorIndex;
        bindActorProxys.push_back({proxy, proxy->Actor(), slot});
        auto* npc = dynamic_cast<Npc*>(proxy->Actor());
        DressActorLoader* loader = slot->Loader();
        if (!npc || !loader) continue;
        std::swap(loader->showAttachments, npc->showAttachments);
        ShowAsActor(*npc, true, binding);
    }
    if (hadInitActors && createActorIndex >= loadActorCount) SetLoadActorsComplete(true);
}

void CutSceneControl::UnBindTracks() {
    for (const BoundProxy& bound : std::exchange(bindActorProxys, {})) Release(bound);
}

void CutSceneControl::Release(const BoundProxy& bound) const {
    auto* npc = dynamic_cast<Npc*>(bound.actor.Get());
    DressActorLoader* loader = bound.slot ? bound.slot->Loader() : nullptr;
    if (!npc || !loader) return;
    std::swap(loader->showAttachments, npc->showAttachments);
    ShowAsActor(*npc, false, Owner()->GetComponentInChildren<TarnGame::BindPlayerCamera>(true));
}

Actor* CutSceneControl::BoundActor(int uid) const {
    for (const BoundProxy& bound : bindActorProxys) {
        Actor* actor = bound.actor.Get();
        if (actor && uid >= 0 && actor->UID == static_cast<uint32_t>(uid)) return actor;
    }
    return nullptr;
}

void CutSceneControl::MakeBindProxyOverrideAnimation(int uid, std::string_view stateName,
                                                     std::string_view actionName) {
    if (const BaseActor* actor = BoundActor(uid)) {
        actor->AnimCom()->ChangeEndBegin(true);
        actor->AnimCom()->OverrideAction(stateName, actionName, true);
    }
}

void CutSceneControl::MakeBindProxyChangeEndBegin(int uid, bool value) {
    if (BaseActor* actor = BoundActor(uid)) {
        actor->ActivateLookAt(BaseActor::LookAtCondition::Camera, value);
        actor->AnimCom()->ChangeEndBegin(value);
    }
}

// --- What the scripts change before the actors load

void CutSceneControl::ReplaceMainActorProperty(int shape, int job, int face, int hair,
                                               const std::vector<int>& equipments) {
    ForEachSlot([&](const CutsceneLoadActor& slot, DressActorLoader& loader) {
        if (!slot.hero) return;
        loader.shape = shape;
        loader.job = job;
        loader.face = face;
        loader.hair = hair;
        loader.equipments = equipments;
    });
}

void CutSceneControl::ResetLoadActorTempIds(int index, int tempId, const std::string& fashionId) {
    if (index < 0 || static_cast<size_t>(index) >= resetLoadActor.size()) return;
    CutsceneLoadActor* slot = resetLoadActor[static_cast<size_t>(index)].Get();
    DressActorLoader* loader = slot ? slot->Loader() : nullptr;
    if (!loader) return;
    loader->templateId = tempId;
    if (loader->loadEntityType == Kind::npc) loader->fashionId = fashionId;
}

void CutSceneControl::ResetLoadActor(int actorId, const SyncRoleData* data, bool isMainRole) {
    ForEachSlot([&](const CutsceneLoadActor& slot, DressActorLoader& loader) {
        if (slot.actorId != actorId) return;
        loader.loadEntityType = isMainRole ? Kind::mainRole : Kind::role;
        if (!isMainRole) loader.CopyRoleData(data);
    });
}

void CutSceneControl::MakeActorOverrideAnimation(int actorId, std::string_view stateName,
                                                 std::string_view actionName) {
    const DressActor* actor = nullptr;
    ForEachSlot([&](const CutsceneLoadActor& slot, const DressActorLoader& loader) {
        if (!actor && slot.actorId == actorId) actor = loader.LoadedEntity();
    });
    if (!actor) return;
    actor->AnimCom()->ChangeEndBegin(true);
    actor->AnimCom()->OverrideAction(stateName, actionName, true);
}
