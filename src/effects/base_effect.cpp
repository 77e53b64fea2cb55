/*
 * Ties an effect to a cast or, without one, to bare ids or a position, and places it in the world
 * or on a socket of a body. Each Init stores the ties first and then runs OnInit, which places the
 * effect and sets its layer at once. While a cast is held, the sponsor, the target and the
 * starting point are asked of it. An effect that finds no body to stand on removes itself.
 * OnRemoveSelf drops the listeners, the owner and the contexts, and OnDeleteImp runs it again for
 * effects that were recycled directly.
 */
#include "effects/base_effect.h"

#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/reused.h"
#include "data/tables/spell.h"
#include "engine/base/random.h"
#include "entity/manager/entity_manager.h"
#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using engine::Vec3;

// The other overloads end here, after they have set what OnInit reads.
void BaseEffect::Init(const SEffectItem* record, SkillPlayMode mode) {
    effectEle = record;
    playMode = mode;
    OnInit();
}

void BaseEffect::Init(const SEffectItem* record, Vec3 position, SkillPlayMode mode) {
    // Has to precede Init, which places the effect before it returns.
    startPosition = position;
    Init(record, mode);
}

void BaseEffect::Init(const SEffectItem* record, uint32_t sponsor, uint32_t target, SkillPlayMode mode) {
    sponsorId = sponsor;
    targetId = target;
    Init(record, mode);
}

void BaseEffect::Init(const SEffectItem* record, SkillXContext* ctx, ::SpellContext* spell,
                      std::string_view url) {
    // The contexts come first because placing looks up sponsor and target through them. The play
    // mode is the cast's own, or InGame without a cast.
    SetSkillContex(ctx);
    SetSpellContext(spell);
    prefabUrl = url;
    Init(record, ctx ? ctx->playMode : SkillPlayMode::InGame);
}

// Blade and light stop together when a blow lands.
void BaseEffect::SetSkillContex(SkillXContext* value) {
    // Setting the same cast again must not add a second listener.
    if (skillCtx.Get() == value) return;
    using Listener = PoolTarget<void(bool)>::Method<BaseEffect, void (BaseEffect::*)(bool)>;
    const engine::Callback<void(bool)> onFreeze(MakeReused<Listener>(this, &BaseEffect::Freeze));
    // Remove gets a callback built anew from the same object and method, so it relies on the two
    // comparing equal. The old cast must be left before skillCtx lets go of it.
    if (skillCtx) skillCtx->onSkillFreezed.Remove(onFreeze);
    skillCtx = Hold<SkillXContext>(value);
    if (value) value->onSkillFreezed.Add(onFreeze);
    // Takes over the state of the moment: an effect that joins a frozen cast freezes at once, and
    // one that loses its cast runs again.
    Freeze(value && value->IsFrozen());
}

void BaseEffect::SetSpellContext(::SpellContext* value) {
    spellCtx = Hold<::SpellContext>(value);
}

void BaseEffect::OnResetImp() {
    TarnGame::CoreEffect::OnResetImp();
    // Forgets the owner without telling it. The contexts and the trace target aren't cleared here
    // but in OnRemoveSelf.
    belongTo = nullptr;
    TraceTargetFlag = 0;
    ignoresSettings = false;
    playMode = SkillPlayMode::InGame;
    startPosition = Vec3(0);
    sponsorId = targetId = 0;
    attachedToUI = false;
}

void BaseEffect::OnDeleteImp() {
    // The flag is cleared before the call, so a second pass doesn't ask for removal again.
    if (std::exchange(attachedToUI, false)) {
        if (UIManager* windows = UIManager::Instance()) windows->RemoveAttachedEffect(this);
    }
    OnRemoveSelf();  // whoever recycled it may not have removed it first
    TarnGame::CoreEffect::OnDeleteImp();
}

// May run twice for one effect: each step does nothing once its tie is gone.
void BaseEffect::OnRemoveSelf() {
    RemoveTraceTarget();
    RemoveBelongTo();
    SetSkillContex(nullptr);
    spellCtx = {};
}

void BaseEffect::RemoveBelongTo() {
    // belongTo is emptied first, so if the owner's RemoveEffect leads back here, the owner isn't
    // called a second time.
    if (const auto owner = std::exchange(belongTo, nullptr)) owner->RemoveEffect(this);
}

// --- What its record triggers

void BaseEffect::OnEnterEventTriggered() {
    CoreEffect::OnEnterEventTriggered();
    // Effects started from ids or a position have no cast, and their records trigger nothing.
    if (skillCtx && effectEle) {
        SkillManager::ParseStandaloneItems(effectEle->onEnter, skillCtx.Get(), spellCtx.Get(), transform(),
                                           false);
    }
}

bool BaseEffect::OnHitEventTriggered() {
    if (skillCtx && effectEle) {
        SkillManager::ParseStandaloneItems(effectEle->onHit, skillCtx.Get(), spellCtx.Get(), transform(),
                                           true);
    }
    // True even when no items ran.
    return true;
}

void BaseEffect::OnLeaveEventTriggered() {
    if (skillCtx && effectEle) {
        SkillManager::ParseStandaloneItems(effectEle->onLeave, skillCtx.Get(), spellCtx.Get(), transform(),
                                           false);
    }
}

void BaseEffect::HitGround() {
    // The hit items may end this effect themselves, so self is asked before RemoveSelf.
    const PoolRef<BaseEffect> self(this);
    if (skillCtx && effectEle) {
        // A new context keeps the old spell's target out of the hit items and starts them where
        // the effect is now.
        const Hold<::SpellContext> spell(SelfRecycleObjectPool<::SpellContext>::Instance()->SpawnObject());
        spell->startPos = transform() ? transform()->Position() : startPosition;
        SkillManager::ParseStandaloneItems(effectEle->onHit, skillCtx.Get(), spell.Get(), transform(), true);
    }
    if (self) RemoveSelf();
}

// --- Its end

void BaseEffect::EndByDuration() {
    // With a duration of 2, an age of 1.9 goes on and 2.0 ends it.
    if (effectEle && effectEle->duration > 0 && age >= effectEle->duration) RemoveSelf();
}

void BaseEffect::LetGo() {
    Detach();
    // The owner is told now, so the later OnRemoveSelf finds none to tell.
    RemoveBelongTo();
}

// --- Whom it follows

void BaseEffect::SetTraceTarget(EntityProxy* value) {
    // Giving the same target again isn't cut short: its listener is removed and added back, which
    // leaves one.
    if (!traceTarget && !value) return;
    using Listener =
        PoolTarget<void(ProxyEventType)>::Method<BaseEffect, void (BaseEffect::*)(ProxyEventType)>;
    const engine::Callback<void(ProxyEventType)> onEvent(
        MakeReused<Listener>(this, &BaseEffect::OnTraceTargetEvent));
    if (traceTarget) {
        traceTarget->onProxyEvents.Remove(onEvent);
        // Bits that were set for the old target don't carry over to the new one.
        TraceTargetFlag = 0;
    }
    traceTarget = value;
    if (!value) return;
    value->onProxyEvents.Add(onEvent);
    TraceTargetFlag |= static_cast<int>(ProxyEventType::Destroy);
}

void BaseEffect::RemoveTraceTarget() {
    SetTraceTarget(nullptr);
    // SetTraceTarget returns early when there is no target, so bits set from outside are cleared
    // here.
    TraceTargetFlag = 0;
}

void BaseEffect::OnTraceTargetEvent(ProxyEventType eventType) {
    // The event counts only if it shares a bit with the flag; a flag of 0 ignores them all.
    if (static_cast<int>(eventType) & TraceTargetFlag) OnTraceTargetDestroy();
}

// --- Who takes part

namespace {

EntityProxy* FindProxy(const SkillXContext* cast, SkillPlayMode mode, uint32_t uid) {
    // A cast looks up its own proxies, so the mode and the test for 0 matter only without one.
    if (cast) return cast->FindProxy(uid);
    if (uid == 0) return nullptr;
    return mode == SkillPlayMode::InDress ? DressActorManager::Instance()->GetLoadedProxy(uid)
                                          : EntityManager::Instance()->FindProxy(uid);
}

}  // namespace

EntityProxy* BaseEffect::GetSponsorEntity(bool placeRelated) const {
    // Without a cast, placeRelated has no say and sponsorId is used for every place.
    if (!skillCtx) return FindProxy(nullptr, playMode, sponsorId);
    // For records placed at World or Target, a caller that asks for the place gets the target;
    // pass false to get the real sponsor.
    const bool isAtTarget =
        effectEle && (effectEle->place == TakePlace::World || effectEle->place == TakePlace::Target);
    return placeRelated && isAtTarget ? GetTargetEntity()
                                      : FindProxy(skillCtx.Get(), playMode, skillCtx->SponsorId());
}

EntityProxy* BaseEffect::GetTargetEntity() const {
    if (!skillCtx) return FindProxy(nullptr, playMode, targetId);
    // A spell's own target goes before the cast's: with 7 in the spell and 3 in the cast it is 7,
    // and with 0 in the spell it is 3.
    const bool hasOwn = spellCtx && spellCtx->targetId != 0;
    return FindProxy(skillCtx.Get(), playMode, hasOwn ? spellCtx->targetId : skillCtx->TargetId());
}

bool BaseEffect::IsSkillEmpty() const {
    // A cast marked empty, with its position still at zero and no spell context, has nothing to
    // stand at although its record says Target. Such an effect is placed in the world instead.
    return !spellCtx && skillCtx && skillCtx->isEmpty && skillCtx->Position == Vec3(0) && effectEle &&
           effectEle->place == TakePlace::Target;
}

std::optional<float> BaseEffect::SpellDistance() const {
    const int key = skillCtx ? SkillManager::GetSpellKey(skillCtx->SpellId(), 1, 0) : 0;
    const auto* row = skillCtx ? game::Row(&VoskStaticDataCenter::spellTable, key) : nullptr;
    // None without a cast or without a row for its spell.
    return row ? std::optional(static_cast<float>(row->maxDistance)) : std::nullopt;
}

Vec3 BaseEffect::GetStartPosition() const {
    if (!skillCtx) return startPosition;
    // Asks with false, since the record's place is Target here and true would look for the target.
    const EntityProxy* sponsor = IsSkillEmpty() ? GetSponsorEntity(false) : nullptr;
    if (!sponsor) return skillCtx->Position;
    const engine::Transform* place = sponsor->GetTransform();
    // An empty cast lands ahead of the sponsor: a reach of 10 puts it 6 units forward, and an
    // unknown reach puts it at the sponsor.
    return place->Position() + place->Forward() * (0.6f * SpellDistance().value_or(0));
}

// --- Where it begins

void BaseEffect::OnInit() {
    // The layer comes second because in InDress mode it is read from the trace target, which
    // placing sets.
    if (InitStartTransform()) UpdateEffectLayer();
}

bool BaseEffect::InitStartTransform() {
    if (!effectEle || !gameObject()) {  // a script may begin one without them
        RemoveSelf();
        return false;
    }
    if (IsSkillEmpty() || effectEle->place == TakePlace::World) return PlaceInWorld();
    const TakePlace place = effectEle->place;
    // Other places leave position, parent and scale as they are and still count as success.
    if (place != TakePlace::Sponsor && place != TakePlace::Target && place != TakePlace::SponsorWeapon)
        return true;
    EntityProxy* entity = GetSponsorEntity(true);
    if (!entity) {
        LogMgr::LogWarningFormat(
            "特效无法显示 {0} : takeplace {1}, sponsor {2}, target {3}, spell target {4}",
            effectEle->prefabPath, place, skillCtx ? skillCtx->SponsorId() : sponsorId,
            skillCtx ? skillCtx->TargetId() : targetId, spellCtx ? spellCtx->targetId : 0);
        RemoveSelf();
        return false;
    }
    SetTraceTarget(entity);
    PlaceOn(*entity);
    // Local scale is relative to the parent, so it waits until PlaceOn has chosen one.
    transform()->SetLocalScale(effectEle->scale);
    return true;
}

void BaseEffect::PlaceOn(EntityProxy& entity) {
    const SEffectItem& record = *effectEle;
    // The weapon lookup gets customSocket even when it is empty; a body falls back to the numbered
    // socket then.
    engine::Transform* socket =
        record.place == TakePlace::SponsorWeapon ? entity.FindWeaponTransform(record.customSocket)
        : record.customSocket.empty()            ? entity.FindSocketTransform(record.socket)
                                                 : entity.FindCustomSocketTransform(record.customSocket);
    if (!socket) {
        LogMgr::LogErrorFormat("effect {0} : cannot find attach transform", record.prefabPath);
        // The effect isn't removed: it lives on where it was, and the caller still scales it.
        return;
    }
    engine::Transform* place = transform();
    // In world space the socket's position is taken once and the effect doesn't follow it. In
    // local space the socket becomes the parent and carries it along.
    if (record.space == Workspace::World) {
        gameObject()->SetParent(PoolAssetManager::Instance()->SpawnedWorld(), true);
        // The 0 leaves out the entity's position: for an unturned, unscaled entity at (10,0,0), an
        // offset of (0,1,0) stays (0,1,0), and the socket's position is added below.
        const Vec3 offset = record.offsetSpace == Workspace::Local
                                ? Vec3(entity.GetTransform()->LocalToWorld() * engine::Vec4(record.offset, 0))
                                : record.offset;
        place->SetPosition(socket->Position() + offset);
        if (record.place == TakePlace::Sponsor) {
            place->SetRotation(engine::LookRotation(entity.GetTransform()->Forward()));
            place->Rotate(record.rotation);
        }
    } else {
        gameObject()->SetParent(socket->Owner(), true);
        place->SetLocalPosition(record.offset);
        place->SetLocalEuler(record.rotation);
    }
    const EntityProxy* sponsor = record.place == TakePlace::Target ? GetSponsorEntity(false) : nullptr;
    if (!sponsor) return;
    Vec3 direction = entity.GetTransform()->Position() - sponsor->GetTransform()->Position();
    direction.y = 0;
    // Sponsor and target on the same spot, height aside, get no random turn.
    if (direction == Vec3(0)) return;
    const auto any = [](int range) {
        return range > 0 ? static_cast<float>(engine::Random::Get().Range(0, range)) : 0;
    };
    // Replaces the rotation set above instead of adding to it; a range of 0 or less leaves that
    // axis at the record's angle.
    place->SetLocalEuler(record.rotation +
                         Vec3(any(record.rotationX), any(record.rotationY), any(record.rotationZ)));
}

bool BaseEffect::PlaceInWorld() {
    const bool isLocal = effectEle->space == Workspace::Local;
    if (isLocal || playMode == SkillPlayMode::InDress) {
        LogMgr::LogErrorFormat(
            isLocal ? "effect {0}: takeplace.world and workspace.local not support"
                    : "effect {0}: takeplace.world and workspace.world not support for InDress mode",
            effectEle->prefabPath);
        RemoveSelf();
        return false;
    }
    gameObject()->SetParent(PoolAssetManager::Instance()->SpawnedWorld(), true);
    // The offset counts along the world axes here, whatever offsetSpace says.
    transform()->SetPosition(GetStartPosition() + effectEle->offset);
    transform()->SetLocalScale(effectEle->scale);
    if (const EntityProxy* sponsor = GetSponsorEntity(false)) {
        Vec3 forward = sponsor->GetTransform()->Forward();
        forward.y = 0;
        // Only the heading is taken, so the effect stays upright. A sponsor facing straight up or
        // down leaves no direction, and the rotation stays.
        if (forward != Vec3(0)) transform()->SetRotation(engine::LookRotation(forward));
    }
    return true;
}

void BaseEffect::UpdateEffectLayer() {
    using Layers = GameConst::Layers;
    // Effects already on the UI layer stay there.
    if (!gameObject() || gameObject()->Layer() == Layers::UI) return;
    int layer = effectEle->useActorLayer ? Layers::Default : Layers::SpellVFX;
    if (playMode == SkillPlayMode::InDress) {
        const auto* shown = dynamic_cast<const DressActorProxy*>(traceTarget.Get());
        // The dressed actor's layer overrides useActorLayer; a followed proxy of another kind, or
        // none, gives Default.
        layer = shown ? shown->Layer() : Layers::Default;
    }
    gameObject()->SetLayer(layer, true);
}
