#include <array>

#include "client/player/PlayerInfo.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "config/tables/SceneTables.h"
#include "events/game/TalkEvents.h"
#include "game/story/TalkUIHelper.h"
#include "platform/Log.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// Shows the exhibits (things found as evidence) that the player gets at the end of a dialogue ("talk").
class TalkRewardUILogic final : public UILogicBase {
    static constexpr size_t slotCount = 4;  // two rows of two

    void OnInit() override {
        for (size_t i = 0; i < slotCount; ++i) {
            auto root = Make<GameImage>("Panel:Image0" + std::to_string(i));
            m_slots[i] = {root, root->Make<GameImage>("Image"), root->Make<GameLabel>("Text"),
                          /*prefabPosition=*/root->Widget()->AnchoredPosition()};
        }
        m_sure_btn->ClickSound = "";  // silent
        m_sure_btn->AddClickCallBack(Bind<&TalkRewardUILogic::btnSure>(this));
    }

    void OnShow(const Value& param) override {
        if (auto data = param.Shared<TalkRewardData>()) m_reward_data = data;
        if (!m_reward_data) return DebugUtil::LogError("no reward");
        auto& ids = m_reward_data->ID;
        if (ids.size() > slotCount) DebugUtil::LogError("more reward");  // shows only the first four
        Arrange(ids.size());
        for (size_t i = 0; i < slotCount; ++i) {
            auto* exhibit = i < ids.size() ? Confexhibit::Get(ids[i]) : nullptr;
            m_slots[i].m_root_img->SetVisible(exhibit != nullptr);
            if (!exhibit) continue;
            m_slots[i].m_reward_img->SetSprite(exhibit->iconName);
            m_slots[i].m_reward_lab->SetText(LocalizeModule::GetString(exhibit->name));
        }
    }

    // Centres the slots if there are fewer than four rewards. In the prefab, slots 0 and 1 are in the upper
    // row, 2 and 3 in the lower one.
    void Arrange(size_t count) {
        std::array<Vec2, slotCount> positions;
        for (size_t i = 0; i < slotCount; ++i) positions[i] = m_slots[i].prefabPosition;
        float middle = (positions[0].y + positions[2].y) / 2;
        if (count == 1) positions[0] = {(positions[0].x + positions[1].x) / 2, middle};
        if (count == 2) positions[0].y = positions[1].y = middle;
        if (count == 3) positions[2] = (positions[2] + positions[3]) / 2.f;
        for (size_t i = 0; i < slotCount; ++i)
            m_slots[i].m_root_img->Widget()->SetAnchoredPosition(positions[i]);
    }

    void btnSure() {
        // Adds the exhibits at once to the client's copy of the bag. The server's next update replaces it.
        auto player = GlobalInfo::MY_PLAYER_INFO();
        if (player && m_reward_data)
            for (int64_t id : m_reward_data->ID) player->AddSingleBagInfo(id, 1);
        CloseFrame();
        GameEvents::UIEvents::UI_Talk_Event::OnTalkRewardFinish();
    }

    struct Slot {
        Weak<GameImage> m_root_img, m_reward_img;
        Weak<GameLabel> m_reward_lab;
        Vec2 prefabPosition;
    };
    std::array<Slot, slotCount> m_slots;
    Weak<GameButton> m_sure_btn = Make<GameButton>("Button");
    std::shared_ptr<const TalkRewardData> m_reward_data;
};
// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(TalkRewardUILogic, "UI_castchat_2.prefab", [] {
    return Value(std::make_shared<TalkRewardData>(TalkRewardData{{10101, 10103}}));
})

}  // namespace
}  // namespace QuarinGame
