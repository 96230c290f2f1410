#include "ui/toolkit/LazyLoad.h"

#include <algorithm>
#include <cmath>

#include "engine/kernel/LoadPriority.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/SceneObject.h"
#include "platform/assets/Bundle.h"

namespace KXGUI {

using namespace Platform;

// Loads an asset for a component, whose callback m_showAsset gets the asset, or null when it is released.
void LazyAsset::Request(const std::string& name) {
    if (name == m_name || !KXGUITools::GetAssetAction) return;
    int request = ++m_request;
    auto formerName = std::exchange(m_name, name);
    auto former = std::exchange(m_asset, {});
    m_showAsset({});  // shows nothing while the new asset loads
    if (former) {
        // An instance of a prefab may have changed. Destroy it, so that ReleaseAssetAction can't reuse it.
        if (dynamic_cast<SceneObject*>(former.Get())) Destroy(former);
        KXGUITools::ReleaseAssetAction(formerName, former);
    }
    if (name.empty()) return;
    auto onLoaded = [this, request](const std::string& assetName, const Ref<Object>& asset) {
        bool isOutdated = request != m_request;  // Another asset has been requested meanwhile.
        if (isOutdated) return KXGUITools::ReleaseAssetAction(assetName, asset);
        m_asset = asset;
        m_showAsset(asset);
    };
    // The callback is bound to the component that owns this object. So it isn't called if the component is
    // destroyed before the asset has loaded.
    auto component = m_showAsset.Receiver();
    KXGUITools::GetAssetAction(name, Bind(component.Raw(), onLoaded), EngineCore::LoadPriority::Prior);
}

// A texture can be used as a sprite, too.
static Ref<Sprite> AsSprite(const Ref<Object>& asset) {
    if (auto* texture = dynamic_cast<Texture*>(asset.Get())) return Sprite::Whole(texture);
    return dynamic_cast<Sprite*>(asset.Get());
}
static Ref<Sprite> EmptySprite() { return dynamic_cast<Sprite*>(BuiltIn("EmptySprite").Get()); }

void SpriteSettings::VisitFields(FieldVisitor& fields) {
    fields("neddSetNativeSize", neddSetNativeSize);
    fields("needSetFillAmmount", needSetFillAmmount);
}
void SpriteSettings::Apply(Image& image) const {
    if (neddSetNativeSize) image.SetNativeSize();
    if (needSetFillAmmount == 1) return;  // the new fill amount; 1 means unchanged
    DebugUtil::Log("needSetFillAmmount:", needSetFillAmmount);
    image.SetFillAmount(needSetFillAmmount);
}

void LazyLoadImage::VisitFields(FieldVisitor& fields) {
    Image::VisitFields(fields);
    fields("spriteName", m_spriteName);
    m_spriteSettings.VisitFields(fields);
}
REGISTER_COMPONENT(LazyLoadImage)

void LazyLoadImage::SetSpriteName(const std::string& name) {
    if (name == m_spriteName && m_spriteLoader.IsLoaded()) return OnLoaded(name);
    m_spriteName = name;
    if (name.empty()) SetSprite(EmptySprite());  // Request("") does that only after a request for a sprite.
    if (IsActive()) m_spriteLoader.Request(name);
}
void LazyLoadImage::OnEnable() {
    Image::OnEnable();
    m_spriteLoader.Request(m_spriteName);
}
void LazyLoadImage::OnDisable() {
    m_spriteLoader.Release();
    Image::OnDisable();
}

void LazyLoadImage::Show(const Ref<Object>& asset) {
    auto sprite = AsSprite(asset);
    SetSprite(sprite ? sprite : EmptySprite());
    if (!sprite) return;
    m_spriteSettings.Apply(*this);
    OnLoaded(m_spriteName);
}

void LazyLoadText::VisitFields(FieldVisitor& fields) {
    Text::VisitFields(fields);
    fields("fontName", m_fontName);
}
REGISTER_COMPONENT(LazyLoadText)

void LazyLoadText::SetFontName(const std::string& name) {
    m_fontName = name;
    if (IsActive()) m_fontLoader.Request(name);
}
void LazyLoadText::OnEnable() {
    Text::OnEnable();
    m_fontLoader.Request(m_fontName);
}
void LazyLoadText::OnDestroy() {
    m_fontLoader.Release();
    Text::OnDestroy();
}
void LazyLoadText::Show(const Ref<Object>& asset) { SetFont(dynamic_cast<Font*>(asset.Get())); }

void AnimatedImage::VisitFields(FieldVisitor& fields) {
    Image::VisitFields(fields);
    fields("fps", fps);
    fields("sprites", m_sprites);
    fields("delay", delay);
    fields("m_isPlayOnce", playsOnce);
}
REGISTER_COMPONENT(AnimatedImage)

void AnimatedImage::SetSprites(std::vector<Ref<Sprite>> sprites) {
    m_sprites = std::move(sprites);
    accumulatedTime = 0;
    SetSprite(m_sprites.empty() ? EmptySprite() : m_sprites[0]);
}
void AnimatedImage::OnEnable() {
    Image::OnEnable();
    SetSprites(m_sprites);  // restarts the animation
}
void AnimatedImage::Update() {
    if (m_sprites.empty() || fps <= 0) return;
    accumulatedTime += Clock::Delta();
    float length = static_cast<float>(m_sprites.size()) / static_cast<float>(fps);  // in seconds
    if (playsOnce && accumulatedTime >= length) return SetEnabled(false);
    accumulatedTime = std::fmod(accumulatedTime, length + delay);
    size_t frame = static_cast<size_t>(accumulatedTime * static_cast<float>(fps));
    SetSprite(m_sprites[std::min(frame, m_sprites.size() - 1)]);  // The last one stays during the delay.
}

// LazyImageLoader is no image itself: it loads assets for other components, such as labels and buttons.
void LazyImageLoader::VisitFields(FieldVisitor& fields) {
    fields("spriteName", m_spriteName);
    fields("image", m_image);
    m_spriteSettings.VisitFields(fields);
    fields("sr", m_spriteRenderer);
    fields("rawImgName", m_rawImgName);
    fields("rawImage", m_rawImage);
    fields("fontName", m_fontName);
    fields("text", m_text);
    fields("imgFontName", m_imgFontName);
    fields("advTxt", m_advancedText);
    fields("btnPressedName", m_btnPressedName);
    fields("btn", m_btn);
    fields("animImgNames", m_animationSpriteNames);
    fields("animImg", m_animation);
}
REGISTER_COMPONENT(LazyImageLoader)

void LazyImageLoader::Set(std::string& field, const std::string& name) {
    field = name;
    if (IsActive()) CheckResource();
}
void LazyImageLoader::OnEnable() {
    if (!m_rawImage) m_rawImage = Get<RawImage>();
    if (!m_animation) m_animation = Get<AnimatedImage>();
    CheckResource();
}
// Requests all assets by their present names. Assets whose name hasn't changed aren't loaded again.
void LazyImageLoader::CheckResource() {
    m_spriteLoader.Request(m_spriteName);
    m_textureLoader.Request(m_rawImgName);
    m_fontLoader.Request(m_fontName);
    m_imgFontLoader.Request(m_imgFontName);
    m_pressedLoader.Request(m_btnPressedName);
    m_animationSprites.resize(m_animationSpriteNames.size());  // from the prefab, never changed
    for (size_t i = 0; i < m_animationSpriteNames.size(); ++i) {
        if (i == m_animationLoaders.size())
            m_animationLoaders.emplace_back(
                Bind(this, [this, i](const Ref<Object>& asset) { ShowAnimationSprite(i, asset); }));
        m_animationLoaders[i].Request(m_animationSpriteNames[i]);
    }
}
void LazyImageLoader::OnDisable() {
    for (auto* loader :
         {&m_spriteLoader, &m_textureLoader, &m_fontLoader, &m_imgFontLoader, &m_pressedLoader})
        loader->Release();
    for (auto& loader : m_animationLoaders) loader.Release();
}

void LazyImageLoader::ShowSprite(const Ref<Object>& asset) {
    auto sprite = AsSprite(asset);
    auto shown = sprite ? sprite : EmptySprite();
    if (m_image) m_image->SetSprite(shown);
    if (m_image && sprite) m_spriteSettings.Apply(*m_image);
    if (m_spriteRenderer) m_spriteRenderer->SetSprite(shown);
}
void LazyImageLoader::ShowTexture(const Ref<Object>& asset) {
    if (!m_rawImage) return;
    auto sprite = AsSprite(asset);  // A sprite can be a part of a texture, so set the UV rectangle, too.
    m_rawImage->SetTexture(sprite ? sprite->texture : Texture::Transparent());
    m_rawImage->SetUVRect(sprite ? sprite->UV() : Rectangle{0, 0, 1, 1});
    if (sprite) OnGetRawImageAction(m_rawImgName);
}
void LazyImageLoader::ShowFont(const Ref<Object>& asset) {
    if (m_text) m_text->SetFont(dynamic_cast<Font*>(asset.Get()));
}
void LazyImageLoader::ShowImageFont(const Ref<Object>& asset) {
    auto* font = dynamic_cast<SceneObject*>(asset.Get());  // a prefab that has an ImageFont component
    if (m_advancedText) m_advancedText->SetImageFont(font ? font->Get<ImageFont>() : Weak<ImageFont>());
}
void LazyImageLoader::SetPressedSprite(const Ref<Object>& asset) {
    if (m_btn) m_btn->pressedSprite = AsSprite(asset);
}
// The animation starts when all its sprites have loaded.
void LazyImageLoader::ShowAnimationSprite(size_t index, const Ref<Object>& asset) {
    m_animationSprites[index] = AsSprite(asset);
    bool isComplete =
        std::find(m_animationSprites.begin(), m_animationSprites.end(), nullptr) == m_animationSprites.end();
    if (!m_animation) return;
    m_animation->SetSprites(isComplete ? m_animationSprites : std::vector<Ref<Sprite>>());
    // An animation that plays only once has disabled itself. Play it again when it is shown again.
    if (isComplete) m_animation->SetEnabled(true);
}

}  // namespace KXGUI
