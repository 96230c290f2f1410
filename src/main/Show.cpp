#include "main/Show.h"

#include "client/Above.h"
#include "config/db/SQLiteLoad.h"
#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "events/SystemEvents.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "ui/windows/ShowTweens.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;

static std::string wanted;
void Show(const std::string& name) { wanted = name; }

static void Place(const std::string& asset, const Ref<Object>& made) {
    auto* object = dynamic_cast<SceneObject*>(made.Get());
    if (!object) {
        Log::Fatal("there is no ", asset);
        return FrameLoop::Fail();
    }
    if (object->GetRect()) object->SetParent(Scenes::FindObject("UIRoot").Get());
    GameObjectUtil::SetLayer(object, LayerDefine::UIShowLayer);
    PlayShowTweens(*object);
}
static void Fetch() {
    if (wanted.ends_with(".prefab"))
        ResourceEvent::GetAssetEvent(wanted, Bind(nullptr, Place), LoadPriority::Default);
    else
        ResourceEvent::LoadAdditiveScene(wanted, {});
}
// With what the game has loaded by then: the texts of the labels, and the shaders.
static void Open() {
    SQLiteLoad::LoadSQLite(Bind(nullptr, [] {
        ResourceModule::Instance().PreloadBundle("shader.bundle", Bind(nullptr, Fetch),
                                                 LoadPriority::Default);
    }));
}
static const AtStart inPlaceOfTheGame([] {
    if (!wanted.empty()) SystemEvents::OnEngineReady = Bind(nullptr, Open);
});

}  // namespace QuarinGame
