#pragma once
#include <string>

#include "events/ResourceEvent.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"

namespace KXGUI {

using Platform::Object;
using Platform::Ref;
using Platform::Weak;

// How the toolkit reaches assets, and the camera of the canvas. The window manager sets them when it starts;
// until then nothing is asked for.
namespace KXGUITools {
using EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback;
inline constinit SafeAction<const std::string&, AssetCallback, EngineCore::LoadPriority> GetAssetAction;
inline constinit SafeAction<const std::string&, const Ref<Object>&> ReleaseAssetAction;
inline constinit Weak<Platform::Camera> UICamera;
}  // namespace KXGUITools

// An asset that somebody wants by name: asked for once, and given back once. Late answers go back at once.
class LazyAsset {
public:
    // Shows what came; none while it is awaited, and after it was given back.
    using Show = SafeAction<const Ref<Object>&>;
    explicit LazyAsset(Show show) : m_show(std::move(show)) {}

    void Want(const std::string& name);  // empty: nothing
    void Release() { Want(""); }

private:
    Show m_show;
    std::string m_name;
    Ref<Object> m_asset;
    int m_request = 0;
};

// An image that fetches its sprite by name while it is active, and is transparent until that comes.
class LazyLoadImage final : public Platform::Image {
public:
    SafeAction<const std::string& /*sprite*/> OnLoaded;

    const std::string& SpriteName() const { return m_spriteName; }
    void SetSpriteName(const std::string& name);  // empty: a plain rectangle
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show(const Ref<Object>& asset);

    std::string m_spriteName;
    bool m_setsNativeSize = false;
    float m_fillAmountWhenLoaded = 1;
    LazyAsset m_sprite{Platform::Bind<&LazyLoadImage::Show>(this)};
};

// Fetches what the parts beside it show: by name, and while it is active.
class LazyImageLoader final : public Platform::Component {
public:
    SafeAction<const std::string& /*texture*/> OnGetRawImageAction;

    const std::string& RawImageName() const { return m_rawImgName; }
    void SetRawImageName(const std::string& name);
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowSprite(const Ref<Object>& asset);
    void ShowTexture(const Ref<Object>& asset);
    void ShowFont(const Ref<Object>& asset);
    void ShowPressed(const Ref<Object>& asset);

    std::string m_spriteName, m_rawImgName, m_fontName, m_btnPressedName;
    Weak<Platform::Image> m_image;
    Weak<Platform::RawImage> m_rawImage;  // none: the one beside it
    Weak<Platform::Text> m_text;
    Weak<Platform::Button> m_btn;
    LazyAsset m_sprite{Platform::Bind<&LazyImageLoader::ShowSprite>(this)};
    LazyAsset m_texture{Platform::Bind<&LazyImageLoader::ShowTexture>(this)};
    LazyAsset m_font{Platform::Bind<&LazyImageLoader::ShowFont>(this)};
    LazyAsset m_pressed{Platform::Bind<&LazyImageLoader::ShowPressed>(this)};
};

}  // namespace KXGUI
