#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/TestFolders.h"

// The whole client, from its first scene on, with its own game server and folders. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
    TestFolders m_folders;

public:
    // `guide` is the mask of the tutorial groups that new players have completed; by default all.
    explicit ClientStage(const std::string& guide = "131071");
    ~ClientStage();
    void ReachLogin();                 // waits for the login window and closes the notice board
    void EnterCity();                  // logs in and waits for the main screen
    void EnterCityAndCollectReward();  // also collects the daily reward

    GameServer server;
};
