#include "main/EntryScene.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/assets/Bundle.h"
#include "platform/system/Files.h"

namespace QuarinGame {

using namespace Platform;

bool LoadEntryScene() {
    const char* file = "GameClient.bundle";
    std::string error = "it is missing";  // Bundle::Open() replaces this if the file is invalid.
    auto bytes = Folders::Packaged().Read(file);
    auto bundle = bytes ? Bundle::Open(file, std::move(*bytes), error) : nullptr;
    auto scene = bundle ? bundle->LoadScene("GameClient") : nullptr;
    while (scene && !scene->done) FrameLoop::RunFrame();
    if (scene && scene->asset) return true;
    Log::Critical(Folders::Packaged().Path(), "/", file, ": ", error);
    return false;
}

}  // namespace QuarinGame
