#include "platform/system/Transfer.h"

#include <algorithm>
#include <fstream>

#include "platform/Log.h"
#include "platform/system/HttpRequest.h"
#include "platform/system/Workers.h"

namespace Platform {

namespace {
std::atomic<int> activeCount = 0;  // queued and running transfers
}

// A transfer reads a file or a web address on a worker thread. They share this state, as the thread can
// outlive the transfer.
struct Transfer::State {
    std::atomic<bool> isDone = false, isCancelled = false;
    std::atomic<float> progress = 0;
    // Written by the worker before it sets isDone, and never changed afterwards.
    std::string error, bytes;
    int status = 0;  // HTTP status; 0 for a file, or without a response
};

static void ReadFile(const std::string& path, Transfer::State& state) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    auto size = file ? static_cast<std::streamoff>(file.tellg()) : -1;
    if (size < 0) {
        state.error = "can't read " + path;
        return;
    }
    file.seekg(0);
    state.bytes.resize(size);
    // Reads 1 MB at a time, to update the progress.
    constexpr std::streamoff chunkSize = 1 << 20;
    for (std::streamoff at = 0; at < size && !state.isCancelled; at += chunkSize) {
        if (!file.read(state.bytes.data() + at, std::min(chunkSize, size - at))) {
            state.bytes.clear();
            state.error = "can't read " + path;
            return;
        }
        state.progress = static_cast<float>(at) / static_cast<float>(size);
    }
}

std::shared_ptr<Transfer> Transfer::Begin(std::function<void(State&)> work) {
    auto transfer = std::make_shared<Transfer>();
    transfer->m_state = std::make_shared<State>();
    ++activeCount;
    Workers::Queue([state = transfer->m_state, work = std::move(work)] {
        // Guarded() logs an exception and returns false.
        if (!state->isCancelled && !Guarded("transfer", [&] { work(*state); })) state->error = "failed";
        state->progress = 1;
        state->isDone = true;
        --activeCount;
    });
    return transfer;
}

std::shared_ptr<Transfer> Transfer::File(const std::string& path,
                                         std::function<void(std::string& bytes)> process) {
    return Begin([path, process = std::move(process)](State& state) {
        ReadFile(path, state);
        if (process && state.error.empty() && !state.isCancelled) process(state.bytes);
    });
}

std::shared_ptr<Transfer> Transfer::Web(const std::string& address, size_t byteLimit,
                                        std::chrono::milliseconds timeout) {
    return Get({.address = address, .byteLimit = byteLimit, .timeout = timeout});
}
// For addresses that other players have chosen. Never connects to this machine or to a private network,
// except to the server at the URL exemptServer.
std::shared_ptr<Transfer> Transfer::PublicWeb(const std::string& address, const std::string& exemptServer,
                                              size_t byteLimit) {
    return Get({.address = address,
                .byteLimit = byteLimit,
                .timeout = std::chrono::seconds(30),
                .onlyPublicHosts = true,
                .exemptServer = exemptServer});
}

std::shared_ptr<Transfer> Transfer::Get(Http::HttpRequest request) {
    request.followsRedirects = true;
    return Begin([request = std::move(request)](State& state) mutable {
        request.cancelled = &state.isCancelled;
        request.progress = &state.progress;
        auto reply = Http::Run(request);
        state.status = reply.status;
        if (reply.Succeeded())
            state.bytes = std::move(reply.body);
        else if (!reply.failure.empty())
            state.error = reply.failure;
        else if (!reply.complete)
            state.error = "connection closed early";
        else
            state.error = "status " + std::to_string(reply.status);
    });
}

Transfer::~Transfer() {
    if (m_state) m_state->isCancelled = true;
}

bool Transfer::IsDone() const { return m_state->isDone; }
float Transfer::Progress() const { return m_state->progress; }
const std::string& Transfer::Error() const { return m_state->error; }
int Transfer::Status() const { return m_state->status; }
const std::string& Transfer::Bytes() const { return m_state->bytes; }
int Transfer::ActiveCount() { return activeCount; }

}  // namespace Platform
