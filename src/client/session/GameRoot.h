#pragma once
#include "client/session/ClientFSM.h"
#include "platform/Component.h"

namespace QuarinGame {

// The first of the game's code to run: an object of the entry scene carries it. It starts the engine, then
// the client's states, and ticks both for as long as the process lives.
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
    bool TicksFirst() const override { return true; }

private:
    void OnEngineReady();

    ClientFSM m_clientFsm;
    bool m_isEngineReady = false;
};

}  // namespace QuarinGame
