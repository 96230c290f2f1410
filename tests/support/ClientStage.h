#pragma once
#include "main/AutoPlayer.h"
#include "main/GameServer.h"
#include "support/TestFolders.h"

// The whole client, from its first scene on, with its own game server and folders. Nothing is drawn.
class ClientStage : public QuarinGame::AutoPlayer {
    TestFolders m_folders;

public:
    // tutorialMask has a bit for each group of the tutorial that new players have already completed; by
    // default all.
    explicit ClientStage(const std::string& tutorialMask = "131071");
    ~ClientStage();
    void ReachLogin();                 // waits for the login window and closes the notice board
    void EnterCity();                  // logs in and waits for the main screen
    void EnterCityAndCollectReward();  // also collects the daily reward

    GameServer server;
};
