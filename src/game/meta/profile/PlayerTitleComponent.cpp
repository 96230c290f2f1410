#include "game/meta/profile/PlayerTitleComponent.h"

#include <algorithm>

#include "client/services/Analytics.h"
#include "client/services/CommonTools.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/data/NumberTexts.h"
#include "events/AudioEvents.h"
#include "events/game/NetWorkEvents.h"
#include "events/game/ProfileEvents.h"
#include "net/Replies.h"
#include "net/ServerClock.h"
#include "platform/Log.h"

namespace QuarinGame {

using namespace EngineCore;
using GameEvents::NetWorkEvents::SendMsg;
using Platform::Bind;
namespace Profile = GameEvents::UIEvents::UI_PlayerTitle_Event;

void TitleComponent::OnInit() {
    m_choose_btn->ClickSound = GameCustomAudioKey::role_title;
    m_choose_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnToggle(m_title); }));
}

void TitleComponent::SetData(const ConfTitle& title, const TitleMsg* owned) {
    m_title = title.id;
    m_Name_lab->SetText(LocalizeModule::GetString(title.name));
    m_desc_lab->SetText(LocalizeModule::GetString(title.source));
    m_icon_img->SetSprite(title.icon);
    auto benefits = PlayerTitleHelper::GetRandData(title.benefit);  // parses the table's text
    for (size_t i = 0; i < std::size(m_addition_lab); ++i) {
        bool isShown = owned && i < benefits.size();
        m_addition_lab[i]->SetVisible(isShown);
        if (isShown)
            m_addition_lab[i]->SetText(LocalizeModule::GetString(
                "RankType_" + std::to_string(benefits[i].type), {int64_t{benefits[i].value}}));
    }
    m_mask_img->SetVisible(!owned);
    m_lock_img->SetVisible(!owned);
    m_desc_lab->SetVisible(!owned);
    ShowExpiry(owned ? owned->deadline() : 0);
    if (!owned) m_choose_btn->SetEnable(false);
}

void TitleComponent::ShowExpiry(int64_t deadline) {
    int64_t millisLeft = deadline - ServerClock::UniversalMillis();
    bool expires = deadline > 0, isExpired = expires && millisLeft < 0;
    m_choose_btn->SetEnable(!isExpired);
    m_bg_img->SetGray(isExpired);
    m_icon_img->SetGray(isExpired);
    m_Expired_lab->SetVisible(isExpired);
    m_TimeLab->SetVisible(expires && !isExpired);
    m_TimeLab->SetText(CommonTools::SecondToTitleString(static_cast<double>(millisLeft) / 1000));
    Colour grey{0.192f, 0.192f, 0.192f, 1}, blue{0, 0.164f, 0.258f, 1};
    for (auto& label : {m_Name_lab, m_addition_lab[0], m_addition_lab[1]})
        label->SetColor(isExpired ? grey : blue);
}

void PlayerTitleComponent::OnShow(const Value& param) {
    ProfilePanel::OnShow(param);
    LogEvent(UBSEventKeyName::title_in, 1.f);
    Replies::ListenWhileShown<&PlayerTitleComponent::OnRespone>(this);
    Replies::ListenWhileShown<&PlayerTitleComponent::OnTitleChanged>(this);
    SendMsg(std::make_shared<CSTitleRequest>());
}

// Lists the player's titles, the newest first, and then those that they don't have.
std::vector<PlayerTitleComponent::Row> PlayerTitleComponent::CompareTitle(const SCTitleResponse& reply) {
    std::vector<const TitleMsg*> owned;
    for (auto& title : reply.titles()) owned.push_back(&title);
    std::stable_sort(owned.begin(), owned.end(),
                     [](auto* a, auto* b) { return a->gettime() > b->gettime(); });

    std::vector<Row> rows;
    for (auto* title : owned)
        if (auto* row = ConfTitle::Get(title->titleid()))
            rows.emplace_back(row, title);
        else
            DebugUtil::LogError("title id is none :", title->titleid());
    for (auto* row : ConfTitle::Array())
        if (std::none_of(owned.begin(), owned.end(),
                         [&](auto* title) { return title->titleid() == row->id; }))
            rows.emplace_back(row, nullptr);
    return rows;
}

void PlayerTitleComponent::OnRespone(const std::shared_ptr<const SCTitleResponse>& reply) {
    if (reply->has_status()) return;
    auto rows = CompareTitle(*reply);
    m_grid_con->EnsureSize<TitleComponent>(static_cast<int>(rows.size()));
    for (size_t i = 0; i < rows.size(); ++i) {
        auto row = m_grid_con->GetChild<TitleComponent>(static_cast<int>(i));
        row->OnToggle = Bind<&PlayerTitleComponent::RequestTitle>(this);
        row->SetData(*rows[i].first, rows[i].second);
        row->SetCurrent(rows[i].second && row->Title() == m_chooseID);
    }
}

void PlayerTitleComponent::RequestTitle(int64_t title) {
    if (title == m_chooseID) return;
    m_requestedTitle = title;
    auto request = std::make_shared<CSTitleActiveRequest>();
    request->set_titleid(title);
    SendMsg(request);
}

void PlayerTitleComponent::OnTitleChanged(const std::shared_ptr<const SCTitleActiveResponse>& reply) {
    if (reply->has_status()) return;
    m_chooseID = m_requestedTitle;
    Weak<TitleComponent> chosen;
    for (int i = 0; i < m_grid_con->ChildCount(); ++i) {
        auto row = m_grid_con->GetChild<TitleComponent>(i);
        row->SetCurrent(row->Title() == m_chooseID);
        if (row->Title() == m_chooseID) chosen = row;
    }
    Profile::OnChoose(chosen, m_chooseID);
    LogEvent(UBSEventKeyName::title_use, {}, UBSParams{{UBSParamKeyName::ContentID, m_chooseID}});
}

}  // namespace QuarinGame
