#include "game/city/BigWorldGameObject.h"

#include <algorithm>

#include "client/services/CommonTools.h"
#include "config/tables/CityTables.h"
#include "engine/kernel/InputModule.h"
#include "engine/kernel/LoadPriority.h"
#include "engine/resources/ResourceModule.h"
#include "events/ResourceEvent.h"
#include "events/UIEvent.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/LoadingEvents.h"
#include "game/city/BigWorldCameraManager.h"
#include "platform/Log.h"
#include "platform/Scene.h"
#include "platform/pointer/Gestures.h"
#include "platform/render/Renderer.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore;
using namespace EngineCore::EngineCoreEvents;
using namespace GameEvents;

static const std::string unlockAnimationMaterial = "UnLock.mat";  // while a building unlocks
// If the scene lacks a material of an unlocked building, it is loaded from the file NAME_clone.mat.
static const std::string cloneSuffix = "_clone.mat";

BigWorldGameObject::BigWorldGameObject() {
    BigWorld_Event::OnClick += Bind<&BigWorldGameObject::OnBuildClick>(this);
    BigWorld_Event::OnUnLock += Bind<&BigWorldGameObject::OnBuildUnLock>(this);
    BigWorld_Event::OnCameraMove += Bind<&BigWorldGameObject::OnCameraMove>(this);
    BigWorld_Event::OnShowBuildTopUI += Bind<&BigWorldGameObject::OnShowBuildTopUI>(this);
}

void BigWorldGameObject::OnDestory() {
    BigWorld_Event::OnClick -= Bind<&BigWorldGameObject::OnBuildClick>(this);
    BigWorld_Event::OnUnLock -= Bind<&BigWorldGameObject::OnBuildUnLock>(this);
    BigWorld_Event::OnCameraMove -= Bind<&BigWorldGameObject::OnCameraMove>(this);
    BigWorld_Event::OnShowBuildTopUI -= Bind<&BigWorldGameObject::OnShowBuildTopUI>(this);
    // A timer may still hold a reference to a building. It doesn't call retired objects.
    for (auto& [nodeName, build] : m_builds) build->Retire();
    m_builds.clear();
    m_cacheMaterial.clear();
    if (m_dayNight) m_dayNight->OnDestory();
    for (auto& [name, asset] : m_loadedAssets) ResourceEvent::ReleaseAssetEvent(name, asset);
    ResourceEvent::RemoveAllAssetEvent();  // in spite of its name, only frees assets that aren't in use
}

constexpr const char* ROOTNAME = "ChengShiDiTu_03";  // name of the scene's root object
bool BigWorldGameObject::GetRootObjByScene() {
    auto root = Scenes::FindWithTag("sceneRoot");
    if (!root || root->Name() != ROOTNAME) return false;
    m_rootObj = root;
    // The particles at the end of an unlock. They are hidden until then.
    if (auto effect = root->Find("chengshiditu_jianzhujiesuo_UV")) {
        m_unLockEffect = effect->Get<KXGUI::ParticleScale>();
        effect->SetActive(false);
    }
    InputModule::Instance().SetEnable(true);
    GestureRecogniser::Current()->picksObjects = false;  // BigWorldCamera casts its own ray
    return true;
}

// Loads the material of the unlock animation, then those of the buildings, then the lighting.
void BigWorldGameObject::LoadAllSceneMaterial(const SafeAction<>& onLoaded) {
    m_onLoaded = onLoaded;
    ResourceEvent::GetAssetEvent(unlockAnimationMaterial,
                                 Bind<&BigWorldGameObject::OnUnlockAnimationMaterialLoaded>(this),
                                 LoadPriority::Default);
}
void BigWorldGameObject::OnUnlockAnimationMaterialLoaded(const std::string& name, const Asset& asset) {
    m_unLockMaterial = dynamic_cast<Material*>(asset.Get());
    if (asset) m_loadedAssets.emplace_back(name, asset);
    GetSceneMaterial();
}

// Collects the materials of the scene, creates the buildings, and requests materials that the scene lacks.
// "_lerp" is how far the lighting has faded to the next time of day. Once the lighting is loaded,
// BigWorldDayNightSystem updates it.
void BigWorldGameObject::GetSceneMaterial() {
    for (auto& renderer : m_rootObj->GetAllBelow<MeshRenderer>())
        if (auto material = renderer->SharedMaterial())
            if (m_cacheMaterial.emplace(material->name, material).second)
                material->SetFloat("_lerp", CommonTools::GetCurrentTimePercent());

    auto rows = ConfBuilding::Array();
    for (auto* row : rows) {
        auto node = m_rootObj->Find(row->lockResource);
        if (!node) {
            DebugUtil::LogError("building ", row->id, ": the city has no ", row->lockResource);
            continue;
        }
        m_builds.emplace_back(row->lockResource, Make<BigWorldBuild>(*row, node, m_cacheMaterial,
                                                                     m_unLockMaterial, m_unLockEffect));
        for (auto& materialName : row->unlockMaterial)  // of the unlocked building, not of the animation
            if (!m_cacheMaterial.contains(materialName)) m_loadingMaterial.insert(materialName);
    }
    // Iterates over a copy: a callback can run within the request, and removes its material from the set.
    for (auto& materialName : std::set(m_loadingMaterial))
        ResourceEvent::GetAssetEvent(materialName + cloneSuffix,
                                     Bind<&BigWorldGameObject::OnBuildingMaterialLoaded>(this),
                                     LoadPriority::Default);
    if (m_loadingMaterial.empty()) LoadLighting();
}

void BigWorldGameObject::OnBuildingMaterialLoaded(const std::string& name, const Asset& asset) {
    auto materialName = name.substr(0, name.size() - cloneSuffix.size());
    if (asset) m_loadedAssets.emplace_back(name, asset);
    if (Ref<Material> material = dynamic_cast<Material*>(asset.Get())) {
        material->SetFloat("_lerp", CommonTools::GetCurrentTimePercent());
        m_cacheMaterial.emplace(materialName, material);
    }
    m_loadingMaterial.erase(materialName);
    if (m_loadingMaterial.empty()) LoadLighting();
}

void BigWorldGameObject::LoadLighting() {
    // Called twice if all materials arrive while GetSceneMaterial() still requests them.
    if (m_dayNight) return;
    m_dayNight = Make<BigWorldDayNightSystem>(m_cacheMaterial);
    m_dayNight->LoadLightTex(Bind(this, [this] {
        m_onLoaded();
        // Lets the progress bar of the loading screen pass stage 1, the scene.
        UIEvents::UI_Loading_Event::OnLoadingState(/*stage=*/1, /*done=*/true);
    }));
}

Weak<BigWorldBuild> BigWorldGameObject::FindBuilding(int64_t buildID) const {
    for (auto& [nodeName, build] : m_builds)
        if (build->Id() == buildID) return build;
    return {};
}
// Shows the building as locked, unlocked or ready to be unlocked. status is a ConfBuilding::Status.
void BigWorldGameObject::LockBuildStatus(int64_t buildID, int32_t status) {
    if (auto build = FindBuilding(buildID)) build->LockBuildStatus(status);
}
// Shows the tutorial's icon over a child node of the building.
void BigWorldGameObject::OnShowBuildTopUI(int64_t buildID, const std::string& childNode) {
    if (auto build = FindBuilding(buildID)) build->OnShowBuildTopUI(childNode);
}
void BigWorldGameObject::OnBuildClick(const std::string& buildNode) {
    for (auto& [nodeName, build] : m_builds)
        if (nodeName == buildNode) return build->OnBuildClick();
}
void BigWorldGameObject::OnBuildUnLock(const std::string& buildNode) {
    for (auto& [nodeName, build] : m_builds)
        if (nodeName == buildNode) return build->OnBuildUnLock();
}

// When the city opens: moves the camera to a building. OnCameraArrived() then opens the main screen, on the
// tab of the window openUIName.
void BigWorldGameObject::InitCameraManager(const std::string& openUIName, bool needShowMainUI,
                                           int64_t buildID) {
    m_openUIName = openUIName;
    m_needShowMainUI = needShowMainUI;
    // The child "center" of a building marks where the camera stops. Group001 is the police station.
    auto* row = ConfBuilding::Get(buildID);
    auto target =
        m_rootObj ? m_rootObj->Find((row ? row->lockResource : "Group001") + "/center") : Weak<SceneObject>();
    // AddCamera() prepares the main camera, and returns false if there is none. SetTarget() flies if the
    // camera hasn't flown since the client started, and otherwise jumps.
    if (target && BigWorldCameraManager::Instance().AddCamera()) {
        BigWorldCameraManager::Instance().SetTarget(target->GetTransform(),
                                                    Bind<&BigWorldGameObject::OnCameraArrived>(this));
    } else {
        DebugUtil::LogError("city: the camera can't fly to building ", buildID);
        OnCameraArrived();
    }
}
// While the city is open: moves the camera to a building. SetTargetCamera() always flies.
void BigWorldGameObject::OnCameraMove(int64_t buildID) {
    auto* row = ConfBuilding::Get(buildID);
    auto target = row && m_rootObj ? m_rootObj->Find(row->lockResource + "/center") : Weak<SceneObject>();
    if (target && BigWorldCameraManager::Instance().AddCamera())
        BigWorldCameraManager::Instance().SetTargetCamera(target->GetTransform());
}

void BigWorldGameObject::OnCameraArrived() {
    // The main screen shows this effect as soon as it has opened.
    ResourceModule::Instance().PreloadBundle("UI_xinshouyindao_01.prefab", {}, LoadPriority::Default);
    BigWorldCameraManager::Instance().SetBigWorldCameraEnable(true);
    if (!m_needShowMainUI) return;
    // The main screen consists of UI_GAMEENTRY, with the tabs, and UI_BANNER, its top bar. Their order
    // doesn't matter.
    if (m_openUIName.empty()) {
        for (auto* window : {UIDefine::UI_BANNER, UIDefine::UI_GAMEENTRY}) UIEvent::ShowUIEvent(window);
    } else {
        for (auto* window : {UIDefine::UI_GAMEENTRY, UIDefine::UI_BANNER})
            UIEvent::ShowUIEventWithParam({.UIName = window, .Param = m_openUIName});
    }
    // The window for icons over buildings. Needed on any tab, since the player can switch to the city later.
    UIEvent::ShowUIEvent(UIDefine::UI_BUILD_TOP);
}

}  // namespace QuarinGame
