#pragma once
#include <map>
#include <string>

#include "engine/resources/AssetInfo.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

class ResourceMgr;

// What text assets say, remembered until a scene is left.
class KXEStringDelegate {
public:
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;
    explicit KXEStringDelegate(ResourceMgr& mgr) : m_mgr(mgr) {}

    void GetString(const std::string& name, const TextCallback& callback);  // none: there is no such text
    void Clear() { mStringDic.clear(); }                                    // when a scene is left

private:
    void OnGetAsset(const std::string& name, const AssetInfo::Asset& asset, const TextCallback& callback);

    ResourceMgr& m_mgr;
    std::map<std::string, std::string> mStringDic;
};

}  // namespace EngineCore
