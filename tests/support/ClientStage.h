#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/TestFolders.h"

// The whole client, from its first scene on, with its own game server and folders. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
    TestFolders m_folders;

public:
    // `guide` tells how much of the tutorial new players have completed: by default all of it.
    explicit ClientStage(const std::string& guide = "131071");
    ~ClientStage();
    void ReachLogin();                 // and closes its notice board
    void EnterCity();                  // from the start to the main screen
    void EnterCityAndCollectReward();  // the same, and collects the daily reward

    GameServer server;
};
