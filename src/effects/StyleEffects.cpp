#include "effects/StyleEffects.h"

#include "effects/PostEffectBehaviour.h"
#include "engine/kernel/GameObjectUtil.h"
#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/system/Random.h"

namespace QuarinGame {

using namespace Platform;

void Glitch::OnEnable() {
    // m_Activated is true at first. With RandomActivation, this first disturbance of the image must end, too.
    if (m_Activated) m_timerEnd = Random::Float(RandomDuration.x, RandomDuration.y);
    PostEffectBase::OnEnable();
}
void Glitch::Update() {
    if (!RandomActivation) return;
    m_timer += Clock::Delta();
    if (m_timer < m_timerEnd) return;
    m_timer = 0;
    m_Activated = !m_Activated;
    auto& range = m_Activated ? RandomDuration : RandomEvery;
    m_timerEnd = Random::Float(range.x, range.y);
}

void Glitch::Draw(RenderTexture& source, RenderTexture* destination) {
    if (!m_Activated) return Device::Get().Blit(source, destination);  // copies the image unchanged

    material->SetFloat("_Time", LoopedTime());  // in seconds; restarts at 1000
    if (Mode == GlitchingMode::Tearing) return DoTearing(source, destination);
    if (Mode == GlitchingMode::Interferences) return DoInterferences(source, destination);
    // GlitchingMode::Complete combines both.
    auto torn = RenderTexture::Take(source.Width(), source.Height());
    DoTearing(source, torn.Get());
    DoInterferences(*torn, destination);
    RenderTexture::GiveBack(torn);
}
void Glitch::DoInterferences(const Texture& source, RenderTexture* destination) {
    auto& s = SettingsInterferences;
    material->SetVector("_Params", {s.Speed, s.Density, s.MaxDisplacement, 0});
    Blit(source, destination, /*pass=*/0);
}
void Glitch::DoTearing(const Texture& source, RenderTexture* destination) {
    auto& s = SettingsTearing;
    material->SetVector("_Params", {s.Speed, s.Intensity, s.MaxDisplacement, s.YuvOffset});
    // Pass 0 of the shader draws interferences. Passes 1 to 4 draw tearing: one for each combination of
    // AllowFlipping and YuvColorBleeding.
    int pass = 1 + (s.AllowFlipping ? 1 : 0) + (s.YuvColorBleeding ? 2 : 0);
    Blit(source, destination, pass);
}

void Glitch::InterferenceSettings::VisitFields(FieldVisitor& fields) {
    fields("Speed", Speed);
    fields("Density", Density);
    fields("MaxDisplacement", MaxDisplacement);
}
void Glitch::TearingSettings::VisitFields(FieldVisitor& fields) {
    fields("Speed", Speed);
    fields("Intensity", Intensity);
    fields("MaxDisplacement", MaxDisplacement);
    fields("AllowFlipping", AllowFlipping);
    fields("YuvColorBleeding", YuvColorBleeding);
    fields("YuvOffset", YuvOffset);
}
void Glitch::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("RandomActivation", RandomActivation);
    fields("RandomEvery", RandomEvery);
    fields("RandomDuration", RandomDuration);
    fields("Mode", Mode);
    fields("SettingsInterferences", SettingsInterferences);
    fields("SettingsTearing", SettingsTearing);
}

void ChromaticAberration::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetVector("_Refraction", {RedRefraction, GreenRefraction, BlueRefraction, 0});
    int pass = PreserveAlpha ? 1 : 0;  // Pass 0 makes the image opaque.
    Blit(source, destination, pass);
}
void ChromaticAberration::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("RedRefraction", RedRefraction);
    fields("GreenRefraction", GreenRefraction);
    fields("BlueRefraction", BlueRefraction);
    fields("PreserveAlpha", PreserveAlpha);
}

// Draws lines from the centre to the border. Their texture is repeated `row` times around the centre and
// `col` times up to the border. Within the radius cutOffR, the lines fade out towards the centre.
void SpeedLineEffect::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetTexture(ShaderPropertyLineTex, lineTex);
    material->SetColour(ShaderPropertyLineColor, lineColor);
    material->SetFloat(ShaderPropertyLineRow, row);
    material->SetFloat(ShaderPropertyLineCol, col);
    material->SetFloat(ShaderPropertyLineSpeed, speed);
    material->SetFloat(ShaderPropertyLineCutOff, cutOffR);
    material->SetFloat("_Time", LoopedTime());
    Blit(source, destination);
}
void SpeedLineEffect::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("lineTex", lineTex);
    fields("lineColor", lineColor);
    fields("row", row);
    fields("col", col);
    fields("speed", speed);
    fields("cutOffR", cutOffR);
}

// Creates an additional camera, which draws the objects of the chosen layers into a texture. The shader draws
// its flickering lines wherever this texture is opaque.
void SpiritPressure::CameraSettings() {
    auto mainCamera = PostEffectBehaviour::LastEnabledCamera();  // the camera of the current scene
    auto cameraObject = mainCamera->Owner()->Find("camera");
    if (!cameraObject) cameraObject = SceneObject::Create("camera", mainCamera->Owner().Get());
    target = Make<RenderTexture>(static_cast<int>(Camera::screenSize.x),
                                 static_cast<int>(Camera::screenSize.y), /*withDepth=*/true);
    cam = EngineCore::GameObjectUtil::GetOrAddComponent<Camera>(cameraObject);
    cam->CopyFrom(*mainCamera);
    cam->visibleLayers = layer;
    cam->clear = Camera::Clear::Colour;
    cam->background = {0, 0, 0, 0};
    cam->depth = -99;  // Draws before the main camera, whose effect needs the texture.
    cam->target = target;
    cam->SetEnabled(true);
}
void SpiritPressure::OnDispose() {
    PostEffectBase::OnDispose();
    if (cam) {
        cam->SetEnabled(false);  // Without a target, it would draw to the screen.
        cam->target = nullptr;
    }
    target = nullptr;
}

void SpiritPressure::Draw(RenderTexture& source, RenderTexture* destination) {
    material->SetTexture("_Flags", target);     // opaque where lines are drawn
    material->SetTexture("_LineTex", lineTex);  // the lines, as animation frames in rows and columns
    material->SetInteger("_RowCount", rowCount);
    material->SetInteger("_ColumCount", columCount);
    material->SetFloat("_Speed", speed);               // in frames per second
    material->SetVector("_ShakeFactor", shakeFactor);  // horizontal amplitude and speed, then vertical
    material->SetFloat("_Time", LoopedTime());
    Blit(source, destination);
}
void SpiritPressure::ToParam(const Parameters& parameters) {
    std::monostate unused;  // The third parameter has no effect.
    ReadParameters(parameters, layer, lineTex, unused, rowCount, columCount, speed, shakeFactor);
}
void SpiritPressure::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("layer", layer);
    fields("lineTex", lineTex);
    fields("rowCount", rowCount);
    fields("columCount", columCount);
    fields("speed", speed);
    fields("shakeFactor", shakeFactor);
}

void FastVignette::Draw(RenderTexture& source, RenderTexture* destination) {
    // The shader expects 0 to 1. Sharpness ranges from 0 to 100, Darkness from 0 to 50.
    material->SetVector("_Params", {Center, Sharpness * 0.01f, Darkness * 0.02f});
    material->SetColour("_Color", Color);
    Blit(source, destination, static_cast<int>(Mode));  // The shader's passes are in the order of the enum.
}
void FastVignette::VisitFields(FieldVisitor& fields) {
    PostEffectBase::VisitFields(fields);
    fields("Mode", Mode);
    fields("Color", Color);
    fields("Center", Center);
    fields("Sharpness", Sharpness);
    fields("Darkness", Darkness);
}

}  // namespace QuarinGame
