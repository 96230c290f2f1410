#pragma once
#include <memory>
#include <string>
#include <vector>

#include "events/ResourceEvent.h"
#include "platform/system/Transfer.h"

namespace EngineCore {

// Reads files that belong to no bundle, without caching them. Simultaneous requests for a file share one
// read.
class WWWFileGroup {
public:
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;

    // The callback gets no text if the file can't be read.
    void GetTextFile(const std::string& name, const TextCallback& callback);
    void Update();

private:
    struct Request {
        std::string file;
        TextCallback callback;
        Platform::AnyRef receiver;  // keeps the callback's receiver alive
        std::shared_ptr<Platform::Transfer> transfer;
    };
    std::vector<Request> m_requests;
};

}  // namespace EngineCore
