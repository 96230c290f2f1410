#pragma once
#include "client/session/ClientFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// Entry point of the game: a component in the first scene. Starts the engine modules and the client's state
// machine, and updates both until the process ends.
class GameRoot final : public Platform::Component {
public:
    static Platform::Weak<GameRoot> Instance();
    ClientFSM& GameFSM() { return m_clientFsm; }
    bool IsLoginState() const;

protected:
    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    bool UpdatesFirst() const override { return true; }

private:
    void OnEngineReady();

    ClientFSM m_clientFsm;
    bool m_isEngineReady = false;
};

}  // namespace QuarinGame
