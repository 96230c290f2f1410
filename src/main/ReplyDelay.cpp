#include "main/ReplyDelay.h"

#include <algorithm>
#include <atomic>
#include <iterator>
#include <vector>

#include "net/HttpClient.h"
#include "platform/Clock.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Workers.h"

namespace QuarinGame {

using Platform::Clock;

namespace {

// The simulated network latency, in seconds of Clock::UnscaledTime().
std::atomic<double> replyDelay = 0;
// Whether every second reply takes half as long, and so may overtake the one before.
std::atomic<bool> isMixed = false;

struct Reply {
    double due;  // compared with Clock::UnscaledTime()
    std::function<void()> deliver;
};
std::vector<Reply> pending;  // in the order of arrival; accessed by the main thread only

void AddPending(const std::function<void()>& deliver) {
    static bool isNextFaster = false;
    double seconds = replyDelay * (isNextFaster ? 0.5 : 1);
    isNextFaster = isMixed && !isNextFaster;
    pending.push_back({Clock::UnscaledTime() + seconds, deliver});
}

void DeliverDue() {
    auto isLater = [](const Reply& reply) { return reply.due > Clock::UnscaledTime(); };
    auto firstDue = std::stable_partition(pending.begin(), pending.end(), isLater);
    std::vector<Reply> due(std::make_move_iterator(firstDue), std::make_move_iterator(pending.end()));
    pending.erase(firstDue, pending.end());
    for (auto& reply : due) Platform::Guarded("reply", reply.deliver);
}
const Platform::FrameStep deliverInEachFrame(Platform::FramePhase::Posted, DeliverDue);

// Called for each reply of the server, on any thread.
void OnReply(std::function<void()> deliver) {
    if (replyDelay == 0) return deliver();
    Platform::MainThread::Post([deliver = std::move(deliver)] { AddPending(deliver); });
}

}  // namespace

void SetReplyDelay(double seconds, bool mixed) {
    replyDelay = seconds;
    isMixed = mixed;
    EngineCore::HttpClient::SetDelivery(OnReply);
}

}  // namespace QuarinGame
