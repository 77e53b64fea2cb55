/*
 * Makes animators, their clips, override controllers and skin bindings known to scripts.
 * BindAnimation is the way in: it has BindAnimator register the animator and its state info, then
 * adds the other classes itself. Everything goes into the binder that is handed over, and nothing
 * is kept here. A script call thus ends directly in the C++ method named here, apart from two
 * small lambdas that hash a name and check a controller.
 */
#include "engine/animation/animator.h"
#include "engine/animation/look_at_ik.h"
#include "engine/animation/skin_binding.h"
#include "engine/script/binder.h"

namespace engine {

using script::Overload;

namespace {

using Name = std::string_view;

// Parameters and states go by name or by Animator.Hash of it.
void BindAnimator(script::Binder& binder) {
    // Methods that go by name or hash are registered twice under one name. Overload picks the C++
    // function by its parameter types, as the bare address of an overloaded method would be
    // ambiguous. The values after a method match its last parameters in order: for Play, -1
    // belongs to the int and 0 to the float. Whoever changes such a signature has to change its
    // line here.
    binder.Class<Animator>()
        .StaticMethod("Hash", &AnimatorHash)
        .Setters<&Animator::SetController, &Animator::SetSkeleton>()
        .Method("HasParameter",
                [](const Animator& self, Name name) { return self.HasParameter(AnimatorHash(name)); })
        .Method("SetBool", Overload<int, bool>(&Animator::SetBool))
        .Method("SetBool", Overload<Name, bool>(&Animator::SetBool))
        .Method("SetInteger", Overload<int, int>(&Animator::SetInteger))
        .Method("SetInteger", Overload<Name, int>(&Animator::SetInteger))
        .Method("SetFloat", Overload<int, float>(&Animator::SetFloat))
        .Method("SetFloat", Overload<Name, float>(&Animator::SetFloat))
        .Method("SetTrigger", Overload<int>(&Animator::SetTrigger))
        .Method("SetTrigger", Overload<Name>(&Animator::SetTrigger))
        .Method("ResetTrigger", Overload<int>(&Animator::ResetTrigger))
        .Method("ResetTrigger", Overload<Name>(&Animator::ResetTrigger))
        .Method("GetBool", Overload<int>(&Animator::GetBool))
        .Method("GetBool", Overload<Name>(&Animator::GetBool))
        .Method("GetInteger", Overload<int>(&Animator::GetInteger))
        .Method("GetInteger", Overload<Name>(&Animator::GetInteger))
        .Method("GetFloat", Overload<int>(&Animator::GetFloat))
        .Method("GetFloat", Overload<Name>(&Animator::GetFloat))
        .Method("Play", Overload<int, int, float>(&Animator::Play), -1, 0.f)
        .Method("Play", Overload<Name, int, float>(&Animator::Play), -1, 0.f)
        .Method("CrossFade", Overload<int, float, int, float>(&Animator::CrossFade), -1, 0.f)
        .Method("CrossFade", Overload<Name, float, int, float>(&Animator::CrossFade), -1, 0.f)
        .Method("CrossFadeInFixedTime", Overload<int, float, int, float>(&Animator::CrossFadeInFixedTime), -1,
                0.f)
        .Method("CrossFadeInFixedTime", Overload<Name, float, int, float>(&Animator::CrossFadeInFixedTime),
                -1, 0.f)
        .Property("layerCount", &Animator::LayerCount)
        .Methods<&Animator::LayerWeight, &Animator::SetLayerWeight>()
        .Method("CurrentState", &Animator::CurrentState, 0)
        .Method("NextState", &Animator::NextState, 0)
        .Method("IsInTransition", &Animator::IsInTransition, 0)
        .Methods<&Animator::FindBone>();
    binder.Class<AnimatorStateInfo>().Methods<&AnimatorStateInfo::IsName>();
}

}  // namespace

// The helper above is local to this file, so this is the one function that others can call to
// register these classes.
void BindAnimation(script::Binder& binder) {
    BindAnimator(binder);
    // These three are registered with a getter alone, without a setter beside it.
    binder.Class<AnimationClip>()
        .Property("shortName", &AnimationClip::ShortName)
        .Property("length", &AnimationClip::Length)
        .Property("loops", &AnimationClip::Loops);
    binder.Class<AnimatorOverrideController>()
        .Factory([](std::shared_ptr<RuntimeAnimatorController> controller) {
            // Without a controller there is nothing to override, so the script gets null instead
            // of an object around an empty pointer. The parameter is a copy already and can be
            // moved on.
            return controller ? std::make_shared<AnimatorOverrideController>(std::move(controller)) : nullptr;
        })
        .Methods<&AnimatorOverrideController::HasSlot, &AnimatorOverrideController::Clip,
                 &AnimatorOverrideController::SetClip>()
        .TakesNil();
    binder.Class<SkinBinding>()
        .Setters<&SkinBinding::SetSkin>()
        .Methods<&SkinBinding::BindTo, &SkinBinding::Bake>()
        .TakesNil();
}

}  // namespace engine
