#include "platform/system/Workers.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Http.h"

namespace Platform {

namespace {

constexpr size_t keptThreads = 8;  // more are created when all are busy, and end when they are idle

struct Pool {
    std::mutex mutex;
    std::condition_variable wake, ended;
    std::deque<std::function<void()>> queue;
    size_t threads = 0, idle = 0;
    bool stopping = false;
    bool starting = false;  // a thread is being created

    // True if a thread must be created. Each new thread creates the next one, since creating all of them
    // would delay the main thread. Call this with the mutex locked, and create the thread after unlocking it.
    bool WantsThread() {
        if (starting || queue.size() <= idle) return false;
        ++threads;
        return starting = true;
    }
    void MakeThread() {
        std::thread([this] { Work(); }).detach();
    }

    void Work() {
        std::unique_lock lock(mutex);
        starting = false;
        while (true) {
            ++idle;
            wake.wait(lock, [this] { return stopping || !queue.empty() || threads > keptThreads; });
            --idle;
            if (queue.empty()) break;
            auto work = std::move(queue.front());
            queue.pop_front();
            bool more = WantsThread();
            lock.unlock();
            if (more) MakeThread();
            Guarded("worker", work);
            work = nullptr;
            lock.lock();
            --activeCount;
        }
        if (--threads == 0) ended.notify_all();
    }

    std::atomic<int> activeCount = 0;
};
// Never destroyed, since a thread may still be ending when the program exits.
Pool& pool = *new Pool;

std::mutex postLock;
std::vector<std::function<void()>> posted;
std::atomic<int> activePosts = 0;

void RunPosted() {
    std::vector<std::function<void()>> items;
    {
        std::lock_guard lock(postLock);
        items.swap(posted);
    }
    for (auto& item : items) {
        Guarded("posted item", item);
        --activePosts;
    }
}
const FrameStep runPosted(FramePhase::Posted, RunPosted);

}  // namespace

void Workers::Queue(std::function<void()> work) {
    std::unique_lock lock(pool.mutex);
    if (pool.stopping) return;
    ++pool.activeCount;
    pool.queue.push_back(std::move(work));
    bool first = pool.WantsThread();
    lock.unlock();
    if (first) pool.MakeThread();
    pool.wake.notify_one();
}

int Workers::ActiveCount() { return pool.activeCount + activePosts; }

void Workers::Stop() {
    Http::AbortAll();
    std::unique_lock lock(pool.mutex);
    pool.stopping = true;
    pool.activeCount -= static_cast<int>(pool.queue.size());
    pool.queue.clear();
    pool.wake.notify_all();
    pool.ended.wait(lock, [] { return pool.threads == 0; });
}

static const auto mainThread = std::this_thread::get_id();
bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

void MainThread::Post(std::function<void()> item) {
    ++activePosts;
    std::lock_guard lock(postLock);
    posted.push_back(std::move(item));
}

}  // namespace Platform
