#include "platform/system/Services.h"

#include <fstream>
#include <map>

#include "platform/system/Settings.h"

namespace Platform {

namespace {

std::unique_ptr<SocialService>& Social() {
    static std::unique_ptr<SocialService> service = std::make_unique<SocialService>();
    return service;
}

std::unique_ptr<StoreService>& Store() {
    static std::unique_ptr<StoreService> service = std::make_unique<StoreService>();
    return service;
}

// The default analytics service: appends events to the file whose path is in the environment variable
// QUARIN_ANALYTICS, if it is set.
class EventFile final : public AnalyticsService {
public:
    explicit EventFile(std::string serviceName) : m_serviceName(std::move(serviceName)) {}

    void Event(const std::string& name, const Texts& parameters) override {
        auto path = Setting("ANALYTICS");  // adds the prefix QUARIN_
        if (path.empty()) return;
        std::ofstream file(path, std::ios::app);
        file << m_serviceName << ' ' << name;
        for (auto& [key, value] : parameters) file << ' ' << key << '=' << value;
        file << '\n';
    }

private:
    std::string m_serviceName;
};

auto& AnalyticsByName() {
    static std::map<std::string, std::unique_ptr<AnalyticsService>> services;
    return services;
}

}  // namespace

SocialService& SocialService::Get() { return *Social(); }
void SocialService::Use(std::unique_ptr<SocialService> service) { Social() = std::move(service); }

StoreService& StoreService::Get() { return *Store(); }
void StoreService::Use(std::unique_ptr<StoreService> service) { Store() = std::move(service); }

AnalyticsService& AnalyticsService::Get(const std::string& name) {
    auto& service = AnalyticsByName()[name];
    if (!service) service = std::make_unique<EventFile>(name);
    return *service;
}
void AnalyticsService::Use(const std::string& name, std::unique_ptr<AnalyticsService> service) {
    AnalyticsByName()[name] = std::move(service);
}

}  // namespace Platform
