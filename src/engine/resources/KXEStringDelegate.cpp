#include "engine/resources/KXEStringDelegate.h"

#include "engine/resources/ResourceMgr.h"
#include "platform/Asset.h"

namespace EngineCore {

void KXEStringDelegate::GetString(const std::string& name, const TextCallback& callback) {
    if (auto known = mStringDic.find(name); known != mStringDic.end()) return callback(name, known->second);
    auto take = [this, callback](const std::string& asked, const AssetInfo::Asset& asset) {
        OnGetAsset(asked, asset, callback);
    };
    m_mgr.abg.GetAsset(name, Bind(callback.Receiver().Raw(), take), LoadPriority::MostPrior);
}

void KXEStringDelegate::OnGetAsset(const std::string& name, const AssetInfo::Asset& asset,
                                   const TextCallback& callback) {
    auto* text = dynamic_cast<Platform::TextAsset*>(asset.Get());
    if (text) mStringDic[name] = text->text;
    auto words = text ? std::optional(text->text) : std::nullopt;
    m_mgr.ReleaseAsset(name, asset);
    callback(name, words);
}

}  // namespace EngineCore
