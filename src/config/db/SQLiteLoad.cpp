#include "config/db/SQLiteLoad.h"

#include "config/db/SQLiteHelper.h"
#include "engine/resources/AssetUpdater.h"
#include "events/ResourceEvent.h"
#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/system/Files.h"

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

namespace QuarinGame {

static bool isLoaded = false;

static void OnLoadFile(const std::string& name, const Ref<Object>& asset, const SafeAction<>& loaded) {
    auto* file = dynamic_cast<BytesAsset*>(asset.Get());
    bool isWritten = file && Folders::Persistent().Write("ConfData.db", file->bytes);
    if (asset) ResourceEvent::ReleaseAssetEvent(name, asset);
    if (!file) return EngineCore::AssetUpdater::EndWithout(name + " is missing");
    if (!isWritten) {
        Log::Fatal(name, " can't be written to ", Folders::Persistent().Path());
        return FrameLoop::Fail();
    }
    Log::Info("sqlite date load  success");
    SQLiteHelper::Initialize(Folders::Persistent().PathOf("ConfData.db"));
    isLoaded = true;
    loaded();
}

void SQLiteLoad::LoadSQLite(SafeAction<> loaded) {
    if (isLoaded) return;
    ResourceEvent::GetAssetEvent(
        "ConfData.bytes",
        Bind(nullptr,
             [loaded, keep = loaded.Receiver()](const std::string& name, const Ref<Object>& asset) {
                 OnLoadFile(name, asset, loaded);
             }),
        EngineCore::LoadPriority{});
}

}  // namespace QuarinGame
