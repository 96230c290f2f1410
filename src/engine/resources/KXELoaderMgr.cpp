#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Digest.h"

namespace EngineCore {

using Platform::Clock, Platform::Log;

static constexpr int mMaxLoader = 2;
static constexpr double MaxLoadTime = 30;  // seconds without progress, after which a read starts over

void KXELoaderMgr::AddLoader(const File& file, LoadPriority priority, Done done) {
    m_loaders.push_back({file, priority, std::move(done), nullptr, nullptr});
}

void KXELoaderMgr::SetLoaderPriority(const std::string& bundle, LoadPriority priority) {
    for (auto& loader : m_loaders)
        if (loader.file.bundle == bundle) loader.priority = std::max(loader.priority, priority);
}

bool KXELoaderMgr::IsLoading(const std::string& bundle) const {
    return std::any_of(m_loaders.begin(), m_loaders.end(), [&](auto& l) { return l.file.bundle == bundle; });
}

void KXELoaderMgr::ResourceLoader::BeginLoad() {
    progress = 0;
    moved = Clock::SinceStart();
    opened = std::make_shared<Opened>();
    transfer = Platform::Transfer::File(
        file.path, [opened = opened, name = file.bundle, md5 = file.md5](std::string& bytes) {
            if (!md5.empty() && Platform::Md5Hex(bytes) != md5)
                opened->error = "it is not the one that the map names";
            else
                opened->bundle = Platform::Bundle::Open(name, std::move(bytes), opened->error);
        });
}

bool KXELoaderMgr::ResourceLoader::IsStalled() {
    double now = Clock::SinceStart();
    float before = std::exchange(progress, transfer->Progress());
    if (progress != before) moved = now;
    return now - moved > MaxLoadTime;
}

void KXELoaderMgr::Update() {
    for (size_t i = 0; i < m_loaders.size();) {
        auto& transfer = m_loaders[i].transfer;
        if (!transfer || !transfer->IsDone()) {
            if (transfer && m_loaders[i].IsStalled()) m_loaders[i].BeginLoad();
            ++i;
            continue;
        }
        auto loader = std::move(m_loaders[i]);
        m_loaders.erase(m_loaders.begin() + i);
        auto& error = loader.transfer->Error().empty() ? loader.opened->error : loader.transfer->Error();
        if (!loader.opened->bundle) Log::Error("bundle ", loader.file.path, " can't be used: ", error);
        loader.done(loader.opened->bundle);
    }
    auto running =
        std::count_if(m_loaders.begin(), m_loaders.end(), [](auto& l) { return bool(l.transfer); });
    for (; running < mMaxLoader; ++running) {
        ResourceLoader* next = nullptr;
        for (auto& loader : m_loaders)
            if (!loader.transfer && (!next || loader.priority > next->priority)) next = &loader;
        if (!next) break;
        next->BeginLoad();
    }
}

}  // namespace EngineCore
