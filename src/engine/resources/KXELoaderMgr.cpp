#include "engine/resources/KXELoaderMgr.h"

#include <algorithm>

namespace EngineCore {

static constexpr int mMaxLoader = 2;

void KXELoaderMgr::Update() {
    int reading = 0;
    for (size_t i = 0; i < mDownLoader.size();) {
        auto resource = mDownLoader[i];
        resource->Loader.Update(Mgr);
        if (resource->Loader.IsAllDone()) {
            mDownLoader.erase(mDownLoader.begin() + i);
            resource->OnLoadRes();
        } else {
            reading += resource->Loader.IsReading();
            ++i;
        }
    }
    std::stable_sort(mListLoader.begin(), mListLoader.end(),
                     [](auto& a, auto& b) { return a->Loader.Priority > b->Loader.Priority; });
    for (; reading < mMaxLoader && !mListLoader.empty(); ++reading) {
        auto next = std::move(mListLoader.front());
        mListLoader.erase(mListLoader.begin());
        mDownLoader.push_back(next);
        next->Loader.Update(Mgr);  // may add those that it depends on
    }
}

}  // namespace EngineCore
