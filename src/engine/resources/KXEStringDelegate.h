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

    // The callback gets no text if the asset is missing or isn't a text.
    void GetString(const std::string& name, const TextCallback& callback);
    void Clear() { mStringDic.clear(); }

private:
    void OnGetAsset(const std::string& name, const AssetInfo::Asset& asset, const TextCallback& callback);

    ResourceMgr& m_mgr;
    std::map<std::string, std::string> mStringDic;  // texts by asset name
};

}  // namespace EngineCore
