#pragma once
#include <map>
#include <string>

#include "engine/resources/AssetInfo.h"
#include "engine/resources/ResComponent.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

// What text assets say, remembered until a scene is left.
class KXEStringDelegate final : public ResComponent {
public:
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;
    using ResComponent::ResComponent;

    void GetString(const std::string& name, const TextCallback& callback);  // none: there is no such text
    void OnLeaveScene() override { mStringDic.clear(); }

private:
    void OnGetAsset(const std::string& name, const AssetInfo::Asset& asset, const TextCallback& callback);

    std::map<std::string, std::string> mStringDic;
};

}  // namespace EngineCore
