#include "game/search/GameMutilCameraSystem.h"

#include "config/data/SceneCameraParams.h"
#include "events/InputEvent.h"
#include "events/game/MainGameEvents.h"
#include "game/scenes/CameraManager.h"
#include "game/scenes/GameCamera.h"
#include "game/search/GameSceneBase.h"
#include "game/search/SceneModule.h"
#include "platform/SceneObject.h"

namespace QuarinGame {

using namespace Platform;
using EngineCore::EngineCoreEvents::InputEvent::OnOneFingerTouchup;

// A door in the scene leads to another room with its own camera. Camera::Main() is always the camera in use.
// Once a door has been opened, m_currentCamera is the same, and m_mainCamera is the camera of the main room.
void GameMutilCameraSystem::OnShow() {
    m_btnBack->ClickSound = "";
    m_btnBack->AddClickCallBack(Bind<&GameMutilCameraSystem::BtnBck>(this));
    m_btnBack->SetVisible(false);
    m_mainCamera = m_currentCamera = nullptr;
    m_currentObj = nullptr;  // the open door
    OnOneFingerTouchup += Bind<&GameMutilCameraSystem::OnTouchScreen>(this);
    GameEvents::MainGameEvents::TurnViewTo += Bind<&GameMutilCameraSystem::TurnViewTo>(this);
}
void GameMutilCameraSystem::OnHide() {
    OnOneFingerTouchup -= Bind<&GameMutilCameraSystem::OnTouchScreen>(this);
    GameEvents::MainGameEvents::TurnViewTo -= Bind<&GameMutilCameraSystem::TurnViewTo>(this);
}

// Opens the tapped door: hides it and switches to the camera of the room behind it.
void GameMutilCameraSystem::OnTouchScreen(const Gesture& gesture) {
    auto door = gesture.pickedObject ? gesture.pickedObject->Get<SceneDoorCamera>() : Weak<SceneDoorCamera>();
    auto currentSearch = SceneModule::Instance()->CurrentGameScene();
    bool isRunning = currentSearch && currentSearch->CurGameStatus() == GameStatus::GAMING;
    if (!door || !door->m_camera || m_currentObj || !isRunning) return;
    // The first click of a double click may have found an item in front of the door.
    if (currentSearch->IsSecondClick(gesture.position)) return;
    currentSearch->ExpectDoubleClick(gesture.position);
    m_mainCamera = m_currentCamera = Camera::Main();
    m_currentObj = door->Owner();
    m_currentObj->SetActive(false);
    SwitchTo(door->m_camera);
    m_btnBack->SetVisible(true);
}

// Returns where to show the hint for an item: if a closed door hides the item, on the door.
Vec3 GameMutilCameraSystem::HintPositionFor(const Vec3& position) {
    bool isBehindTheWall = position.z > 0;  // In each scene the wall with the door is at z = 0.
    // FindWithTag() doesn't find an open door, because it is inactive.
    auto closedDoor = isBehindTheWall ? Scenes::FindWithTag("sceneDoor") : Weak<SceneObject>();
    return closedDoor ? closedDoor->GetTransform()->Position() : position;
}

void GameMutilCameraSystem::TurnViewTo(const Vec3& position) {
    Vec3 point = HintPositionFor(position);
    // The camera behind an open door looks away from the main room, so points there are behind the camera.
    bool mustReturn = m_currentObj && m_currentCamera->WorldToScreen(point).z < 0;
    if (mustReturn) BtnBck();
    // The component that turns the view. Null where the view is fixed: in fog, in the dark, behind a door.
    auto view = Camera::Main()->Owner()->Get<GameCamera>();
    bool isVisible = GameCamera::IsInClearView(point);  // on the screen, and not under the HUD's controls
    if (view && !isVisible) view->LookAt(point);
}

// Returns to the main room and closes the door. Also called by the back button.
void GameMutilCameraSystem::BtnBck() {
    m_btnBack->SetVisible(false);
    if (!m_currentObj) return;
    SwitchTo(m_mainCamera);
    m_currentObj->SetActive(true);
    m_currentObj = nullptr;
}

void GameMutilCameraSystem::SwitchTo(const Weak<Camera>& camera) {
    m_currentCamera->Owner()->SetActive(false);
    m_currentCamera->Owner()->SetTag("Untagged");
    m_currentCamera = camera;
    camera->Owner()->SetTag("MainCamera");
    camera->Owner()->SetActive(true);
    CameraManager::GetOrAddPostEffects();  // The pause window needs them to blur the scene.
    if (auto recogniser = GestureRecogniser::Current(); recogniser && !recogniser->cameras.empty())
        recogniser->cameras[0] = camera;  // used to find the objects that taps hit
}

}  // namespace QuarinGame
