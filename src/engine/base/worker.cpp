/*
 * Runs jobs on at most two worker threads, carries calls back to the main thread, and keeps track
 * of the long-lived Threads. A job goes through the queue of Workers; its `done` then lands in
 * `calls`, which the main thread empties once a frame. Each of the two queues has a mutex of its
 * own, and neither is held while a job or call runs, so both may hand over more.
 */
#include "engine/base/worker.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/guard.h"

namespace engine {

namespace {

const std::thread::id mainThread = std::this_thread::get_id();

class Workers {
  public:
    ~Workers() { Stop(); }

    void Add(std::function<void()> job) {
        const std::lock_guard lock(mutex_);
        jobs_.push_back(std::move(job));
        // A thread is added only when jobs waiting and running outnumber the threads: with one
        // thread busy and this job queued, 1 < 1 + 1 starts the second.
        if (threads_.size() < most && threads_.size() < jobs_.size() + busy_) {
            threads_.emplace_back([this] { Run(); });
        }
        wake_.notify_one();
    }

    // Must not be called from a job: that job counts in busy_ and would wait for itself.
    void Finish() {
        std::unique_lock lock(mutex_);
        idle_.wait(lock, [&] { return jobs_.empty() && busy_ == 0; });
    }

    void Stop() {
        std::unique_lock lock(mutex_);
        stopping_ = true;
        wake_.notify_all();
        // Joined without the lock, which a worker needs to take its next job and to return.
        // Threads leave only once the queue is empty, so jobs already given are still done.
        while (!threads_.empty()) {  // a job may give others, and so start another thread
            std::thread last = std::move(threads_.back());
            threads_.pop_back();
            lock.unlock();
            last.join();
            lock.lock();
        }
        stopping_ = false;
    }

  private:
    void Run() {
        std::unique_lock lock(mutex_);
        for (;;) {
            wake_.wait(lock, [&] { return stopping_ || !jobs_.empty(); });
            if (jobs_.empty()) return;
            std::function<void()> job = std::move(jobs_.front());
            jobs_.pop_front();
            ++busy_;
            lock.unlock();
            job();
            // What the job holds is released before busy_ falls, so that Finish doesn't return
            // while it still lives, and outside the lock, as a destructor may call Add.
            job = nullptr;
            lock.lock();
            --busy_;
            if (jobs_.empty() && busy_ == 0) idle_.notify_all();
        }
    }

    // Two leave a phone's other cores to drawing and sound.
    static constexpr size_t most = 2;

    std::mutex mutex_;
    std::condition_variable wake_, idle_;
    std::deque<std::function<void()>> jobs_;
    std::vector<std::thread> threads_;
    size_t busy_ = 0;
    bool stopping_ = false;
};

std::mutex callMutex;
std::vector<std::function<void()>> calls;

Workers& TheWorkers() {
    static Workers workers;
    return workers;
}

}  // namespace

void RunInBackground(std::function<void()> work, std::function<void()> done) {
    // `done` may hold engine objects, so no copy of it may end on the worker.
    TheWorkers().Add([work = std::move(work), done = std::move(done)]() mutable {
        // CallGuarded keeps an exception from leaving the thread, which would end the program, and
        // lets `done` follow a failed job.
        CallGuarded("A job in the background failed", work);
        if (done) RunOnMainThread(std::move(done));
    });
}

void RunOnMainThread(std::function<void()> call) {
    const std::lock_guard lock(callMutex);
    calls.push_back(std::move(call));
}

void RunHandedOverCalls() {
    std::vector<std::function<void()>> now;
    {
        // The swap takes the whole list at once. Calls added while these run go into the emptied
        // `calls` and wait for the next frame.
        const std::lock_guard lock(callMutex);
        now.swap(calls);
    }
    for (const std::function<void()>& call : now) {
        CallGuarded("A call from another thread failed", call);
    }
}

void DropHandedOverCalls() {
    std::vector<std::function<void()>> last;
    do {
        // Cleared before the lock is taken: a destructor that calls RunOnMainThread would
        // otherwise lock callMutex twice. The loop ends when a round brings nothing new.
        last.clear();  // may hand over more
        const std::lock_guard lock(callMutex);
        last.swap(calls);
    } while (!last.empty());
}

void FinishBackgroundWork() {
    TheWorkers().Finish();
}

void StopWorkers() {
    TheWorkers().Stop();
}

bool IsMainThread() {
    return std::this_thread::get_id() == mainThread;
}

// Only the main thread begins and ends them.
static std::vector<std::weak_ptr<std::jthread>>& Threads() {
    static std::vector<std::weak_ptr<std::jthread>> threads;
    return threads;
}

Thread::Thread(const char* name, std::function<void(std::stop_token)> body)
    : thread_(std::make_shared<std::jthread>(
          [name = std::string(name), body = std::move(body)](std::stop_token stop) {
              // Linux takes names of at most 15 bytes and a closing zero, and refuses longer ones.
              pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
              CallGuarded(name, [&] { body(std::move(stop)); });
          })) {
    std::erase_if(Threads(), [](const auto& known) { return known.expired(); });
    Threads().push_back(thread_);
}

void Thread::RequestStop() {
    if (thread_) thread_->request_stop();
}

void Thread::Stop() {
    // Dropping the last reference destroys the jthread, which asks its body to stop and joins it.
    thread_ = {};
}

void StopThreads() {
    for (const std::weak_ptr<std::jthread>& known : std::exchange(Threads(), {})) {
        // Assigning an empty jthread asks the old one to stop and joins it. The owner keeps its
        // pointer, now to a thread that doesn't run, so its own Stop later has nothing to wait
        // for.
        if (const auto thread = known.lock()) *thread = {};
    }
}

bool SleepUnlessStopped(const std::stop_token& stop, double seconds) {
    std::mutex mutex;
    std::condition_variable_any wake;
    std::unique_lock lock(mutex);
    // The condition is never true, so only the time or the stop request ends the wait.
    wake.wait_for(lock, stop, std::chrono::duration<double>(seconds), [] { return false; });
    return !stop.stop_requested();
}

}  // namespace engine
