#include "engine/resources/KXEStringDelegate.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Asset.h"

namespace EngineCore {

void KXEStringDelegate::GetString(const std::string& name, const TextCallback& callback) {
    if (auto cached = mStringDic.find(name); cached != mStringDic.end())
        return callback(name, cached->second);
    auto onAsset = [this, callback](const std::string& assetName, const AssetInfo::Asset& asset) {
        OnGetAsset(assetName, asset, callback);
    };
    m_mgr.abg.GetAsset(name, Bind(callback.Receiver().Raw(), onAsset), LoadPriority::MostPrior);
}

void KXEStringDelegate::OnGetAsset(const std::string& name, const AssetInfo::Asset& asset,
                                   const TextCallback& callback) {
    auto* textAsset = dynamic_cast<Platform::TextAsset*>(asset.Get());
    auto text = textAsset ? std::optional(textAsset->text) : std::nullopt;
    if (text) mStringDic[name] = *text;
    m_mgr.ReleaseAsset(name, asset);
    callback(name, text);
}

}  // namespace EngineCore
