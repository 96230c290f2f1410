#include "main/Line.h"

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

std::atomic<double> length = 0;
std::atomic<bool> mixes = false;

struct Answer {
    double due;  // in unscaled time
    std::function<void()> arrive;
};
std::vector<Answer> onTheWay;  // only for the main thread

void SendOff(const std::function<void()>& answer) {
    static bool isNextQuick = false;
    double seconds = length * (isNextQuick ? 0.5 : 1);
    isNextQuick = mixes && !isNextQuick;
    onTheWay.push_back({Clock::UnscaledTime() + seconds, answer});
}

void Arrive() {
    auto isOnTheWay = [](const Answer& answer) { return answer.due > Clock::UnscaledTime(); };
    auto due = std::stable_partition(onTheWay.begin(), onTheWay.end(), isOnTheWay);
    std::vector<Answer> arrived(std::make_move_iterator(due), std::make_move_iterator(onTheWay.end()));
    onTheWay.erase(due, onTheWay.end());
    for (auto& answer : arrived) Platform::Guarded("answer", answer.arrive);
}
const Platform::FrameStep arrive(Platform::FramePhase::Posted, Arrive);

// Called on any thread.
void Bring(std::function<void()> answer) {
    if (length == 0) return answer();
    Platform::MainThread::Post([answer = std::move(answer)] { SendOff(answer); });
}

}  // namespace

void Line::SetLength(double seconds, bool isMixed) {
    length = seconds;
    mixes = isMixed;
    EngineCore::HttpClient::SetDelivery(Bring);
}

}  // namespace QuarinGame
