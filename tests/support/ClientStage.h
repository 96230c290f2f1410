#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/OwnFolders.h"

// The whole client from its first scene on, with a game server and folders of its own. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
public:
    ClientStage();
    ~ClientStage();

    GameServer server{{"--test"}};

private:
    OwnFolders m_folders;
};
