#pragma once
// Threads beside the main one. They only move bytes: a job reads, unpacks or decodes and touches no engine
// object; what it made is handed over whole, at the begin of a frame.

#include <functional>
#include <memory>
#include <stop_token>
#include <thread>

namespace engine {

// Runs `work` on a worker thread, then `done` on the main thread. Jobs begin in the order in which they were
// given. `done` runs in any case; an exception that leaves `work` is logged. There are few workers, and
// loading assets needs them: what waits for a network takes a Thread of its own.
void RunInBackground(std::function<void()> work, std::function<void()> done = {});

// On the main thread, at the begin of the next frame, in the order of the calls. From any thread.
void RunOnMainThread(std::function<void()> call);

// Called by the frame. Calls that are handed over meanwhile wait for the next one.
void RunHandedOverCalls();

// Waits until the workers have finished what they were given. A frame of fixed length begins with it, so that
// such a run can be repeated.
void FinishBackgroundWork();

// The same, and ends them. What is given later is done by new ones.
void StopWorkers();

// At the end of the program: calls that no frame will run any more go, with all that they hold.
void DropHandedOverCalls();

bool IsMainThread();  // the thread that started the program

// At the end of the program, for those whose owners outlive it: asks every Thread to stop, and waits.
void StopThreads();

// A thread for work that lasts, such as a connection or a download. Its body looks at the token, or rests
// with SleepUnlessStopped, and returns when it is asked to stop. Destroying the Thread asks and waits.
class Thread {
  public:
    Thread() = default;
    Thread(const char* name, std::function<void(std::stop_token)> body);  // names of up to 15 letters show up
    Thread(Thread&&) = default;
    Thread& operator=(Thread&&) = default;

    void RequestStop();  // doesn't wait
    void Stop();         // waits; nothing happens when it doesn't run

  private:
    std::shared_ptr<std::jthread> thread_;
};

// False when the thread was asked to stop, which ends the rest at once.
bool SleepUnlessStopped(const std::stop_token& stop, double seconds);

}  // namespace engine
