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
    virtual bool StartBridge() = 0;  // false: the service is unavailable and gets no events
    virtual void LogEvent(UBSEventKeyName key, std::optional<float> value,
                          const std::optional<UBSParams>& params) = 0;
};

class UserBehaviorStatisticsModules final : public EngineCore::AbstractModule {
public:
    void Start() override;
    void LogEvent(UBSEventKeyName key, std::optional<float> value, const std::optional<UBSParams>& params);

private:
    std::vector<std::unique_ptr<IUBSBridge>> m_bridges;
};

}  // namespace QuarinGame
