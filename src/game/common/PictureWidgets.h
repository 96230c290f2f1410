#pragma once
#include <memory>

#include "ui/toolkit/Helpers.h"
#include "ui/windows/SpecialWidgets.h"

namespace QuarinGame {

using Platform::Ref;
using Platform::SceneObject;
using Platform::Vec2;
using Platform::Vec3;
using Platform::Weak;

// Shows a picture from the game's assets or from a web address. The previous picture stays until the new one
// has been downloaded. It also stays if the download fails.
class GameNetworkRawImage : public EngineCore::GameUIComponent {
public:
    // Called when a downloaded picture appears, but not for one from the assets.
    SafeAction<const Ref<Platform::Texture>&> OnLoadFinish;

    void SetTextureName(const std::string& name);  // name of an asset, or a web address
    void SetTexture(const Ref<Platform::Texture>& texture);
    void SetColor(const Platform::Colour& colour) { m_image->SetColour(colour); }
    Weak<Platform::RawImage> RawImage() const { return m_image; }
    // Loads the pictures from the game's assets.
    Weak<KXGUI::LazyImageLoader> LazyLoader() const { return GetComponent<KXGUI::LazyImageLoader>(); }

protected:
    void OnDispose() override { m_download = nullptr; }

private:
    class Download;
    void ShowWhenDownloaded();

    Weak<Platform::RawImage> m_image = GetComponent<Platform::RawImage>();
    std::shared_ptr<Download> m_download;  // null if nothing is being downloaded
};

// A radar chart of an officer's four abilities.
class GameUIRadarImage : public EngineCore::GameUIComponent {
public:
    void SetPropList(const std::vector<float>& values) { m_chart->SetPropList(values); }  // 0 to 1000

private:
    Weak<KXGUI::RadarImage> m_chart = GetComponent<KXGUI::RadarImage>();
};

// A picture that can be blurred or shown in grey, but not both at once.
class BlurGrayTexture : public EngineCore::GameTexture {
public:
    void InitBlurMaterial();  // call before SetBlur()
    void SetGray(bool gray) override;
    void SetBlur(float radius);  // in texels; ignored while the picture is grey

private:
    void UpdatePictureBounds();  // keeps other pictures of the same texture out of the blur

    Ref<Platform::Material> m_blur_mat;
    bool m_is_gray = false;
};

// A picture that the player can drag. Its parent moves with it.
class DragDropMoveParentTexture : public EngineCore::GameUIComponent {
public:
    DragDropMoveParentTexture();

    // rect: position and size, relative to the parent.
    void InitTexture(const std::string& name, const Platform::Rectangle& rect);
    Weak<EngineCore::GameTexture> Texture() const { return m_texture; }
    bool IsDragging() const { return m_isDragging; }
    // Callbacks for the begin and the end of a drag. They receive the parent.
    void RegisterMoveBegin(const SafeAction<Weak<SceneObject>>& action) { DragAbleMoveBegin = action; }
    void ReisterMoveEnd(const SafeAction<Weak<SceneObject>>& action) { DragAbleMoveEnd = action; }

private:
    void Begin(const Vec2& pointer);
    void Move(const Vec2& pointer);
    void End();
    std::optional<Vec3> ScreenToWorld(Vec2 pointer) const;

    Weak<EngineCore::GameTexture> m_texture = Make<EngineCore::GameTexture>(gameObject());
    SafeAction<Weak<SceneObject>> DragAbleMoveBegin, DragAbleMoveEnd;
    Vec2 m_press_on_screen{0};  // where the finger was put down, in pixels
    Vec3 m_begin_mouse_pos{0};  // the same point in world coordinates
    Vec3 m_begin_pos{0};        // position of the parent at the start of the drag
    bool m_isDragging = false;
};

}  // namespace QuarinGame
