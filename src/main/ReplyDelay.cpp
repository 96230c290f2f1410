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

std::atomic<double> delay = 0;      // in seconds
std::atomic<bool> isMixed = false;  // whether every second reply takes half as long

struct Reply {
    double due;  // in unscaled time
    std::function<void()> deliver;
};
std::vector<Reply> pending;  // accessed by the main thread only

void Delay(const std::function<void()>& deliver) {
    static bool isNextFaster = false;
    double seconds = delay * (isNextFaster ? 0.5 : 1);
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
const Platform::FrameStep deliverDue(Platform::FramePhase::Posted, DeliverDue);

// Called on any thread.
void OnReply(std::function<void()> deliver) {
    if (delay == 0) return deliver();
    Platform::MainThread::Post([deliver = std::move(deliver)] { Delay(deliver); });
}

}  // namespace

void SetReplyDelay(double seconds, bool mixed) {
    delay = seconds;
    isMixed = mixed;
    EngineCore::HttpClient::SetDelivery(OnReply);
}

}  // namespace QuarinGame
