#include "engine/resources/BundleLoader.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using Platform::Clock, Platform::Log;

static constexpr int mostAtOnce = 2;
static constexpr double stallLimit = 30;  // seconds without progress, after which a read starts over

void BundleLoader::Load(const File& file, LoadPriority priority, Done done) {
    m_jobs.push_back({file, priority, std::move(done), nullptr, nullptr});
}

void BundleLoader::Raise(const std::string& bundle, LoadPriority priority) {
    for (auto& job : m_jobs)
        if (job.file.bundle == bundle) job.priority = std::max(job.priority, priority);
}

bool BundleLoader::IsLoading(const std::string& bundle) const {
    return std::any_of(m_jobs.begin(), m_jobs.end(), [&](auto& job) { return job.file.bundle == bundle; });
}

void BundleLoader::Begin(Job& job) {
    job.progress = 0;
    job.moved = Clock::SinceStart();
    job.opened = std::make_shared<Opened>();
    job.transfer = Platform::Transfer::File(
        job.file.path, [opened = job.opened, name = job.file.bundle, md5 = job.file.md5](std::string& bytes) {
            if (!md5.empty() && Platform::Md5Hex(bytes) != md5)
                opened->error = "it is not the one that the map names";
            else
                opened->bundle = Platform::Bundle::Open(name, std::move(bytes), opened->error);
        });
}

bool BundleLoader::IsStalled(Job& job) {
    double now = Clock::SinceStart();
    float before = std::exchange(job.progress, job.transfer->Progress());
    if (job.progress != before) job.moved = now;
    return now - job.moved > stallLimit;
}

void BundleLoader::Update() {
    for (size_t i = 0; i < m_jobs.size();) {
        auto& transfer = m_jobs[i].transfer;
        if (!transfer || !transfer->IsDone()) {
            if (transfer && IsStalled(m_jobs[i])) Begin(m_jobs[i]);
            ++i;
            continue;
        }
        auto job = std::move(m_jobs[i]);
        m_jobs.erase(m_jobs.begin() + i);
        auto& error = job.transfer->Error().empty() ? job.opened->error : job.transfer->Error();
        if (!job.opened->bundle) Log::Error("bundle ", job.file.path, " can't be used: ", error);
        job.done(job.opened->bundle);
    }
    auto running = std::count_if(m_jobs.begin(), m_jobs.end(), [](auto& job) { return bool(job.transfer); });
    for (; running < mostAtOnce; ++running) {
        Job* next = nullptr;
        for (auto& job : m_jobs)
            if (!job.transfer && (!next || job.priority > next->priority)) next = &job;
        if (!next) break;
        Begin(*next);
    }
}

}  // namespace EngineCore
