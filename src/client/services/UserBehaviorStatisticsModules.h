#pragma once
#include <memory>
#include <vector>

#include "client/services/Analytics.h"
#include "engine/kernel/AbstractModule.h"

namespace QuarinGame {

// Adapter for one analytics service.
class IUBSBridge {
public:
    virtual ~IUBSBridge() = default;
    virtual bool StartBridge() = 0;  // returns false if the service shall get no events
    virtual void LogEvent(UBSEventKeyName key, std::optional<float> value,
                          const std::optional<UBSParams>& params) = 0;
};

// Sends analytics events to all services. Other files call LogEvent() of Analytics.h.
class UserBehaviorStatisticsModules final : public EngineCore::AbstractModule {
public:
    void Start() override;
    void LogEvent(UBSEventKeyName key, std::optional<float> value, const std::optional<UBSParams>& params);

private:
    std::vector<std::unique_ptr<IUBSBridge>> m_bridges;
};

}  // namespace QuarinGame
