#include "effects/CameraFilter.h"

#include "platform/Clock.h"

namespace QuarinGame {

using namespace Platform;

void CameraFilter::Draw(RenderTexture& source, RenderTexture* destination) {
    TimeX += Clock::Delta();
    if (TimeX > 100) TimeX = 0;
    material->SetFloat("_TimeX", TimeX);
    Vec4 values = Values();
    int i = 0;
    for (auto* name : {"_Value", "_Value2", "_Value3", "_Value4"}) material->SetFloat(name, values[i++]);
    material->SetVector("_ScreenResolution", Vec4(Camera::screenSize, 0, 0));
    Blit(source, destination);
}

}  // namespace QuarinGame
