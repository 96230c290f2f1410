#pragma once
#include <deque>
#include <string>

#include "events/ResourceEvent.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Text.h"
#include "platform/pointer/Controls.h"
#include "platform/render/Renderer.h"
#include "ui/toolkit/AdvancedText.h"

namespace KXGUI {

using Platform::Object;
using Platform::Ref;
using Platform::Weak;

// Gives the toolkit access to assets and to the camera of the canvas. The window manager sets these variables
// when it starts.
namespace KXGUITools {
using EngineCore::EngineCoreEvents::ResourceEvent::AssetCallback;
inline constinit SafeAction<const std::string& /*name*/, AssetCallback, EngineCore::LoadPriority>
    GetAssetAction;
inline constinit SafeAction<const std::string& /*name*/, const Ref<Object>&> ReleaseAssetAction;
inline constinit Weak<Platform::Camera> UICamera;
}  // namespace KXGUITools

// Loads an asset by name, and releases it when another one is requested.
class LazyAsset {
public:
    // Called with the loaded asset, and with null when the asset is released.
    using ShowAsset = SafeAction<const Ref<Object>&>;
    explicit LazyAsset(ShowAsset showAsset) : m_showAsset(std::move(showAsset)) {}

    void Request(const std::string& name);  // An empty name only releases the current asset.
    void Release() { Request(""); }
    bool IsLoaded() const { return bool(m_asset); }

private:
    ShowAsset m_showAsset;
    std::string m_name;
    Ref<Object> m_asset;
    int m_request = 0;  // number of the latest request; the assets of earlier ones are released on arrival
};

// Settings of an image that are applied when its sprite has loaded.
struct SpriteSettings {
    bool neddSetNativeSize = false;  // resizes the image to the size of the sprite
    float needSetFillAmmount = 1;    // new fill amount of the image; 1: unchanged

    void VisitFields(Platform::FieldVisitor& fields);
    void Apply(Platform::Image& image) const;
};

// An image that loads its sprite by name while it is active. It is transparent while the sprite loads, and
// after SetSpriteName(""). But if it never had a sprite name, it is a plain rectangle.
class LazyLoadImage final : public Platform::Image {
public:
    // Called when the sprite has loaded, and by SetSpriteName() if it is loaded already.
    SafeAction<const std::string& /*sprite*/> OnLoaded;

    const std::string& SpriteName() const { return m_spriteName; }
    void SetSpriteName(const std::string& name);
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show(const Ref<Object>& asset);

    std::string m_spriteName;
    SpriteSettings m_spriteSettings;
    LazyAsset m_spriteLoader{Platform::Bind<&LazyLoadImage::Show>(this)};
};

// A label that loads its font by name, and uses the standard font until then.
class LazyLoadText final : public Platform::Text {
public:
    const std::string& FontName() const { return m_fontName; }
    void SetFontName(const std::string& name);
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDestroy() override;

private:
    void Show(const Ref<Object>& asset);

    std::string m_fontName;
    LazyAsset m_fontLoader{Platform::Bind<&LazyLoadText::Show>(this)};
};

// An image that shows its sprites in turn. Starts with the first one each time it is enabled.
class AnimatedImage final : public Platform::Image {
public:
    int fps = 25;
    float delay = 0;         // pause after the last sprite, in seconds
    bool playsOnce = false;  // disables itself after the last sprite

    void SetSprites(std::vector<Ref<Platform::Sprite>> sprites);  // empty: transparent
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void Update() override;

private:
    std::vector<Ref<Platform::Sprite>> m_sprites;
    float accumulatedTime = 0;  // in seconds, since the first sprite
};

// Loads assets by name for other components, and releases them while it is disabled.
class LazyImageLoader final : public Platform::Component {
public:
    SafeAction<const std::string& /*texture*/> OnGetRawImageAction;  // when the texture has loaded

    const std::string& RawImageName() const { return m_rawImgName; }
    void SetRawImageName(const std::string& name) { Set(m_rawImgName, name); }
    void SetSpriteName(const std::string& name) { Set(m_spriteName, name); }
    void SetFontName(const std::string& name) { Set(m_fontName, name); }
    // An image font is a prefab with the images that replace words such as ":)" in an AdvancedText.
    void SetImageFontName(const std::string& name) { Set(m_imgFontName, name); }
    void SetButtonPressedName(const std::string& name) { Set(m_btnPressedName, name); }
    void VisitFields(Platform::FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Set(std::string& field, const std::string& name);
    void CheckResource();  // requests the assets whose names have changed
    void ShowSprite(const Ref<Object>& asset);
    void ShowTexture(const Ref<Object>& asset);
    void ShowFont(const Ref<Object>& asset);
    void ShowImageFont(const Ref<Object>& asset);
    void SetPressedSprite(const Ref<Object>& asset);
    void ShowAnimationSprite(size_t index, const Ref<Object>& asset);

    // The names of the assets, each followed by the components that show the asset.
    std::string m_spriteName;
    Weak<Platform::Image> m_image;
    SpriteSettings m_spriteSettings;  // for m_image
    Weak<Platform::SpriteRenderer> m_spriteRenderer;
    std::string m_rawImgName;
    Weak<Platform::RawImage> m_rawImage;  // default: the one on this object
    std::string m_fontName;
    Weak<Platform::Text> m_text;
    std::string m_imgFontName;
    Weak<AdvancedText> m_advancedText;
    std::string m_btnPressedName;
    Weak<Platform::Button> m_btn;
    std::vector<std::string> m_animationSpriteNames;  // in order
    Weak<AnimatedImage> m_animation;                  // default: the one on this object

    LazyAsset m_spriteLoader{Platform::Bind<&LazyImageLoader::ShowSprite>(this)};
    LazyAsset m_textureLoader{Platform::Bind<&LazyImageLoader::ShowTexture>(this)};
    LazyAsset m_fontLoader{Platform::Bind<&LazyImageLoader::ShowFont>(this)};
    LazyAsset m_imgFontLoader{Platform::Bind<&LazyImageLoader::ShowImageFont>(this)};
    LazyAsset m_pressedLoader{Platform::Bind<&LazyImageLoader::SetPressedSprite>(this)};
    std::deque<LazyAsset> m_animationLoaders;  // never moves its items, to which pending requests point
    std::vector<Ref<Platform::Sprite>> m_animationSprites;  // null until loaded
};

}  // namespace KXGUI
