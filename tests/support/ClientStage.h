#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/OwnFolders.h"

// The whole client from its first scene on, with a game server and folders of its own. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
public:
    ClientStage();
    ~ClientStage();
    void ReachLogin();  // with its notice board put away
    void EnterCity();   // from the start to the main screen

    GameServer server{{"--test"}};

private:
    OwnFolders m_folders;
};
