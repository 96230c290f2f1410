#include "game/common/PictureWidgets.h"

#include <algorithm>
#include <atomic>

#include "client/session/GlobalInfo.h"
#include "platform/Log.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/render/Material.h"
#include "platform/system/Transfer.h"
#include "platform/system/Workers.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/FrameMgr.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::KXGUITools::UICamera;

// A picture that is being downloaded. It is decoded on a worker thread.
class GameNetworkRawImage::Download {
public:
    // Other players can choose the address. So PublicWeb() refuses this machine and private networks, except
    // for the game server.
    explicit Download(const std::string& address)
        : m_address(address),
          m_transfer(
              Transfer::PublicWeb(address, GlobalInfo::SERVER_ADDRESS, /*byteLimit=*/4 * 1024 * 1024)) {}

    // Call in each frame until it returns true: then the picture is ready, or the download has failed.
    bool Poll() {
        if (!m_transfer->IsDone()) return false;
        if (!m_transfer->Error().empty()) return Fail(m_transfer->Error());
        if (!m_picture) {
            DebugUtil::Log("QUARIN : DOWNLOAD COMPELETE! RESULTS SIZE = ", m_transfer->Bytes().size());
            m_picture = std::make_shared<Picture>();
            Workers::Queue([picture = m_picture, bytes = m_transfer->Bytes()] {
                constexpr int maxSize = 2048;  // width and height, in pixels
                picture->pixels =
                    DecodePicture({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, maxSize);
                picture->isDecoded = true;
            });
        }
        if (!m_picture->isDecoded) return false;
        return m_picture->pixels ? true : Fail("not a picture, or too large");
    }
    // Call only once, after Poll() has returned true. Null if the download has failed.
    Ref<Platform::Texture> MakeTexture() {
        if (!m_picture || !m_picture->pixels) return {};
        auto texture = Platform::Make<Platform::Texture>(std::move(*m_picture->pixels));
        texture->name = m_address;
        return texture;
    }

private:
    struct Picture {
        std::atomic<bool> isDecoded = false;
        std::optional<Pixels> pixels;  // empty if the file can't be decoded
    };
    // Returns true, which is what Poll() returns after a failure.
    bool Fail(const std::string& reason) {
        DebugUtil::LogWarning("can't show ", m_address, ": ", reason);
        m_picture = nullptr;
        return true;
    }

    std::string m_address;
    std::shared_ptr<Transfer> m_transfer;
    std::shared_ptr<Picture> m_picture;  // null until the file has arrived; shared with the worker thread
};

// name: an asset of the game, or a web address.
void GameNetworkRawImage::SetTextureName(const std::string& name) {
    if (name.empty()) return;
    m_download = nullptr;  // cancels an earlier download
    if (name.find("http://") != name.npos || name.find("https://") != name.npos) {
        m_download = std::make_shared<Download>(name);
        return ShowWhenDownloaded();
    }
    auto loader = LazyLoader();
    if (!loader) return DebugUtil::LogError(gameObject()->Name(), ": no image loader for ", name);
    loader->SetEnabled(true);
    loader->SetRawImageName(name);
}

// The window manager runs the coroutine: if this widget did, hiding the widget would end the download.
void GameNetworkRawImage::ShowWhenDownloaded() {
    EngineCore::FrameMgr::Instance().StartCoroutine(
        [self = Weak<GameNetworkRawImage>(this), download = m_download, isFirstFrame = true]() mutable {
            // The first step runs at once. Do nothing until the next frame, since another picture may still
            // be set in this one.
            if (std::exchange(isFirstFrame, false)) return true;
            if (!self || self->m_download != download) return false;  // cancelled
            if (!download->Poll()) return true;
            self->m_download = nullptr;
            if (auto texture = download->MakeTexture()) {
                self->SetTexture(texture);
                self->OnLoadFinish(texture);
            }
            return false;
        });
}
void GameNetworkRawImage::SetTexture(const Ref<Texture>& texture) {
    m_download = nullptr;
    if (auto loader = LazyLoader()) loader->SetEnabled(false);
    m_image->SetTexture(texture);
    m_image->SetUVRect({0, 0, 1, 1});
}

void BlurGrayTexture::InitBlurMaterial() {
    m_blur_mat = Platform::Make<Material>(Shader::Find("QuarinGame/ImageBlur"));
    RawImage()->SetMaterial(m_blur_mat);
    if (auto loader = LazyLoader())
        loader->OnGetRawImageAction += Bind<&BlurGrayTexture::UpdatePictureBounds>(this);
    UpdatePictureBounds();
}
// The texture may be an atlas with other pictures, which must not blur into this one.
void BlurGrayTexture::UpdatePictureBounds() {
    auto& bounds = RawImage()->GetUVRect();
    m_blur_mat->SetVector("_Picture", {bounds.x, bounds.y, bounds.Right(), bounds.Top()});
}
void BlurGrayTexture::SetGray(bool gray) {
    m_is_gray = gray;
    GameTexture::SetGray(gray);
    if (!gray) RawImage()->SetMaterial(m_blur_mat);
}
// Ignored while the picture is grey: call it after SetGray(false).
void BlurGrayTexture::SetBlur(float radius) {
    if (m_blur_mat && !m_is_gray) m_blur_mat->SetFloat("_BlurRadius", radius);
}

// The player can drag this picture. Its parent object moves with it.
DragDropMoveParentTexture::DragDropMoveParentTexture() {
    // AddClickCallBackPosition() reports presses, in spite of its name. A drag starts only after the finger
    // has moved some pixels, but is measured from the press, so that the picture stays under the finger.
    AddClickCallBackPosition(
        Bind(this, [this](Weak<SceneObject>, const Vec2& pointer) { m_press_on_screen = pointer; }));
    AddDragStartCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2&) { Begin(m_press_on_screen); }));
    AddDragCallBack(
        Bind(this, [this](Weak<SceneObject>, const Vec2&, const Vec2& pointer) { Move(pointer); }));
    AddDragEndCallBack(Bind<&DragDropMoveParentTexture::End>(this));
}

void DragDropMoveParentTexture::InitTexture(const std::string& name, const Rectangle& rect) {
    Widget()->SetAnchoredPosition({rect.x, rect.y});
    Widget()->SetSizeDelta({rect.width, rect.height});
    m_texture->SetTextureName(name);  // the widget that shows the picture
}

// Converts a screen point to a world position on the canvas. Points near the edges of the screen or outside
// are moved inwards, so that the picture can't be dragged out of reach.
std::optional<Vec3> DragDropMoveParentTexture::ScreenToWorld(Vec2 pointer) const {
    constexpr float margin = 25;  // in pixels
    auto canvas = gameObject()->GetAbove<Canvas>();
    if (!canvas) return {};
    pointer = glm::clamp(pointer, Vec2(margin), Camera::screenSize - margin);
    return ScreenToWorldOnPlane(*canvas->GetRect(), pointer, UICamera.Get());
}

void DragDropMoveParentTexture::Begin(const Vec2& pointer) {
    auto worldPoint = ScreenToWorld(pointer);
    m_isDragging = worldPoint.has_value();
    if (!m_isDragging) return;
    auto parent = gameObject()->Parent();
    parent->SetSiblingIndex(static_cast<int>(parent->Parent()->ChildCount()));  // draws it above the others
    SetScale({1.05f, 1.05f, 1});
    m_begin_mouse_pos = *worldPoint;
    m_begin_pos = parent->GetTransform()->Position();
    DragAbleMoveBegin(parent);  // the owner's callback; see RegisterMoveBegin()
}
void DragDropMoveParentTexture::Move(const Vec2& pointer) {
    auto worldPoint = ScreenToWorld(pointer);
    if (m_isDragging && worldPoint)
        gameObject()->Parent()->GetTransform()->SetPosition(m_begin_pos + *worldPoint - m_begin_mouse_pos);
}
void DragDropMoveParentTexture::End() {
    if (!std::exchange(m_isDragging, false)) return;
    SetScale(Vec3(1));
    DragAbleMoveEnd(gameObject()->Parent());
}

}  // namespace QuarinGame
