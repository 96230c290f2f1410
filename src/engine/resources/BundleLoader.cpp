#include "engine/resources/BundleLoader.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"
#include "platform/system/Workers.h"

namespace EngineCore {

using Platform::Log;

namespace {

constexpr int mostAtOnce = 2;
constexpr double stallLimit = 30;  // seconds after which a read starts over

struct Read {
    std::shared_ptr<Platform::Bundle> bundle;
    std::string error;
};
// What came back from the workers, by the number of the read.
std::map<int, Read> finished;

Read ReadBundle(const BundleLoader::File& file) {
    std::ifstream stream(file.path, std::ios::binary);
    if (!stream) return {nullptr, "it is missing"};
    std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    if (!file.md5.empty() && Platform::Md5Hex(bytes) != file.md5)
        return {nullptr, "it is not the one that the map names"};
    Read read;
    read.bundle = Platform::Bundle::Open(file.bundle, std::move(bytes), read.error);
    return read;
}

}  // namespace

void BundleLoader::Load(const File& file, LoadPriority priority, Done done) {
    m_jobs.push_back({file, priority, std::move(done)});
}

void BundleLoader::Raise(const std::string& bundle, LoadPriority priority) {
    for (auto& job : m_jobs)
        if (job.file.bundle == bundle) job.priority = std::max(job.priority, priority);
}

bool BundleLoader::IsLoading(const std::string& bundle) const {
    return std::any_of(m_jobs.begin(), m_jobs.end(), [&](auto& job) { return job.file.bundle == bundle; });
}

void BundleLoader::Begin(Job& job) {
    static int lastNumber = 0;
    job.number = ++lastNumber;
    job.began = Platform::Clock::SinceStart();
    Platform::Workers::Queue([number = job.number, file = job.file] {
        auto read = ReadBundle(file);
        Platform::MainThread::Post([number, read] { finished[number] = read; });
    });
}

void BundleLoader::Update() {
    for (size_t i = 0; i < m_jobs.size();) {
        auto result = finished.find(m_jobs[i].number);
        if (result == finished.end()) {
            if (m_jobs[i].number && Platform::Clock::SinceStart() - m_jobs[i].began > stallLimit)
                Begin(m_jobs[i]);
            ++i;
            continue;
        }
        auto read = std::move(result->second);
        finished.erase(result);
        auto job = std::move(m_jobs[i]);
        m_jobs.erase(m_jobs.begin() + i);
        if (!read.bundle) Log::Error("bundle ", job.file.path, " can't be read: ", read.error);
        job.done(read.bundle);
    }
    finished.clear();  // late ones, which were started over
    auto running = std::count_if(m_jobs.begin(), m_jobs.end(), [](auto& job) { return job.number != 0; });
    for (; running < mostAtOnce; ++running) {
        Job* next = nullptr;
        for (auto& job : m_jobs)
            if (!job.number && (!next || job.priority > next->priority)) next = &job;
        if (!next) break;
        Begin(*next);
    }
}

}  // namespace EngineCore
