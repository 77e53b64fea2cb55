// Who plays in a cutscene.

#include "appearance/animation/animator_helper_com.h"
#include "appearance/dress/dress_actor_loader.h"
#include "audio/wwise_manager.h"
#include "core/log.h"
#include "cutscene/bind_player_camera.h"
#include "cutscene/borrowed_places.h"
#include "cutscene/cut_scene_control.h"
#include "cutscene/cutscene_load_actor.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/model/npc.h"
#include "entity/proxies/actor_proxy.h"
#include "world/game.h"

using engine::Ref;
using Kind = DressActorLoader::LoadEntityType;

namespace {

// A creature of the game that plays in cutscenes. Several scenes of a show may have the same one: it goes back as it
// came with the last of them.
struct Loan {
    // Turns empty when the creature goes. Lend clears such entries out, since Release returns
    // early for a creature that is gone and does not reach TakeBack.
    PoolRef<Npc> npc;
    bool showedAttachments;
    // Lend calls that TakeBack has not yet answered.
    int scenes = 0;
    // Set by the first scene that asks for reloadFHD, so the model changes over once per loan and
    // TakeBack knows whether to change it back.
    bool isFinest = false;
};
std::vector<Loan> loans;

// The player's camera shows actors instead of creatures meanwhile.
void Lend(Npc& npc, bool showsAttachments, const TarnGame::BindPlayerCamera* binding) {
    std::erase_if(loans, [](const Loan& loan) { return !loan.npc; });
    auto loan = std::ranges::find(loans, PoolRef(&npc), &Loan::npc);
    // Only the first scene records showAttachments, because a later one would record what the
    // first has set. If it was true and the first scene makes it false, the loan still holds true
    // when the count returns to 0.
    if (loan == loans.end()) loan = loans.insert(loan, {&npc, npc.showAttachments});
    ++loan->scenes;
    npc.showAttachments = showsAttachments;
    if (!binding || !binding->changeLayer) return;
    npc.BecomeActor(true);
    if (!binding->reloadFHD) {
        npc.ResetLayer();
    } else if (!std::exchange(loan->isFinest, true)) {
        npc.ChangeRealAppreanceFHD(true);
    }
}

void TakeBack(Npc& npc) {
    const auto found = std::ranges::find(loans, PoolRef(&npc), &Loan::npc);
    // With two scenes the first return leaves a count of 1 and changes nothing; the second brings
    // it to 0 and restores the creature.
    if (found == loans.end() || --found->scenes > 0) return;
    // Copied because erase destroys the entry that found points to.
    const Loan loan = *found;
    loans.erase(found);
    npc.showAttachments = loan.showedAttachments;
    npc.BecomeActor(false);
    npc.ResetLayer();  // also before it reloads: a model that stays as it is keeps its layer
    if (loan.isFinest) npc.ChangeRealAppreanceFHD(false);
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
    if (hasEnded_) return;
    if (hadInitActors) {
        LogMgr::LogErrorFormat("多次加载演员，此次InitActors无效，当前已经加载{0}/{1}", createActorIndex,
                               loadActorCount);
        return;
    }
    hadInitActors = true;
    const auto present = Owner()->GetComponentsInChildren<CutsceneLoadActor>();
    // Held as Refs, because listeners told during the loop may destroy the places or this control.
    const std::vector<Ref<CutsceneLoadActor>> slots(present.begin(), present.end());
    loadActorCount = static_cast<int>(slots.size());
    const Ref<CutSceneControl> self = this;
    // Places bound before this call are counted already: with two places, both bound, 2 == 2 and
    // everything is ready here. A cutscene without places is complete at once, too.
    SetLoadActorsComplete(loadActorCount == createActorIndex);
    for (const Ref<CutsceneLoadActor>& slot : slots) {
        if (!self || hasEnded_) return;  // somebody was told that all are there
        if (!slot) continue;
        // A place with bindProxyInGame loads nothing of its own. Unless it stands for the player,
        // it depends on a call of BindProxyTracks from outside.
        if (!slot->bindProxyInGame) {
            slot->CreateActor(this);
        } else if (const MainRole* player = slot->bindProxyMainRoleInGame ? game::PlayerRole() : nullptr) {
            // The list has one id, so this reaches only places whose actorId is 0.
            BindProxyTracks({player->UID});
        }
    }
}

void CutSceneControl::CreateActorCallBack(engine::SceneObject* actor) {
    // A null actor counts as well, so a place that reports one does not hold up the others.
    ++createActorIndex;
    LogMgr::LogFormat("加载完成{0}:{1}/{2}", actor ? actor->name : "", createActorIndex, loadActorCount);
    if (createActorIndex == loadActorCount) SetLoadActorsComplete(true);
}

void CutSceneControl::SetLoadActorsComplete(bool value) {
    // The field changes before the listeners hear of it, and they hear only of a change from false
    // to true, not of a repeated true. They may destroy the control, so nothing touches it after
    // the call.
    if (std::exchange(loadActorsComplete, value) != value && value)
        onLoadHeroCompleted(mainActor.Get(), nullptr);
}

void CutSceneControl::ClearActors() {
    if (std::exchange(hasBank_, false)) TarnGame::WwiseManager::Instance()->UnLoadBank(bankName);
    ForEachSlot([](CutsceneLoadActor&, DressActorLoader& loader) { loader.UnloadDressActor(); });
}

// --- Creatures of the game

void CutSceneControl::BindProxyTracks(const std::vector<uint32_t>& args) {
    if (hasEnded_) return;
    std::vector<std::pair<CutsceneLoadActor*, ActorProxy*>> wanted;
    for (CutsceneLoadActor* slot : Owner()->GetComponentsInChildren<CutsceneLoadActor>()) {
        // A negative actorId becomes a huge number here, so the range check turns it away as well.
        const auto id = static_cast<size_t>(slot->actorId);
        if (!slot->bindProxyInGame || id >= args.size()) continue;
        Actor* actor = EntityManager::Instance()->FindActor(args[id]);
        // Taken before the tracks are tied, and handed back below if BindTrackByUid yields no
        // proxy.
        if (actor && actor->Proxy()) borrowed_places::Take(*actor);
        if (ActorProxy* proxy = slot->BindTrackByUid(args[id])) {
            wanted.emplace_back(slot, proxy);
        } else if (actor) {
            borrowed_places::GiveBack(*actor);
        }
    }
    // Whoever stood there before goes once the others are bound: he may be wanted in another place.
    const auto isWanted = [&](const BoundProxy& bound) {
        return std::ranges::any_of(wanted, [&](const auto& pair) { return pair.first == bound.slot.Get(); });
    };
    const auto kept =
        std::stable_partition(bindActorProxys.begin(), bindActorProxys.end(), std::not_fn(isWanted));
    const std::vector<BoundProxy> before(kept, bindActorProxys.end());
    // Bind turns away a proxy that is still in the list, so the old entries have to leave it
    // first. If A and B swap places 0 and 1, both old entries move to before, and neither new
    // binding meets a duplicate.
    bindActorProxys.erase(kept, bindActorProxys.end());
    for (const auto& [slot, proxy] : wanted) {
        if (!Bind(*slot, *proxy)) {
            borrowed_places::GiveBack(*proxy->Actor());
            continue;
        }
        const bool isNew = std::ranges::none_of(before, [&](const auto& b) { return b.slot.Get() == slot; });
        // A place that had a creature when this call began has been counted already.
        if (isNew) ++createActorIndex;
    }
    // For a lent creature that stays or changes places, Bind has raised the loan from 1 to 2 and
    // this lowers it to 1, so it is not restored in between.
    for (const BoundProxy& bound : before) Release(bound);
    // Before InitActors loadActorCount is 0 and a single binding would pass as complete with 1 >=
    // 0. InitActors makes its own comparison later.
    if (hadInitActors && createActorIndex >= loadActorCount) SetLoadActorsComplete(true);
}

bool CutSceneControl::Bind(CutsceneLoadActor& slot, ActorProxy& proxy) {
    if (std::ranges::any_of(bindActorProxys, [&](const auto& b) { return b.proxy.Get() == &proxy; })) {
        LogMgr::LogErrorFormat("非法 => 连续绑定{0}同一个proxy{1}!!!", slot.actorId, proxy.Owner()->name);
        return false;
    }
    auto* npc = dynamic_cast<Npc*>(proxy.Actor());
    const DressActorLoader* loader = npc ? slot.Loader() : nullptr;
    // The last value records whether Lend follows, so that Release answers with TakeBack only
    // where there was a loan.
    bindActorProxys.push_back({&proxy, proxy.Actor(), &slot, loader != nullptr});
    if (loader) {
        Lend(*npc, loader->showAttachments, Owner()->GetComponentInChildren<TarnGame::BindPlayerCamera>());
    }
    return true;
}

void CutSceneControl::UnBindTracks() {
    // The member is emptied before the first Release, so a second call finds nothing to give back
    // twice.
    for (const BoundProxy& bound : std::exchange(bindActorProxys, {})) Release(bound);
}

void CutSceneControl::Release(const BoundProxy& bound) {
    Actor* actor = bound.actor.Get();
    if (!actor) return;
    // The event that would have shown him again may not have come.
    if (const ActorProxy* proxy = actor->Proxy()) proxy->Owner()->SetActive(true);
    borrowed_places::GiveBack(*actor);
    auto* npc = dynamic_cast<Npc*>(actor);
    if (npc && bound.isLent) TakeBack(*npc);
}

Actor* CutSceneControl::BoundActor(int uid) const {
    for (const BoundProxy& bound : bindActorProxys) {
        Actor* actor = bound.actor.Get();
        // Without the sign check a uid of -1 would be compared as 4294967295.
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
    // The index counts within resetLoadActor and is not an actorId. The sign is checked before the
    // cast.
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
        // For the main role data is not read, so it matters only for other roles.
        if (!isMainRole) loader.CopyRoleData(data);
    });
}

void CutSceneControl::MakeActorOverrideAnimation(int actorId, std::string_view stateName,
                                                 std::string_view actionName) {
    const DressActor* actor = nullptr;
    ForEachSlot([&](const CutsceneLoadActor& slot, const DressActorLoader& loader) {
        // The first place with this actorId that has a loaded entity wins; one that is still empty
        // does not end the search.
        if (!actor && slot.actorId == actorId) actor = loader.LoadedEntity();
    });
    if (!actor) return;
    actor->AnimCom()->ChangeEndBegin(true);
    actor->AnimCom()->OverrideAction(stateName, actionName, true);
}
