/*
 * Turns effect records into running effects and steps them. A create call checks the record, packs
 * its set-up step and the caller's callback into a Waiting delegate and requests the prefab
 * asynchronously. On arrival, Make spawns the effect class that fits the record's control method,
 * gives it the object and runs the set-up. Effects enter runningEffects through AddLogic when they
 * are reset; Update steps them and then drops those that RemoveLogic has queued.
 */
#include "effects/effect_manager.h"

#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "core/reused.h"
#include "data/schema/spells.h"
#include "effects/kinds/attach_effects.h"
#include "effects/kinds/simple_effects.h"
#include "effects/kinds/trace_effects.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/ui/rect_transform.h"
#include "resources/pool_asset_plus.h"
#include "world/game.h"

namespace {

template <class T>
BaseEffect* Spawn() {
    return SelfRecycleObjectPool<T>::Instance()->SpawnObject();
}

// IsEffectValid turns away ControlMethod::None before anything is loaded, so the default serves
// the remaining methods that have no case here.
BaseEffect* SpawnFor(ControlMethod method) {
    using namespace TarnGame;
    switch (method) {
        case ControlMethod::TimeLimit:
            return Spawn<TimeLimitEffect>();
        case ControlMethod::Action:
            return Spawn<ActionEffect>();
        case ControlMethod::AttachSponsor:
            return Spawn<AttachSponsorEffect>();
        case ControlMethod::AttachTarget:
            return Spawn<AttachTargetEffect>();
        case ControlMethod::TraceTarget:
            return Spawn<TraceTargetEffect>();
        case ControlMethod::Translate:
            return Spawn<TranslateEffect>();
        default:
            return Spawn<BaseEffect>();
    }
}

// Starts over what begins when an object is activated, such as its particles.
void Restart(engine::SceneObject* object) {
    // Switching off first makes the next call a real activation even if the object arrived active.
    object->SetActive(false);
    object->SetActive(true);
}

// Makes the effect of a template that has arrived. An effect that ended while it was set up is none.
template <class SetUp>
PoolRef<BaseEffect> Make(const SEffectItem* item, engine::SceneObject* object, const SetUp& setUp) {
    BaseEffect* effect = SpawnFor(item->method);
    // The set-up may recycle the effect; this reference shows it, while the raw pointer would not.
    const PoolRef<BaseEffect> made(effect);
    // Must come before setUp, as some set-ups use gameObject() straight away.
    effect->AssignGameObject(object);
    setUp(effect);
    // Fails if the effect was recycled, has begun to leave or has lost its object. The caller then
    // gets null although the load succeeded.
    return made && !made->IsRemoving() && made->gameObject() ? made : PoolRef<BaseEffect>();
}

// What Invoke does with the object between set-up and callback: Shown switches it off and on
// again, Hidden leaves it inactive.
enum class Arrival { Shown, Hidden };

// Waits for the template.
template <class SetUp>
struct Waiting final : PoolAssetDelegate::Target {
    Waiting(const SEffectItem* i, SetUp s, EffectManager::OnEffectLoaded c, Arrival a)
        : item(i), setUp(std::move(s)), callback(std::move(c)), arrival(a) {}
    // The manager is noted when the request is made; once that reference is empty, the delegate
    // reports itself as no longer alive.
    bool IsAlive() const override { return static_cast<bool>(manager); }
    void Invoke(bool isLoaded, engine::SceneObject* object) override {
        PoolRef<BaseEffect> effect;
        if (isLoaded && object) effect = Make(item, object, setUp);
        // Comes after the set-up, so that particles start where the effect has been placed and not
        // where the object was before. Without an effect the object is left alone, as it may no
        // longer be ours.
        if (effect) arrival == Arrival::Shown ? Restart(object) : object->SetActive(false);
        if (callback) callback(effect.Get());
    }
    const engine::Ref<EffectManager> manager = EffectManager::Instance();
    const SEffectItem* item;
    SetUp setUp;
    EffectManager::OnEffectLoaded callback;
    Arrival arrival;
};

template <class SetUp>
PoolAssetDelegate WhenLoaded(const SEffectItem* item, SetUp setUp, EffectManager::OnEffectLoaded callback,
                             Arrival arrival = Arrival::Shown) {
    return PoolAssetDelegate(
        MakeReused<Waiting<SetUp>>(item, std::move(setUp), std::move(callback), arrival));
}

// Hands back the load state, through which the caller can cancel; Load below is for calls that
// don't offer this.
PoolAssetLoadStatePtr Request(const SEffectItem* item, PoolAssetDelegate callback) {
    return PoolAssetManager::Instance()->LoadAsset(PoolType::Effect, item->prefabPath, std::move(callback),
                                                   Corvel::LoaderMode::Async, true);
}

void Load(std::string_view path, PoolAssetDelegate callback) {
    PoolAssetManager::Instance()->Load(path, std::move(callback), Corvel::LoaderMode::Async, true);
}

// Captures the record by pointer, as Waiting does, so the record has to outlive the load.
auto At(const SEffectItem* item, engine::Vec3 position) {
    return [item, position](BaseEffect* effect) { effect->Init(item, position, SkillPlayMode::InGame); };
}

}  // namespace

const SEffectItem* EffectManager::GetEffectItem(int effectId) const {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, effectId);
    const SEffectItem* item = row ? row->effectItem.Get() : nullptr;
    if (item && !item->prefabPath.empty()) return item;
    // The row is tested first, because a missing row leaves `item` null as well and would be
    // reported as the wrong cause.
    LogMgr::LogAlertFormat(!row    ? "effect id {0}: config is null"
                           : !item ? "effect id {0}: effectItem is null"
                                   : "effect id {0}: prefab path is null",
                           effectId);
    return nullptr;
}

bool EffectManager::IsEffectValid(const SEffectItem* item) const {
    // Turned down without a log line; for records found by id, GetEffectItem has already reported
    // a missing record or path.
    if (!item || item->prefabPath.empty() || item->method == ControlMethod::None) return false;
    // Only TakePlace::World combined with another workspace falls through to the alert; a record
    // placed at the target passes with any workspace.
    if (item->place != TakePlace::World || item->space == Workspace::World) return true;
    LogMgr::LogAlertFormat("特效 {0}: TakePlace.World, 但是workspace不为world, 设置不支持, 自动删除",
                           item->prefabPath);
    return false;
}

// --- Between two entities, in the world, or just so

void EffectManager::CreateEffectWithoutSkill(int effectId, uint32_t sponsorId, uint32_t targetId,
                                             OnEffectLoaded callback) {
    CreateEffectWithoutSkill(GetEffectItem(effectId), sponsorId, targetId, std::move(callback));
}

void EffectManager::CreateEffectWithoutSkill(const SEffectItem* item, uint32_t sponsorId, uint32_t targetId,
                                             OnEffectLoaded callback) {
    OnEffect(item, sponsorId, targetId, std::move(callback), SkillPlayMode::InGame);
}

void EffectManager::OnEffect(const SEffectItem* item, uint32_t sponsorId, uint32_t targetId,
                             OnEffectLoaded callback, SkillPlayMode) {
    // Target id 0 stands for no target, so a record placed at the target has nowhere to go. It
    // returns without calling the callback.
    if (!IsEffectValid(item) || (item->place == TakePlace::Target && targetId == 0)) return;
    const auto setUp = [=](BaseEffect* effect) {
        effect->Init(item, sponsorId, targetId, SkillPlayMode::InGame);
    };
    Load(item->prefabPath, WhenLoaded(item, setUp, std::move(callback)));
}

void EffectManager::CreateWorldEffect(int effectId, engine::Vec3 position, OnEffectLoaded callback) {
    CreateWorldEffect(GetEffectItem(effectId), position, std::move(callback));
}

void EffectManager::CreateWorldEffect(const SEffectItem* item, engine::Vec3 position,
                                      OnEffectLoaded callback) {
    OnEffect(item, position, std::move(callback), SkillPlayMode::InGame);
}

void EffectManager::OnEffect(const SEffectItem* item, engine::Vec3 position, OnEffectLoaded callback,
                             SkillPlayMode) {
    if (IsEffectValid(item))
        Load(item->prefabPath, WhenLoaded(item, At(item, position), std::move(callback)));
}

void EffectManager::OnEffect(const SEffectItem* item, OnEffectLoaded callback, SkillPlayMode) {
    if (!IsEffectValid(item)) return;
    const auto setUp = [item](BaseEffect* effect) { effect->Init(item, SkillPlayMode::InGame); };
    Load(item->prefabPath, WhenLoaded(item, setUp, std::move(callback)));
}

PoolAssetLoadStatePtr EffectManager::CreateEffectAtWorld(int effectId, engine::Vec3 position,
                                                         OnEffectLoaded callback) {
    const SEffectItem* item = GetEffectItem(effectId);
    // Catches the null from GetEffectItem, too. A null load state tells the caller that nothing
    // was requested and no callback will come.
    if (!IsEffectValid(item)) return nullptr;
    return Request(item, WhenLoaded(item, At(item, position), std::move(callback)));
}

PoolAssetLoadStatePtr EffectManager::CreateEffectAtWorldEx(int effectId, engine::Vec3 position,
                                                           OnEffectLoaded callback) {
    const SEffectItem* item = GetEffectItem(effectId);
    if (!IsEffectValid(item)) return nullptr;
    const auto setUp = [item, position](BaseEffect* effect) {
        // Active during the set-up only: Arrival::Hidden switches the object off again before the
        // callback, and the caller decides when to show it.
        effect->gameObject()->SetActive(true);
        auto* trail = effect->gameObject()->GetComponentInChildren<engine::TrailRenderer>(true);
        // Off before Init moves the object, or the jump to `position` could be drawn as a streak.
        // It is still off when the callback gets the effect.
        if (trail) trail->SetEnabled(false);
        effect->Init(item, position, SkillPlayMode::InGame);
    };
    return Request(item, WhenLoaded(item, setUp, std::move(callback), Arrival::Hidden));
}

PoolAssetLoadStatePtr EffectManager::CreateEffectOnCanvas(int effectId, engine::RectTransform* rootUI,
                                                          engine::Vec2 localPoint, float scale,
                                                          OnEffectLoaded callback) {
    const SEffectItem* item = GetEffectItem(effectId);
    if (!IsEffectValid(item)) return nullptr;
    const auto setUp = [item](BaseEffect* effect) { effect->Init(item, SkillPlayMode::InGame); };
    // Takes the place of the caller's callback, to which it passes the effect on after attaching
    // it. The root is held as a Ref, which shows when the window has closed during the load; a raw
    // pointer would dangle.
    const auto place = [=, root = engine::Ref(rootUI), callback = std::move(callback)](BaseEffect* effect) {
        if (effect && !root) {  // the window has gone meanwhile
            // With no parent left the effect is recycled, and the caller gets null just as after a
            // failed load.
            effect->RecycleMe();
            effect = nullptr;
        }
        if (effect) {
            PoolAssetManager::Instance()->AttachToParent(effect->gameObject(), root->Owner(), true);
            if (auto* rect = dynamic_cast<engine::RectTransform*>(effect->transform())) {
                rect->SetAnchoredPosition(localPoint);
                // Multiplies the scale the template came with: `scale` 0.5 on a template scaled by
                // 2 gives 1.
                rect->SetLocalScale(rect->LocalScale() * scale);
            } else {
                // Only a warning: the effect stays attached and is still handed to the caller, but
                // without the position and scale.
                LogMgr::LogWarningFormat(
                    "警告：特效 {0}, prefab {1} 无法在UI层正确显示，因为没有RectTransform组件", effectId,
                    item->prefabPath);
            }
        }
        if (callback) callback(effect);
    };
    return Request(item, WhenLoaded(item, setUp, place));
}

// --- Of a cast

void EffectManager::OnEffect(const SEffectItem* item, SkillXContext* ctx, SpellContext* spellCtx,
                             std::string_view assetPath, OnEffectLoaded callback) {
    if (!ctx || !IsEffectValid(item)) return;
    // A spell context decides alone: if its targetId is 0, a target in `ctx` doesn't count.
    // Without one, an empty `ctx` passes as having a target.
    const bool hasTarget = spellCtx ? spellCtx->targetId != 0 : ctx->isEmpty || ctx->TargetId() != 0;
    if (item->place == TakePlace::Target && !hasTarget) return;
    // Both stay while the template loads.
    const auto setUp = [item, cast = Hold(ctx), spell = Hold(spellCtx)](BaseEffect* effect) {
        const auto* marker = effect->gameObject()->GetComponent<PoolAssetPlus>();
        // Init gets the URL from the object's marker and not the record's path, since `assetPath`
        // may have replaced that.
        effect->Init(item, cast.Get(), spell.Get(), marker->URL());
    };
    Load(assetPath.empty() ? std::string_view(item->prefabPath) : assetPath,
         WhenLoaded(item, setUp, std::move(callback)));
}

// --- Those that run

void EffectManager::AddLogic(TarnGame::CoreEffect* effect) {
    if (effect) runningEffects.emplace_back(effect);
}

void EffectManager::RemoveLogic(TarnGame::CoreEffect* effect) {
    // Only queues. Effects end in the middle of Update's loop, and erasing there would shift the
    // entries it has yet to visit.
    toRemoveEffects.emplace_back(effect);
}

void EffectManager::DeleteFirst(const std::function<bool(const TarnGame::CoreEffect&)>& fits) {
    // Passes over those already leaving, so a repeated call moves on to the next match once the
    // first has begun to go. Entries are in the order they were added.
    const auto found = std::find_if(runningEffects.begin(), runningEffects.end(), [&](const auto& effect) {
        return effect && !effect->IsRemoving() && fits(*effect.Get());
    });
    if (found != runningEffects.end()) found->Get()->DeleteEffect(true);
}

void EffectManager::Update() {
    const size_t count = runningEffects.size();  // those that begin now are stepped in the next frame
    // Goes by index because an effect's update may start others, and AddLogic can then move the
    // vector's storage, which would invalidate iterators.
    for (size_t i = 0; i < count; ++i) {
        // Read afresh at each step, as an effect stepped earlier in this pass may have ended this
        // one.
        TarnGame::CoreEffect* effect = runningEffects[i].Get();
        if (effect) engine::CallGuarded("An effect", [effect] { effect->Update(); });
    }
    // Empty entries are swept only in a frame with something queued, so RunningCount can include
    // them until then.
    if (toRemoveEffects.empty()) return;
    // Empty references needn't be searched for; the sweep below drops empty running entries by
    // itself.
    std::erase(toRemoveEffects, PoolRef<TarnGame::CoreEffect>());
    std::erase_if(runningEffects, [this](const auto& effect) {
        return !effect ||
               std::find(toRemoveEffects.begin(), toRemoveEffects.end(), effect) != toRemoveEffects.end();
    });
    toRemoveEffects.clear();
}
