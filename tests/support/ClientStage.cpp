#include "support/ClientStage.h"

#include "config/local/GameConst.h"
#include "main/EntryScene.h"
#include "platform/FrameLoop.h"
#include "platform/render/Device.h"
#include "platform/system/Workers.h"

using namespace Platform;

ClientStage::ClientStage() {
    Device::Create(Device::Kind::Counting);
    QuarinGame::GameConst::SetServerIP(server.Address());
    QuarinGame::EnterFirstScene();
}

ClientStage::~ClientStage() {
    FrameLoop::Quit();
    Workers::Stop();
}
