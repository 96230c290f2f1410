#include "ui/toolkit/LazyLoad.h"

#include "engine/kernel/LoadPriority.h"
#include "platform/SceneObject.h"
#include "platform/assets/Bundle.h"

namespace KXGUI {

using namespace Platform;

void LazyAsset::Want(const std::string& name) {
    if (name == m_name || !KXGUITools::GetAssetAction) return;
    int request = ++m_request;
    auto formerName = std::exchange(m_name, name);
    auto former = std::exchange(m_asset, {});
    m_show({});
    if (former) KXGUITools::ReleaseAssetAction(formerName, former);
    if (name.empty()) return;
    auto arrived = [this, request](const std::string& asked, const Ref<Object>& asset) {
        if (request != m_request) return KXGUITools::ReleaseAssetAction(asked, asset);
        m_asset = asset;
        m_show(asset);
    };
    KXGUITools::GetAssetAction(name, Bind(m_show.Receiver().Raw(), arrived), EngineCore::LoadPriority::Prior);
}

// A whole picture serves as a sprite too.
static Ref<Sprite> AsSprite(const Ref<Object>& asset) {
    if (auto* texture = dynamic_cast<Texture*>(asset.Get())) return Sprite::Whole(texture);
    return dynamic_cast<Sprite*>(asset.Get());
}
static Ref<Sprite> EmptySprite() { return dynamic_cast<Sprite*>(BuiltIn("EmptySprite").Get()); }

void LazyLoadImage::VisitFields(FieldVisitor& fields) {
    Image::VisitFields(fields);
    fields("spriteName", m_spriteName);
    fields("neddSetNativeSize", m_setsNativeSize);
    fields("needSetFillAmmount", m_fillAmountWhenLoaded);
}
REGISTER_COMPONENT(LazyLoadImage)

void LazyLoadImage::SetSpriteName(const std::string& name) {
    m_spriteName = name;
    if (IsActive()) m_sprite.Want(name);
}
void LazyLoadImage::OnEnable() {
    Image::OnEnable();
    m_sprite.Want(m_spriteName);
}
void LazyLoadImage::OnDisable() {
    m_sprite.Release();
    Image::OnDisable();
}

void LazyLoadImage::Show(const Ref<Object>& asset) {
    auto sprite = AsSprite(asset);
    SetSprite(sprite || m_spriteName.empty() ? sprite : EmptySprite());
    if (!sprite) return;
    if (m_setsNativeSize) SetNativeSize();
    if (m_fillAmountWhenLoaded != 1) SetFillAmount(m_fillAmountWhenLoaded);
    OnLoaded(m_spriteName);
}

void LazyImageLoader::VisitFields(FieldVisitor& fields) {
    fields("spriteName", m_spriteName);
    fields("image", m_image);
    fields("rawImgName", m_rawImgName);
    fields("rawImage", m_rawImage);
    fields("fontName", m_fontName);
    fields("text", m_text);
    fields("btnPressedName", m_btnPressedName);
    fields("btn", m_btn);
}
REGISTER_COMPONENT(LazyImageLoader)

void LazyImageLoader::SetRawImageName(const std::string& name) {
    m_rawImgName = name;
    if (IsActive()) m_texture.Want(name);
}
void LazyImageLoader::OnEnable() {
    if (!m_rawImage) m_rawImage = Get<RawImage>();
    m_sprite.Want(m_spriteName);
    m_texture.Want(m_rawImgName);
    m_font.Want(m_fontName);
    m_pressed.Want(m_btnPressedName);
}
void LazyImageLoader::OnDisable() {
    for (auto* asset : {&m_sprite, &m_texture, &m_font, &m_pressed}) asset->Release();
}

void LazyImageLoader::ShowSprite(const Ref<Object>& asset) {
    if (m_image) m_image->SetSprite(asset ? AsSprite(asset) : EmptySprite());
}
void LazyImageLoader::ShowTexture(const Ref<Object>& asset) {
    if (!m_rawImage) return;
    auto sprite = AsSprite(asset);  // a part of a larger picture, maybe
    m_rawImage->SetTexture(sprite ? sprite->texture : Texture::Transparent());
    m_rawImage->SetUVRect(sprite ? sprite->UV() : Rectangle{0, 0, 1, 1});
    if (sprite) OnGetRawImageAction(m_rawImgName);
}
void LazyImageLoader::ShowFont(const Ref<Object>& asset) {
    if (m_text) m_text->SetFont(dynamic_cast<Font*>(asset.Get()));
}
void LazyImageLoader::ShowPressed(const Ref<Object>& asset) {
    if (m_btn) m_btn->pressedSprite = AsSprite(asset);
}

}  // namespace KXGUI
