#include "engine/frame.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/audio/sound_engine.h"
#include "engine/base/console.h"
#include "engine/base/guard.h"
#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/gfx/drawing.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/particles/particle_system.h"
#include "engine/particles/trail_renderer.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"
#include "engine/tween/tween.h"
#include "engine/ui/event_system.h"
#include "engine/ui/ui_system.h"

namespace engine {

namespace {

template <void (World::*step)()>
void InWorld() {
    (World::Get().*step)();
}

void UpdateUi() {
    UiSystem::Get().SetScreenSize(Window::Size());
    UiSystem::Get().Update();
}

void UpdateParticles() {
    ParticleSystem::UpdateAll(Time::Delta());
    TrailRenderer::UpdateAll(Time::Delta());
}

// The whole order. Steps without a function are filled through RegisterFrameStep. Fixed ones run together, as
// often as the frame has game time for.
FrameStep steps[] = {
    {"Calls", RunHandedOverCalls},  // from other threads
    {"Input", Window::ReadEvents},
    {"UiEvents", EventSystem::UpdateCurrent},
    {"Start", InWorld<&World::StartComponents>},
    {"FixedUpdate", InWorld<&World::FixedUpdate>},
    {"FixedPhysics", nullptr},  // bodies, then notices of triggers
    {"FixedInput", [] { Input::Get().FixedStepDone(); }},
    {"Update", InWorld<&World::Update>},
    {"Routines", InWorld<&World::RunRoutinesAndCalls>},  // and later calls
    {"Tweens", Tween::UpdateAll},
    {"Navigation", [] { NavigationCrowd::Update(Time::Delta()); }},  // agents move their objects
    {"Animators", Animator::StepAll},  // with state behaviours, clip events and looks
    {"Particles", UpdateParticles},
    {"LateUpdate", InWorld<&World::LateUpdate>},
    {"Sound",
     [] { SoundEngine::Get().Update(Time::UnscaledDelta()); }},  // goes on while the game stands still
    {"Ui", UpdateUi},                                            // layout and meshes
    {"Draw", DrawFrame},
    {"EndOfFrame", InWorld<&World::RunEndOfFrame>},  // routines that wait for it
    {"Destroy", InWorld<&World::DestroyMarked>},
};

bool IsFixed(const FrameStep& step) {
    return step.name.starts_with("Fixed");
}

FrameStep* FindStep(std::string_view name) {
    FrameStep* found = std::find_if(std::begin(steps), std::end(steps),
                                    [name](const FrameStep& step) { return step.name == name; });
    if (found == std::end(steps)) throw std::logic_error(Format("The frame has no step {0}", name));
    return found;
}

using Clock = std::chrono::steady_clock;
double untilFixedStep = 0;  // game time not yet covered by fixed steps

// A step ends when the next one begins, so one look at the clock does for both.
Clock::time_point Run(std::span<FrameStep> some, Clock::time_point begin) {
    for (FrameStep& step : some) {
        if (!step.run) continue;
        CallGuarded(step.name, step.run);
        const Clock::time_point end = Clock::now();
        step.milliseconds += std::chrono::duration<double, std::milli>(end - begin).count();
        begin = end;
    }
    return begin;
}

void RunSteps() {
    FrameStep* const firstFixed = std::find_if(std::begin(steps), std::end(steps), IsFixed);
    FrameStep* const afterFixed = std::find_if_not(firstFixed, std::end(steps), IsFixed);
    for (FrameStep& step : steps) step.milliseconds = 0;
    Clock::time_point now = Run({std::begin(steps), firstFixed}, Clock::now());
    untilFixedStep += Time::DeltaExact();
    while (untilFixedStep >= Time::fixedStep) {
        untilFixedStep -= Time::fixedStep;
        now = Run({firstFixed, afterFixed}, now);
    }
    Run({afterFixed, std::end(steps)}, now);
}

double SumOfSteps() {
    double sum = 0;
    for (const FrameStep& step : steps) sum += step.milliseconds;
    return sum;
}

}  // namespace

void RunFrame(double fixedFrameSeconds) {
    Window::Present();
    fixedFrameSeconds > 0 ? FinishBackgroundWork() : Window::KeepFrameRate();
    Time::BeginFrame(fixedFrameSeconds);
    RunSteps();
    // The game lost time. With steps of fixed length nobody would notice.
    const bool isStall = SumOfSteps() > 1000 * Time::longestFrame;
    if (isStall && fixedFrameSeconds <= 0) Log("A frame took {0}", FrameCosts());
}

void RegisterFrameStep(std::string_view name, void (*run)()) {
    FindStep(name)->run = run;
}

std::span<const FrameStep> FrameSteps() {
    return steps;
}

double FrameStepMilliseconds(std::string_view name) {
    return FindStep(name)->milliseconds;
}

std::string FrameCosts() {
    const double sum = SumOfSteps();
    std::vector<FrameStep> longest(std::begin(steps), std::end(steps));
    std::erase_if(longest, [sum](const FrameStep& step) { return step.milliseconds < sum / 50; });
    std::sort(longest.begin(), longest.end(),
              [](const FrameStep& a, const FrameStep& b) { return a.milliseconds > b.milliseconds; });
    std::string text = Format("{0:f1} ms", sum);
    for (const FrameStep& step : longest) {
        text +=
            Format("{0}{1} {2:f1}", &step == &longest.front() ? ": " : ", ", step.name, step.milliseconds);
    }
    return text;
}

}  // namespace engine
