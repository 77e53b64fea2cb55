/*
 * Plays a treasure's attacks and animations. SyncAttackDamage wraps a spell's timeline and its
 * damage in a request, PushSkillRequest queues it as a command, and Update works the queue.
 * OnResetImp has to run first, since it adds the two components that the other methods use without
 * a check.
 */
#include "entity/model/treasure.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/animation/animator_helper_com.h"
#include "combat/skills/skill_contexts.h"
#include "combat/timeline/treasure_timeline_request.h"
#include "data/tables/spell.h"
#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"
#include "entity/commands/treasure_command.h"
#include "entity/components/command_com.h"
#include "entity/proxies/treasure_proxy.h"

// The components survive a reset and are added once; the proxy and the template belong to one use
// and are cleared.
void Treasure::OnResetImp() {
    Entity::OnResetImp();
    proxy = nullptr;
    templateId = 0;
    if (!commandCom) commandCom = AddCom<CommandCom>();
    if (!animCom) animCom = AddCom<AnimatorHelperCom>();
}

TreasureProxy* Treasure::Proxy() const {
    return proxy.Get();
}

// The link back is set just for a real proxy; null clears this side.
void Treasure::SetProxy(TreasureProxy* value) {
    proxy = value;
    if (value) value->SetTreasure(this);
}

EntityProxy* Treasure::EntityProxy() {
    return proxy.Get();
}

void Treasure::SetTemplateId(int value) {
    templateId = value;
    LoadConfig();
}

// The proxy is linked even when it has no AnimatorHelper. The animation component then isn't
// initialised, which is why later methods test its helper.
void Treasure::ShowAppearance(TreasureProxy* shown, AppearanceIdentity identity) {
    SetProxy(shown);
    auto* helper = shown->GetComponent<AnimatorHelper>();
    if (!helper) return;
    animCom->OnInit(helper, identity, identity);
    animCom->OverrideAnimation("idle", "idle");
}

void Treasure::Update() {
    commandCom->UpdateCommand(this);
}

void Treasure::SyncAttackDamage(const VoskStaticDataSpellEle* spellEle, uint32_t actor_uid,
                                uint32_t series_id, DamageInfo* damageInfo) {
    // A spell without a timeline has nothing to play, so its damage isn't queued here.
    const STimelineTrack* timeline = spellEle->timeline.Get();
    if (!timeline) return;
    const Hold<SkillXContext> cast(SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject());
    cast->Init(spellEle->spellID, actor_uid, damageInfo->targetId, series_id);
    // The damage must be in the context before the request takes it over and is queued.
    cast->AddDamage(damageInfo, true);
    auto* request = Vosk::ObjectPool<TreasureTimelineRequest>::Instance()->New();
    request->Assign(timeline, cast.Get(), nullptr);
    request->weapon = this;
    PushSkillRequest(request);
}

void Treasure::PushSkillRequest(BaseSkillRequest* request) {
    auto* command = SelfRecycleObjectPool<TreasureCommand>::Instance()->SpawnObject();
    // Expects a TreasureTimelineRequest; the cast turns any other kind into null.
    command->data = dynamic_cast<TreasureTimelineRequest*>(request);
    commandCom->PushCommand(command);
}

void Treasure::DoAction(std::string_view animName) {
    if (!animName.empty()) animCom->CrossFadeInFixedTime(animName, 0);
}

void Treasure::SetAnimatorSpeed(float speed) {
    // Both the helper and its animator may be absent, and the speed is then dropped, not
    // remembered.
    const AnimatorHelper* helper = animCom->Helper();
    if (helper && helper->Animator()) helper->Animator()->speed = speed;
}

void Treasure::OverrideAnimation(std::string_view animName, std::string_view clipName) {
    animCom->OverrideAnimation(animName, clipName);
}

void Treasure::CrossFade(std::string_view stateName, float transitionDuration) {
    if (AnimatorHelper* helper = animCom->Helper()) helper->CrossFade(stateName, transitionDuration);
}
