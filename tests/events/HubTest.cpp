// Includes the headers of all event hubs (namespaces of events), to check that their names don't conflict.
#include <gtest/gtest.h>

#include "events/AudioEvents.h"
#include "events/BridgeEvent.h"
#include "events/InputEvent.h"
#include "events/ResourceEvent.h"
#include "events/ShaderEvent.h"
#include "events/SystemEvents.h"
#include "events/UIEvent.h"
#include "events/game/ActivityEvents.h"
#include "events/game/BagEvents.h"
#include "events/game/BigWorldEvents.h"
#include "events/game/CartoonEvents.h"
#include "events/game/EnterEvents.h"
#include "events/game/FriendEvents.h"
#include "events/game/GameEntryEvents.h"
#include "events/game/GameSystemEvents.h"
#include "events/game/GuidEvents.h"
#include "events/game/LoadingEvents.h"
#include "events/game/MailEvents.h"
#include "events/game/MainGameEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/PauseEvents.h"
#include "events/game/PlayerEvents.h"
#include "events/game/ProfileEvents.h"
#include "events/game/RedPointEvents.h"
#include "events/game/SceneEvents.h"
#include "events/game/ShopEvents.h"
#include "events/game/SkillEvents.h"
#include "events/game/StoryEvents.h"
#include "events/game/TalkEvents.h"

using namespace EngineCore;
using namespace QuarinGame;

TEST(Hubs, ReturnDefaultsWithoutHandlers) {
    EngineCoreEvents::UIEvent::ShowUIEvent("UI_bag_1.prefab");  // must do nothing
    EXPECT_EQ(EngineCoreEvents::UIEvent::GetFrameEvent("UI_bag_1.prefab").Raw(), nullptr);
    EXPECT_EQ(EngineCoreEvents::SystemEvents::FetchUserIdentification(), "");
    EXPECT_FALSE(GameEvents::PlayerEvents::OnExpChanged({}, 10));
    EXPECT_TRUE(GameEvents::MainGameEvents::RequestNextFindingTaskEntities(6).empty());
}
