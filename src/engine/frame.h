#pragma once
// One frame, from input to destruction, in the order that everything above relies on: a table of named steps,
// which frame.cpp shows at a glance. Each step is timed, and what leaves it is logged and ends that step
// only.

#include <span>
#include <string>
#include <string_view>

namespace engine {

// With a fixed step the frame lasts exactly that many seconds, whatever the machine takes.
void RunFrame(double fixedFrameSeconds = 0);

struct FrameStep {
    std::string_view name;
    void (*run)();            // none as long as nobody needs the step
    double milliseconds = 0;  // that it took in the last frame
};

// Fills a step that the table keeps free, such as "Physics": whoever does its work registers when it is first
// needed, so that a game without it pays nothing.
void RegisterFrameStep(std::string_view name, void (*run)());

// What the last frame's steps took. Those named "Fixed..." are the fixed steps of that frame together.
std::span<const FrameStep> FrameSteps();
double FrameStepMilliseconds(std::string_view name);
// "12.5 ms: Update 7.1, Draw 4.9", the longest first, without what hardly counts.
std::string FrameCosts();

}  // namespace engine
