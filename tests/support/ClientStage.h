#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/OwnFolders.h"

// The whole client from its first scene on, with a game server and folders of its own. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
    OwnFolders m_folders;

public:
    // New players have come so far in the tutorial: through all of it, unless a test says otherwise.
    explicit ClientStage(const std::string& guide = "131071");
    ~ClientStage();
    void ReachLogin();  // with its notice board put away
    void EnterCity();   // from the start to the main screen
    void ComeHome();    // the same, and takes the day's present

    GameServer server;
};
