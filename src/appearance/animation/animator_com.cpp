/*
 * Sends plays and triggers to a list of animators that OnInit hands over. Death is the exception:
 * with a helper it goes to the helper's animator alone, after the clips it needs were requested.
 */
#include "appearance/animation/animator_com.h"

#include "appearance/animation/animator_helper.h"
#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"

void AnimatorCom::OnResetImp() {
    animator.clear();
    helper = nullptr;
}

void AnimatorCom::OnInit(std::vector<engine::Ref<engine::Animator>> animators,
                         AnimatorHelper* animatorHelper) {
    animator = std::move(animators);
    helper = animatorHelper;
}

void AnimatorCom::Play(std::string_view name) {
    // References that are empty by now are skipped.
    for (const auto& each : animator) {
        if (each) each->Play(name);
    }
}

void AnimatorCom::SetTrigger(std::string_view name) {
    for (const auto& each : animator) {
        if (each) each->SetTrigger(name);
    }
}

void AnimatorCom::OnDie(bool dirty) {
    if (!helper) return dirty ? SetTrigger("MakeDie") : Play("dead");
    engine::Animator* own = helper->Animator();
    // An inactive model is left alone, so no clips are loaded for it.
    if (!own || !own->Owner()->IsActiveInHierarchy()) return;
    helper->LoadDefaultAnimation("dead", "");
    if (!dirty) return own->Play("dead");
    helper->LoadDefaultAnimation("death", "");
    own->SetTrigger("MakeDie");
}

void AnimatorCom::ChangeDie(bool die) {
    if (helper && helper->Animator()) helper->Animator()->SetBool("Die", die);
}
