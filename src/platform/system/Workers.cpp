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

// If all threads are busy, another one is created, without a limit. Idle threads end while there are more
// than this.
constexpr size_t keptThreads = 8;

struct Pool {
    std::mutex mutex;
    std::condition_variable wake, allEnded;
    std::deque<std::function<void()>> queue;
    size_t threadCount = 0, idleCount = 0;
    bool isStopping = false;
    bool isCreatingThread = false;
    std::atomic<int> activeCount = 0;  // queued and running items

    // Returns true if another thread is needed. Call this with the mutex locked. After true, unlock the mutex
    // and call CreateThread(). Each new thread creates the next one if necessary, since creating all of them
    // at once would delay the main thread.
    bool ReserveThread() {
        if (isCreatingThread || queue.size() <= idleCount) return false;
        ++threadCount;
        return isCreatingThread = true;
    }
    void CreateThread() {
        std::thread([this] { Work(); }).detach();
    }

    void Work() {
        std::unique_lock lock(mutex);
        isCreatingThread = false;
        while (true) {
            ++idleCount;
            wake.wait(lock, [this] { return isStopping || !queue.empty() || threadCount > keptThreads; });
            --idleCount;
            if (queue.empty()) break;  // stopping, or there are too many threads
            auto work = std::move(queue.front());
            queue.pop_front();
            bool needsThread = ReserveThread();
            lock.unlock();
            if (needsThread) CreateThread();
            Guarded("worker", work);
            work = nullptr;  // destroy captured objects while the mutex is unlocked
            lock.lock();
            --activeCount;
        }
        if (--threadCount == 0) allEnded.notify_all();
    }
};
// Never destroyed, since a thread may still be ending when the program exits.
Pool& pool = *new Pool;

// The items that MainThread::Post() has queued.
std::mutex postedMutex;
std::vector<std::function<void()>> posted;
std::atomic<int> activePostedCount = 0;  // including those that are running

void RunPosted() {
    std::vector<std::function<void()>> items;
    {
        std::lock_guard lock(postedMutex);
        items.swap(posted);
    }
    for (auto& item : items) {
        Guarded("posted item", item);
        --activePostedCount;
    }
}
const FrameStep postedStep(FramePhase::Posted, RunPosted);  // runs them in each frame

}  // namespace

void Workers::Queue(std::function<void()> work) {
    std::unique_lock lock(pool.mutex);
    if (pool.isStopping) return;
    ++pool.activeCount;
    pool.queue.push_back(std::move(work));
    bool needsThread = pool.ReserveThread();
    lock.unlock();
    if (needsThread) pool.CreateThread();
    pool.wake.notify_one();
}

// Includes items posted to the main thread, as the work is only complete once they have run.
int Workers::ActiveCount() { return pool.activeCount + activePostedCount; }

void Workers::Stop() {
    Http::AbortAll();  // running items may be waiting for a response
    std::unique_lock lock(pool.mutex);
    pool.isStopping = true;
    pool.activeCount -= static_cast<int>(pool.queue.size());
    pool.queue.clear();
    pool.wake.notify_all();
    pool.allEnded.wait(lock, [] { return pool.threadCount == 0; });
}

// Static variables are initialised on the main thread.
static const auto mainThread = std::this_thread::get_id();
bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

void MainThread::Post(std::function<void()> item) {
    ++activePostedCount;
    std::lock_guard lock(postedMutex);
    posted.push_back(std::move(item));
}

}  // namespace Platform
