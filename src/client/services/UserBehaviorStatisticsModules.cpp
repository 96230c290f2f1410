#include "client/services/UserBehaviorStatisticsModules.h"

#include <iterator>
#include <sstream>

#include "client/session/GlobalInfo.h"
#include "platform/Log.h"
#include "platform/system/Device.h"
#include "platform/system/Services.h"
#include "platform/system/Settings.h"

namespace QuarinGame {

using namespace Platform;

// User behaviour statistics (UBS): three analytics services get the game's events, each from a class below.
// An event has a key, and can have parameters and a value. For Purchased, the value is the price.
namespace {

// Splits a list such as "Purchased, bag_in" into its names.
std::vector<std::string> SplitNames(std::string list) {
    std::erase(list, ',');
    std::istringstream names(list);
    return {std::istream_iterator<std::string>(names), {}};
}
// Turns the lists of enumerators in Analytics.h, which are macros, into lists of their names. The index of a
// name is the enumerator's value. Two macros are necessary to expand the argument first.
#define QUARIN_TEXT(...) #__VA_ARGS__
#define QUARIN_NAMES(list) SplitNames(QUARIN_TEXT(list))
const auto eventNames = QUARIN_NAMES(QUARIN_EVENTS), paramNames = QUARIN_NAMES(QUARIN_EVENT_PARAMETERS);

std::string NameOf(UBSEventKeyName key) { return eventNames[static_cast<size_t>(key)]; }
std::string NameOf(UBSParamKeyName key) { return paramNames[static_cast<size_t>(key)]; }
std::string TextOf(const FormatValue& value) { return Format("{0}", {value}); }

// The base data: parameters that are added to events.
UBSParams UBSBaseData() {
    return {{UBSParamKeyName::player_id, GlobalInfo::MY_PLAYER_ID},
            {UBSParamKeyName::operating_sys, DeviceInfo::OperatingSystem()},
            {UBSParamKeyName::device_model, DeviceInfo::Model()},
            {UBSParamKeyName::game_version, GlobalInfo::GAME_VERSION}};
}

// The names that an analytics service has for parameters, where they differ from ours.
using ParameterNames = std::map<UBSParamKeyName, const char*>;

// Adds the base data to an event's parameters, and translates the names for the service.
AnalyticsService::Texts Translate(const std::optional<UBSParams>& params, const ParameterNames& names) {
    auto all = UBSBaseData();
    if (params) all.insert(params->begin(), params->end());
    AnalyticsService::Texts texts;
    for (auto& [key, value] : all) {
        auto name = names.find(key);
        texts.emplace_back(name == names.end() ? NameOf(key) : name->second, TextOf(value));
    }
    return texts;
}

// Finds out which advertisement has led to an installation or purchase.
class AppsFlyerBridge final : public IUBSBridge {
public:
    bool StartBridge() override {
        m_service.Start(Setting("ATTRIBUTION_KEY"));
        return true;
    }
    void LogEvent(UBSEventKeyName key, std::optional<float> value,
                  const std::optional<UBSParams>& params) override {
        if (GlobalInfo::MY_PLAYER_ID && GlobalInfo::MY_PLAYER_ID != CustomUserID) {
            CustomUserID = GlobalInfo::MY_PLAYER_ID;
            m_service.SetUser(std::to_string(CustomUserID));
        }
        static const ParameterNames names{{UBSParamKeyName::ContentID, "af_content_id"},
                                          {UBSParamKeyName::ContentType, "af_content_type"},
                                          {UBSParamKeyName::NumItems, "af_quantity"},
                                          {UBSParamKeyName::Currency, "af_currency"},
                                          {UBSParamKeyName::Description, "af_description"},
                                          {UBSParamKeyName::Success, "af_success"}};
        auto texts = Translate(params, names);
        bool isPurchase = key == UBSEventKeyName::Purchased;
        if (isPurchase && value) texts.emplace_back("af_revenue", TextOf(double(*value)));
        m_service.Event(isPurchase ? "af_purchase" : NameOf(key), texts);
    }

private:
    AnalyticsService& m_service = AnalyticsService::Get("attribution");
    int64_t CustomUserID = 0;  // the player id that the service got last
};

// Sends the events to the social network's own statistics.
class FaceBookBridge final : public IUBSBridge {
public:
    bool StartBridge() override {
        auto& social = SocialService::Get();
        // Without a social network, Get() returns a placeholder, which is always initialised.
        if (social.IsInitialised()) return false;
        social.Init([&social] { social.ActivateApp(); }, /*onVisibilityChange=*/[](bool) {});
        return true;
    }
    void LogEvent(UBSEventKeyName key, std::optional<float> value,
                  const std::optional<UBSParams>& params) override {
        static const ParameterNames names{{UBSParamKeyName::ContentID, "fb_content_id"},
                                          {UBSParamKeyName::ContentType, "fb_content_type"},
                                          {UBSParamKeyName::NumItems, "fb_num_items"},
                                          {UBSParamKeyName::Currency, "fb_currency"},
                                          {UBSParamKeyName::Description, "fb_description"},
                                          {UBSParamKeyName::Success, "fb_success"}};
        auto texts = Translate(params, names);
        if (value) texts.emplace_back("_valueToSum", TextOf(double(*value)));
        m_service.Event(key == UBSEventKeyName::Purchased ? "fb_mobile_purchase" : NameOf(key), texts);
    }

private:
    AnalyticsService& m_service = AnalyticsService::Get("social");
};

// General statistics. This service gets the base data only with events that have no parameters.
class FlurryAnalyticBridge final : public IUBSBridge {
public:
    bool StartBridge() override {
        auto key = Setting("ANALYTICS_KEY");
        if (key.empty()) {
            DebugUtil::LogWarning("no flurry app key");
            return false;
        }
        m_service.Start(key);
        m_service.SetUser(std::to_string(GlobalInfo::MY_PLAYER_ID));
        m_service.SetVersion(GlobalInfo::GAME_VERSION);
        return true;
    }
    void LogEvent(UBSEventKeyName key, std::optional<float> value,
                  const std::optional<UBSParams>& params) override {
        if (!params && m_userBaseData.empty()) m_userBaseData = UBSBaseData();
        AnalyticsService::Texts texts;
        // This service gets each value together with its name: "[Currency, USD]".
        for (auto& [param, paramValue] : params ? *params : m_userBaseData)
            texts.emplace_back(NameOf(param), "[" + NameOf(param) + ", " + TextOf(paramValue) + "]");
        if (value) texts.emplace_back(NameOf(key), TextOf(double(*value)));
        m_service.Event(NameOf(key), texts);
    }

private:
    AnalyticsService& m_service = AnalyticsService::Get("analytics");
    UBSParams m_userBaseData;  // set at the first event without parameters
};

Weak<UserBehaviorStatisticsModules> instance;

}  // namespace

void LogEvent(UBSEventKeyName key, std::optional<float> value, const std::optional<UBSParams>& params) {
    if (instance) instance->LogEvent(key, value, params);
}

void UserBehaviorStatisticsModules::Start() {
    AbstractModule::Start();
    instance = this;
    auto start = [this](std::unique_ptr<IUBSBridge> bridge) {
        if (bridge->StartBridge()) m_bridges.push_back(std::move(bridge));
    };
    start(std::make_unique<AppsFlyerBridge>());
    start(std::make_unique<FaceBookBridge>());
    start(std::make_unique<FlurryAnalyticBridge>());
}

void UserBehaviorStatisticsModules::LogEvent(UBSEventKeyName key, std::optional<float> value,
                                             const std::optional<UBSParams>& params) {
    // Guarded() logs exceptions, so that the other services get the event even if one fails.
    for (auto& bridge : m_bridges)
        Guarded("UBS ERROR LogEvent", [&] { bridge->LogEvent(key, value, params); });
}

}  // namespace QuarinGame
