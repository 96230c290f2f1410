#include "game/search/PaintBrush.h"

#include <algorithm>
#include <limits>

#include "config/local/GameConst.h"
#include "events/ShaderEvent.h"
#include "platform/Clock.h"
#include "platform/render/TrailRenderer.h"

namespace QuarinGame {

using namespace Platform;

// Brushes paint a mask. Where it is white, the player sees through the fog or darkness of a scene. In fog,
// swipes leave trails; in the dark, they move the light of a torch. All brushes are children of `board`.
PaintBrush::PaintBrush(BrushType type, const char* name, const char* shader, SceneObject& board)
    : PaintBrushType(type) {  // a member, which tells trails from torches
    m_brushMaterial = Make<Material>(EngineCore::EngineCoreEvents::ShaderEvent::GetShaderByName(shader));
    m_brushObject = SceneObject::Create(name, &board);
    m_brushObject->SetLayer(LayerDefine::SceneDrawingBoardLayer);
    m_brushObject->SetActive(false);
}

void PaintBrush::InitBrush(float fadeSeconds) {
    m_fadeSeconds = fadeSeconds;
    m_brushStatus = BrushStatus::PAINTING;
    m_brushStartTime = Clock::Time();                // read by ScreenDrawer, which ends long trails
    m_brushMaterial->SetFloat("_FadeoutFactor", 1);  // opaque
}
void PaintBrush::MoveTo(const Vec3& position) {
    m_brushObject->GetTransform()->SetPosition(position);
    m_brushObject->SetActive(true);
}
void PaintBrush::ForceBeginFade() {
    if (m_brushStatus != BrushStatus::PAINTING) return;
    m_brushStatus = BrushStatus::FADING;
    m_brushFadeStartTime = Clock::Time();
}
void PaintBrush::Tick() {
    if (m_brushStatus != BrushStatus::FADING) return;
    auto fade = static_cast<float>(Clock::Time() - m_brushFadeStartTime) / m_fadeSeconds;
    m_brushMaterial->SetFloat("_FadeoutFactor", std::max(1 - fade, 0.0f));
    if (fade >= 1) ForceEnd();
}
void PaintBrush::ForceEnd() {
    m_brushStatus = BrushStatus::FADEEND;
    m_brushObject->SetActive(false);
}
void PaintBrush::ResumeBrush(double pausedSeconds) {
    m_brushStartTime += pausedSeconds;
    m_brushFadeStartTime += pausedSeconds;
}

TrailPaintBrush::TrailPaintBrush(SceneObject& board)
    : PaintBrush(BrushType::TRAIL_RENDERER_BRUSH, "TrailBrush", "QuarGame/PainterBrush", board) {
    auto trail = m_brushObject->Add<TrailRenderer>();
    trail->startWidth = trail->endWidth = GameConst::TRAIL_BRUSH_SIZE;
    // The brush fades as a whole: its points must not expire one by one.
    trail->life = std::numeric_limits<float>::infinity();
    trail->capVertices = 4;
    trail->leastDistance = 0.2f;  // between two of its points
    trail->SetSharedMaterial(m_brushMaterial);
}
void TrailPaintBrush::Tick() {
    ForceBeginFade();  // A trail fades while it is drawn. Only the first call has an effect.
    PaintBrush::Tick();
}

// The light of the torch: a white disc with a soft edge on black.
static Ref<Texture> TorchMask() {
    constexpr int size = 128;
    Pixels pixels{size, size, {}};
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            float fromCentre = glm::length(Vec2(x, y) + 0.5f - size / 2.0f) / (size / 2.0f);
            auto light = static_cast<uint8_t>(255 * (1 - glm::smoothstep(0.6f, 0.98f, fromCentre)));
            pixels.bytes.insert(pixels.bytes.end(), {light, light, light, 255});
        }
    return Make<Texture>(std::move(pixels));
}

// The torch. "One time": it paints a single disc around the finger, and no trail.
OneTimeBrush::OneTimeBrush(SceneObject& board)
    : PaintBrush(BrushType::ONETIME_BRUSH, "OneTimeBrush", "QuarGame/PainterBrushTransparency", board) {
    auto disc = m_brushObject->Add<MeshRenderer>();
    disc->SetMesh(Mesh::Quad({-0.5f, -0.5f, 1, 1}, {0, 0, 1, 1}, {}));
    m_brushMaterial->SetTexture("_MainTex", TorchMask());
    disc->SetSharedMaterial(m_brushMaterial);
    m_brushObject->GetTransform()->SetLocalScale(Vec3(GameConst::DARK_SCENE_BRUSH_SIZE));
}

}  // namespace QuarinGame
