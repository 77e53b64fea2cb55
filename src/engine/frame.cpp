#include "engine/frame.h"

#include "engine/base/time.h"
#include "engine/base/worker.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

double untilFixedStep = 0;  // game time not yet covered by fixed steps

void RunFixedSteps(World& world) {
    untilFixedStep += Time::Delta();
    while (untilFixedStep >= Time::fixedStep) {
        untilFixedStep -= Time::fixedStep;
        world.FixedUpdate();
    }
}

}  // namespace

void RunFrame(double fixedFrameSeconds) {
    World& world = World::Get();
    Time::BeginFrame(fixedFrameSeconds);
    RunHandedOverCalls();
    world.StartComponents();
    RunFixedSteps(world);
    world.Update();
    world.RunRoutinesAndCalls();
    world.LateUpdate();
    world.RunEndOfFrame();
    world.DestroyMarked();
}

}  // namespace engine
