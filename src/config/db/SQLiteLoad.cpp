#include "config/db/SQLiteLoad.h"

#include "config/db/SQLiteHelper.h"
#include "engine/kernel/D.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "platform/Asset.h"
#include "platform/FrameLoop.h"
#include "platform/system/Digest.h"
#include "platform/system/Files.h"

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

namespace QuarinGame {

// The game's tables (texts, scenes, prices and so on) are an SQLite database. It is loaded into memory as an
// asset. SQLite needs a file, so the asset is then written to one.
constexpr const char *loadName = "ConfData.bytes", *writeName = "ConfData.db";
static bool resLoaded = false;  // true once the tables have been opened

// Returns false if the file can't be written.
static bool WriteAndOpen(const Folder& folder, const std::string& name, const std::string& tables) {
    if (!folder.Write(name, tables)) return false;
    SQLiteHelper::Initialize(folder.PathOf(name));
    return true;
}
// For a full disk: writes the tables to a file system in memory. The file can be deleted at once, since its
// data stays available while it is open.
static bool OpenInMemory(const std::string& tables) {
    const Folder memory("/dev/shm");
    // Other users can create links in this folder, and Write() follows links. So the name must be secret.
    auto name = "quarin-" + NewGuid();
    bool isWritten = WriteAndOpen(memory, name, tables);
    memory.Delete(name);
    return isWritten;
}

static void OnLoadFile(const std::string& name, const Ref<Object>& asset, const SafeAction<>& loaded) {
    auto* file = dynamic_cast<BytesAsset*>(asset.Get());
    if (asset) ResourceEvent::ReleaseAssetEvent(name, asset);  // `asset` still keeps it in memory.
    if (!file) return EngineCore::ResourceModule::Instance().RestartOrQuit(name + " is missing");
    if (!WriteAndOpen(Folders::Cache(), writeName, file->bytes) && !OpenInMemory(file->bytes)) {
        Log::Critical(name, " can't be written to ", Folders::Cache().Path());
        return FrameLoop::Fail();
    }
    D::log("sqlite date load  success");  // "date" means data
    resLoaded = true;
    loaded();
}

void SQLiteLoad::LoadSQLite(SafeAction<> loaded) {
    if (resLoaded) return;  // Later calls do nothing, so they don't call `loaded` either.
    // `keep` keeps the receiver of `loaded` in memory until the asset arrives.
    ResourceEvent::GetAssetEvent(
        loadName, Bind([loaded, keep = loaded.Receiver()](const std::string& name, const Ref<Object>& asset) {
            OnLoadFile(name, asset, loaded);
        }),
        EngineCore::LoadPriority{});
}

}  // namespace QuarinGame
