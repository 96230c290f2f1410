#include "client/player/PlayerInfo.h"
#include "client/services/CommonHelper.h"
#include "client/services/LocalizeModule.h"
#include "client/session/GlobalInfo.h"
#include "config/tables/PropTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/PlayerEvents.h"
#include "game/common/GiftResult.h"
#include "platform/Log.h"
#include "ui/windows/BasicWidgets.h"
#include "ui/windows/GameUIContainer.h"
#include "ui/windows/UIDefine.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

namespace {

// A prop in the window, with its name and count.
class GiftContent final : public GameUIComponent {
public:
    void SetData(const DropInfo& drop) {
        auto* prop = ConfProp::Get(drop.propid());
        SetVisible(prop != nullptr);
        if (!prop) return DebugUtil::LogError("no exist prop : ", drop.propid());
        m_Icon->SetSprite(prop->icon);
        m_Number->SetText("x" + std::to_string(drop.count()));
        m_Name->SetText(LocalizeModule::GetString(prop->name));
    }

private:
    Weak<GameImage> m_Icon = Make<GameImage>("icon");
    Weak<GameLabel> m_Number = Make<GameLabel>("Text"), m_Name = Make<GameLabel>("name");
};

// Shows the props that the player has just received. The parameter is the server's message with them.
class GiftResultUILogic final : public UILogicBase {
    void OnInit() override {
        m_OK->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
            CloseFrame();
            // Shows the level-up window if the experience was enough for a new level.
            GameEvents::PlayerEvents::OnExpChanged(/*continuation=*/{}, m_exp);
        }));
    }
    void OnShow(const Value& param) override {
        auto drops = param.Shared<SCDropResp>();
        if (!drops) return;  // Without a parameter, the previous props are shown again.
        m_exp = 0;
        m_Grid->Clear();
        AddProps(*drops);
    }
    // Called if more props arrive while the window is open.
    void OnOpenedWhileOpen(const Value& param) override {
        if (auto drops = param.Shared<SCDropResp>()) AddProps(*drops);
    }
    void AddProps(const SCDropResp& drops) {
        int cell = m_Grid->ChildCount();
        m_Grid->EnsureSize<GiftContent>(cell + drops.dropinfos_size());
        for (auto& drop : drops.dropinfos()) {
            m_Grid->GetChild<GiftContent>(cell++)->SetData(drop);
            m_exp += CommonHelper::GetPropExp(drop.propid(), drop.count());
        }
    }

    Weak<GameButton> m_OK = Make<GameButton>("BG:btnSure");
    Weak<GameUIContainer> m_Grid = Make<GameUIContainer>("BG:Scroll_View");
    int32_t m_exp = 0;  // experience that the props contain
};
REGISTER_WINDOW(GiftResultUILogic, UIDefine::UI_GIFTRESULT)

}  // namespace

void AddToBagAndShow(const std::vector<std::pair<int64_t, int32_t>>& gifts) {
    std::map<int64_t, int32_t> counts;
    // The window expects a message from the server, so create one.
    auto drops = std::make_shared<SCDropResp>();
    for (auto& [prop, count] : gifts) {
        counts[prop] += count;
        auto* drop = drops->add_dropinfos();
        drop->set_propid(prop);
        drop->set_count(count);
    }
    if (auto player = GlobalInfo::MY_PLAYER_INFO()) player->AddBagInfo(counts);
    EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_GIFTRESULT, .Param = drops});
}

}  // namespace QuarinGame
