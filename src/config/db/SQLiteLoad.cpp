#include "config/db/SQLiteLoad.h"

#include <unistd.h>

#include "config/db/SQLiteHelper.h"
#include "engine/kernel/D.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "platform/system/Files.h"

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

namespace QuarinGame {

constexpr const char *loadName = "ConfData.bytes", *writeName = "ConfData.db";
static bool resLoaded = false;

static bool WriteAndOpen(const Folder& folder, const std::string& name, const std::string& tables) {
    if (!folder.Write(name, tables)) return false;
    SQLiteHelper::Initialize(folder.PathOf(name));
    return true;
}
// The game can also run with a full disk: this opens the tables in memory. Once the file is open,
// its name isn't needed any more.
static bool OpenInMemory(const std::string& tables) {
    const Folder memory("/dev/shm");
    auto name = Join("quarin-", getpid());
    bool isOpen = WriteAndOpen(memory, name, tables);
    memory.Delete(name);
    return isOpen;
}

static void OnLoadFile(const std::string& name, const Ref<Object>& asset, const SafeAction<>& loaded) {
    auto* file = dynamic_cast<BytesAsset*>(asset.Get());
    if (asset) ResourceEvent::ReleaseAssetEvent(name, asset);
    if (!file) return EngineCore::ResourceModule::Instance().RestartOrQuit(name + " is missing");
    if (!WriteAndOpen(Folders::Persistent(), writeName, file->bytes) && !OpenInMemory(file->bytes)) {
        Log::Fatal(name, " can't be written to ", Folders::Persistent().Path());
        return FrameLoop::Fail();
    }
    D::log("sqlite date load  success");
    resLoaded = true;
    loaded();
}

void SQLiteLoad::LoadSQLite(SafeAction<> loaded) {
    if (resLoaded) return;
    ResourceEvent::GetAssetEvent(
        loadName,
        Bind(nullptr,
             [loaded, keep = loaded.Receiver()](const std::string& name, const Ref<Object>& asset) {
                 OnLoadFile(name, asset, loaded);
             }),
        EngineCore::LoadPriority{});
}

}  // namespace QuarinGame
