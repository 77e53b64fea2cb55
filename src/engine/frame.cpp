#include "engine/frame.h"

#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/gfx/drawing.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/tween/tween.h"
#include "engine/ui/event_system.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

double untilFixedStep = 0;  // game time not yet covered by fixed steps

void RunFixedSteps(World& world) {
    untilFixedStep += Time::DeltaExact();
    while (untilFixedStep >= Time::fixedStep) {
        untilFixedStep -= Time::fixedStep;
        world.FixedUpdate();
        Input::Get().FixedStepDone();
    }
}

// For the steps that call the game's code without a border of their own.
template <class Step>
void RunGuarded(Step step) {
    try {
        step();
    } catch (...) {
        World::Get().ReportException(nullptr, std::current_exception());
    }
}

}  // namespace

void RunFrame(double fixedFrameSeconds) {
    World& world = World::Get();
    Window::Present();
    fixedFrameSeconds > 0 ? FinishBackgroundWork() : Window::KeepFrameRate();
    Time::BeginFrame(fixedFrameSeconds);
    RunHandedOverCalls();
    RunGuarded(Window::ReadEvents);
    EventSystem::UpdateCurrent();
    world.StartComponents();
    RunFixedSteps(world);
    world.Update();
    world.RunRoutinesAndCalls();
    Tween::UpdateAll();
    Animator::StepAll();
    world.LateUpdate();
    UiSystem::Get().SetScreenSize(Window::Size());
    RunGuarded([] { UiSystem::Get().Update(); });
    DrawFrame();
    world.RunEndOfFrame();
    world.DestroyMarked();
}

}  // namespace engine
