#include "game/guide/GuideStage.h"

using namespace QuarinGame;
using namespace GameEvents;
using Platform::Bind;

GuideStage::GuideStage() {
    SQLiteHelper::Initialize(Path());
    m_module->Start();
    auto send = [this](const NetWorkEvents::Request& request) {
        if (auto save = std::dynamic_pointer_cast<const CSPlayerGuildUpdateRequest>(request))
            saved.push_back(save->guild());
        else
            requests.push_back(request);
    };
    NetWorkEvents::SendAsyncMsg = NetWorkEvents::SendMsg = Bind(send);
}

void GuideStage::WaitSeconds(float seconds) {
    for (long frames = std::lround(seconds * 60); frames > 0; --frames) {
        Frame();
        m_module->Update();
    }
}
