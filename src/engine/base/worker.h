#pragma once
// Threads beside the main one. They only move bytes: a job reads, unpacks or decodes and touches no engine
// object; what it made is handed over whole, at the begin of a frame.

#include <functional>

namespace engine {

// Runs `work` on a worker thread, then `done` on the main thread. Jobs begin in the order in which they were
// given. `done` runs in any case; an exception that leaves `work` is logged.
void RunInBackground(std::function<void()> work, std::function<void()> done = {});

// On the main thread, at the begin of the next frame, in the order of the calls. From any thread.
void RunOnMainThread(std::function<void()> call);

// Called by the frame. Calls that are handed over meanwhile wait for the next one.
void RunHandedOverCalls();

// Waits until the workers have finished what they were given, and ends them. What is given later is done by
// new ones.
void StopWorkers();

bool IsMainThread();  // the thread that started the program

}  // namespace engine
