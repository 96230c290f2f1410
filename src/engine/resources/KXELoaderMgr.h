#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/kernel/LoadPriority.h"
#include "platform/assets/Bundle.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

// Reads bundle files beside the main thread, the most wanted first and two at a time.
class KXELoaderMgr {
public:
    struct File {
        std::string bundle, path, md5;  // an empty digest is not checked
    };
    // The bundle, or none when its file is missing or broken: an error line has named it then.
    using Done = std::function<void(const std::shared_ptr<Platform::Bundle>&)>;

    // One that waits already only gets more wanted.
    void AddLoader(const File& file, LoadPriority priority, Done done);
    void SetLoaderPriority(const std::string& bundle, LoadPriority priority);
    bool IsLoading(const std::string& bundle) const;
    bool IsFree() const { return m_loaders.empty(); }
    void Update();

private:
    struct Opened {
        std::shared_ptr<Platform::Bundle> bundle;
        std::string error;
    };
    struct ResourceLoader {
        File file;
        LoadPriority priority;
        Done done;
        std::shared_ptr<Platform::Transfer> transfer;  // none: it waits
        std::shared_ptr<Opened> opened;                // made beside the main thread, with the transfer
        float progress = 0;
        double moved = 0;  // real seconds since the start, at the last progress

        void BeginLoad();
        bool IsStalled();
    };

    std::vector<ResourceLoader> m_loaders;
};

}  // namespace EngineCore
