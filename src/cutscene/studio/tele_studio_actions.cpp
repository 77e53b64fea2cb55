// What the actor of a studio does: timelines, clips, effects, and dissolving.

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "appearance/dress/dress_actor_manager.h"
#include "appearance/dress/dress_actor_proxy.h"
#include "audio/lua_callback.h"
#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/log.h"
#include "cutscene/studio/tele_studio.h"
#include "data/field_table_wrapper_center.h"
#include "data/tables/spell.h"
#include "engine/base/time.h"
#include "engine/gfx/skinned_renderer.h"
#include "entity/components/command_com.h"
#include "entity/components/effect_com.h"
#include "world/game.h"

// --- Timelines

bool TeleStudio::PlayOn(const STimelineTrack& timeline, DressActorProxy& proxy,
                        const engine::Callback<void()>& onEnd) {
    // Returns false when there is no actor or the cast did not play. ShowTimeline needs that
    // answer to know whether the waiting callback is still its own duty.
    DressActor* performer = proxy.Actor();
    if (!performer) return false;
    // A UID other than 0 counts as registered already: that is logged and playing goes on.
    // Otherwise RegisterProxy runs first, and Init below reads the UID only after it.
    if (performer->UID != 0) {
        LogMgr::LogFormat("DressActorProxy has UID , But give angain : {0}", performer->UID);
    } else {
        DressActorManager::Instance()->RegisterProxy(GameConst::Layers::LayerMask(studioName), &proxy,
                                                     DressActorManager::DressActorUseType::TeleStudio);
    }
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(0, performer->UID, 0, 0);
    cast->playMode = SkillPlayMode::InDress;
    // The cast's own notice: the timeline's is heard by everybody who plays it.
    if (onEnd) {
        // The copy is emptied before it is called, so a second notice of the same cast can't run
        // onEnd twice. That write is why the lambda is mutable.
        cast->onSkillTerminated.Add([call = onEnd](uint32_t) mutable { std::exchange(call, {})(); });
    }
    SkillManager::Instance()->OnSpell(&timeline, cast.Get(), nullptr);
    return cast->WasPlayed();
}

void TeleStudio::ShowTimeline(std::string_view timelineAssetName,
                              const engine::Callback<void()>& onFinishTimelineCallback) {
    auto* proxy = actor ? dynamic_cast<DressActorProxy*>(actor->Proxy()) : nullptr;
    const auto& table = FieldTableWrapperCenter::Instance()->performTimelineTable;
    // timeline is a raw pointer into asset, so asset has to live until PlayOn has returned. A
    // missing table or an asset of another type ends as a null timeline.
    const auto asset = table ? table->FindRow(std::string(timelineAssetName)).TimelinePath() : nullptr;
    const auto* timeline = dynamic_cast<const STimelineTrack*>(asset.get());
    if (!timeline) engine::LogWarning("{0}: there is no timeline {1}", DisplayText(), timelineAssetName);
    // Once it plays, the callback belongs to the cast and must not be scheduled again below.
    if (timeline && proxy && PlayOn(*timeline, *proxy, onFinishTimelineCallback)) return;
    // Whoever waits for its end goes on.
    if (onFinishTimelineCallback) CallLater(0, [call = onFinishTimelineCallback] { call(); });
}

// The timeline shows the model again when it begins. What can't begin leaves it in sight.
void TeleStudio::ShowSpawnAction(const STimelineTrack* spawnAction, DressActorProxy* proxy) {
    const DressActor* performer = proxy ? proxy->Actor() : nullptr;
    // Tested before Hide, so that an actor without a spawn action isn't hidden at all.
    if (!spawnAction || !performer) return;
    performer->AppXXCom()->Hide();
    PlayOn(*spawnAction, *proxy, {});
    // An idle actor has no command running, so nothing has begun that would show the model again.
    if (performer->CommandCom()->IsIdle()) performer->AppXXCom()->Show();
}

void TeleStudio::ForceShowAction(const STimelineTrack* action, DressActorProxy* proxy) {
    // Tracked references, because stopping the commands can run other code. The test after it
    // covers an actor gone, a proxy gone, and a proxy that carries another actor by now.
    const PoolRef<DressActor> performer = proxy ? proxy->Actor() : nullptr;
    const engine::Ref<DressActorProxy> place = proxy;
    if (!performer) return;
    performer->ForceStopAllCommands();
    // Whoever has waited for that may have closed the studio, or shown another one.
    if (action && performer && place && place->Actor() == performer.Get()) PlayOn(*action, *place, {});
}

void TeleStudio::ShowSkillAction(DressActorProxy* proxy, int skillId) {
    if (!proxy) {
        LogMgr::ErrorParam(LogMgr::Character, "CreatePetPerformSkill is error , no DressActorProxy!!!");
        return;
    }
    const auto* spell = game::Row(&VoskStaticDataCenter::spellTable, skillId);
    if (!spell) {
        LogMgr::ErrorParam(LogMgr::Resource, "spellTable has no config for {0}", skillId);
    } else if (!spell->timeline) {
        LogMgr::ErrorParam(LogMgr::Resource, "spellTable has no timelines for {0}", skillId);
    } else {
        // The skill's timeline goes the way of a spawn action: the actor is hidden first, and
        // shown at once if nothing starts.
        ShowSpawnAction(spell->timeline.Get(), proxy);
    }
}

// --- Clips

void TeleStudio::MakeActorPerformAnimClip(std::string_view clipName, DressActorProxy* proxy,
                                          std::string_view stateName) {
    if (!proxy && actor) proxy = dynamic_cast<DressActorProxy*>(actor->Proxy());
    if (!proxy || clipName.empty()) return;
    if (const DressActor* performer = proxy->Actor()) {
        performer->AnimCom()->OverrideAction(stateName, clipName, true);
    } else {
        LogMgr::ErrorParam(LogMgr::Character, "Actor or AnimCom not found");
    }
}

void TeleStudio::ShowAnimation(std::string_view action1) {
    if (AnimatorHelper* helper = actor ? actor->AnimatorHelper() : nullptr) helper->SetTrigger(action1);
}

// --- Effects

void TeleStudio::UpdateAuraState(int fashionId, bool isOn) {
    if (!actor) return;
    const auto* role = dynamic_cast<const SyncRoleData*>(ShownRecord());
    // The effect of the shown record goes off first, whatever isOn says, so that it doesn't stay
    // beside the one asked for. If both ids are the same, the effect goes off and then takes the
    // state of isOn.
    if (role && role->effect_id != 0) actor->UpdateFashionEffect(role->effect_id, false);
    actor->UpdateFashionEffect(fashionId, isOn);
}

void TeleStudio::AddEffectOnActor(int effectId) {
    if (actor) actor->EffectCom()->AddEffect(effectId);
}

void TeleStudio::DeleteEffectOnActor(int effectId) {
    if (actor) actor->EffectCom()->DeleteEffect(effectId);
}

// --- Dissolving

void TeleStudio::SwitchActorDissolve() {
    if (!actor) return;
    actor->SwitchDissolveMaterial();
    actor->AppXXCom()->SetAllRendererPropColor("_ClipEdgeColor", game::Env().DissolveEdgeColor);
    actor->AppXXCom()->SetAllRendererProp("_ClipTransition", game::Env().DissolveTransition);
}

void TeleStudio::DoDissolveAnim(Table table, Function func) {
    // Comes first so that two dissolves never move the same edge. Just the latest callback is
    // kept.
    StopAllRoutines();
    if (!actor || !seat) return;
    onDissolveFinished.Clear();
    onDissolveFinished.Add([call = LuaCallback{table, func}] { call(); });
    StartRoutine(Dissolve());
}

// The edge rises from the seat to above the head.
engine::Routine TeleStudio::Dissolve() {
    constexpr float above = 0.2f;
    const float seconds = game::Env().DissolveTime;
    float edge = seat->Position().y, tallest = 0;
    const PoolRef<DressActor> dissolving = actor;
    if (const engine::SceneObject* object = ActorObject()) {
        object->ForEachComponent<engine::SkinnedRenderer>([&](const engine::SkinnedRenderer* skin) {
            if (skin->IsActiveAndEnabled()) tallest = std::max(tallest, 2 * skin->WorldBounds().extents.y);
        });
    }
    // Extents are half sizes, hence the doubling above. With an extent of 0.9 and 2 seconds,
    // tallest is 1.8 and the speed (1.8 + 0.2) / 2 = 1 unit a second. Without an enabled skin or a
    // positive time, the configured speed serves.
    const float speed = tallest > 0 && seconds > 0 ? (tallest + above) / seconds : game::Env().DissolveSpeed;
    dissolving->AppXXCom()->SetAllRendererProp("_ClipHeight", edge);
    co_await engine::NextFrame{};
    // The actor may go back between two frames, so it is tested again before each step.
    for (float time = 0; time < seconds && dissolving;) {
        time += engine::Time::Delta();
        edge += speed * engine::Time::Delta();
        dissolving->AppXXCom()->SetAllRendererProp("_ClipHeight", edge);
        co_await engine::NextFrame{};
    }
    // Skipped when the actor is gone; EndDissolve still runs, so whoever waits goes on.
    if (dissolving) dissolving->AppXXCom()->ReplaceMaterials(nullptr, false);
    EndDissolve();
}

void TeleStudio::EndDissolve() {
    // Taken out of the member before the call: a listener that starts the next dissolve clears and
    // fills a fresh event, not the one being called.
    const engine::Event<> finished = std::exchange(onDissolveFinished, {});
    finished();
}
