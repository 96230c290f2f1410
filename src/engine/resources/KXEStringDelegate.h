#pragma once
#include <map>
#include <string>

#include "engine/resources/AssetInfo.h"
#include "events/ResourceEvent.h"

namespace EngineCore {

class ResourceMgr;

// Caches the contents of text assets until the scene ends.
class KXEStringDelegate {
public:
    using TextCallback = EngineCoreEvents::ResourceEvent::TextCallback;
    explicit KXEStringDelegate(ResourceMgr& mgr) : m_mgr(mgr) {}

    void GetString(const std::string& name, const TextCallback& callback);  // no text if the asset is missing
    void Clear() { mStringDic.clear(); }

private:
    void OnGetAsset(const std::string& name, const AssetInfo::Asset& asset, const TextCallback& callback);

    ResourceMgr& m_mgr;
    std::map<std::string, std::string> mStringDic;
};

}  // namespace EngineCore
