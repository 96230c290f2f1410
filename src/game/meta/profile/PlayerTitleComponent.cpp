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

// Players can earn honorary titles, but only get the benefits of one, the current title. They choose it in
// the dialog PlayerTitleComponent, whose list has a TitleComponent for each title. A tap on one calls its
// OnToggle, which is PlayerTitleComponent::RequestTitle().

void TitleComponent::OnInit() {
    m_choose_btn->ClickSound = GameCustomAudioKey::role_title;
    m_choose_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) { OnToggle(m_titleId); }));
}

void TitleComponent::SetData(const ConfTitle& title, const TitleMsg* record) {
    bool isOwned = record != nullptr;
    m_titleId = title.id;
    m_Name_lab->SetText(LocalizeModule::GetString(title.name));
    m_desc_lab->SetText(LocalizeModule::GetString(title.source));  // how to earn the title
    m_icon_img->SetSprite(title.icon);
    auto benefits = PlayerTitleHelper::GetRandData(title.benefit);  // parses the text (nothing is random)
    for (size_t i = 0; i < std::size(m_addition_lab); ++i) {
        bool isShown = isOwned && i < benefits.size();
        m_addition_lab[i]->SetVisible(isShown);
        if (isShown)  // The text with the key "RankType_3" is, for example, "+5% experience".
            m_addition_lab[i]->SetText(LocalizeModule::GetString(
                "RankType_" + std::to_string(benefits[i].type), {int64_t{benefits[i].value}}));
    }
    m_mask_img->SetVisible(!isOwned);
    m_lock_img->SetVisible(!isOwned);
    m_desc_lab->SetVisible(!isOwned);
    ShowExpiry(record ? record->deadline() : 0);
    if (!isOwned) m_choose_btn->SetEnable(false);  // ShowExpiry() has enabled it
}

void TitleComponent::ShowExpiry(int64_t deadlineMillis) {
    double secondsLeft = static_cast<double>(deadlineMillis - ServerClock::UniversalMillis()) / 1000;
    bool expires = deadlineMillis > 0;  // 0 means that the title never expires.
    bool isExpired = expires && secondsLeft < 0;
    m_choose_btn->SetEnable(!isExpired);
    m_bg_img->SetGray(isExpired);
    m_icon_img->SetGray(isExpired);
    m_Expired_lab->SetVisible(isExpired);
    m_TimeLab->SetVisible(expires && !isExpired);
    m_TimeLab->SetText(CommonTools::SecondToTitleString(secondsLeft));  // for example "5day 3hour"
    Colour grey{0.192f, 0.192f, 0.192f, 1}, blue{0, 0.164f, 0.258f, 1};
    for (auto& label : {m_Name_lab, m_addition_lab[0], m_addition_lab[1]})
        label->SetColor(isExpired ? grey : blue);
}

void PlayerTitleComponent::OnShow(const Value& param) {
    ProfileDialog::OnShow(param);
    LogEvent(UBSEventKeyName::title_in, 1.f);  // The value of this event is always 1.
    Replies::ListenWhileShown<&PlayerTitleComponent::OnRespone>(this);
    Replies::ListenWhileShown<&PlayerTitleComponent::OnTitleChanged>(this);
    SendMsg(std::make_shared<CSTitleRequest>());
}

// Returns all titles: those of the player, the newest first, then the others.
std::vector<PlayerTitleComponent::Entry> PlayerTitleComponent::CompareTitle(const SCTitleResponse& reply) {
    std::vector<const TitleMsg*> owned;
    for (auto& record : reply.titles()) owned.push_back(&record);
    std::stable_sort(owned.begin(), owned.end(),
                     [](auto* a, auto* b) { return a->gettime() > b->gettime(); });

    std::vector<Entry> entries;
    for (auto* record : owned)
        if (auto* title = ConfTitle::Get(record->titleid()))
            entries.emplace_back(title, record);
        else
            DebugUtil::LogError("title id is none :", record->titleid());
    for (auto* title : ConfTitle::Array())
        if (std::none_of(owned.begin(), owned.end(),
                         [&](auto* record) { return record->titleid() == title->id; }))
            entries.emplace_back(title, nullptr);
    return entries;
}

void PlayerTitleComponent::OnRespone(const std::shared_ptr<const SCTitleResponse>& reply) {
    if (reply->has_status()) return;  // an error
    auto entries = CompareTitle(*reply);
    m_grid_con->EnsureSize<TitleComponent>(static_cast<int>(entries.size()));
    for (size_t i = 0; i < entries.size(); ++i) {
        auto& [title, record] = entries[i];
        auto widget = m_grid_con->GetChild<TitleComponent>(static_cast<int>(i));
        widget->OnToggle = Bind<&PlayerTitleComponent::RequestTitle>(this);
        widget->SetData(*title, record);
        widget->SetCurrent(record && title->id == m_chooseID);  // m_chooseID: the current title
    }
}

void PlayerTitleComponent::RequestTitle(int64_t titleId) {
    if (titleId == m_chooseID) return;
    m_requestedTitleId = titleId;
    auto request = std::make_shared<CSTitleActiveRequest>();
    request->set_titleid(titleId);
    SendMsg(request);
}

void PlayerTitleComponent::OnTitleChanged(const std::shared_ptr<const SCTitleActiveResponse>& reply) {
    if (reply->has_status()) return;  // an error
    m_chooseID = m_requestedTitleId;
    Weak<TitleComponent> chosen;
    for (int i = 0; i < m_grid_con->ChildCount(); ++i) {
        auto widget = m_grid_con->GetChild<TitleComponent>(i);
        widget->SetCurrent(widget->TitleId() == m_chooseID);
        if (widget->TitleId() == m_chooseID) chosen = widget;
    }
    GameEvents::UIEvents::UI_PlayerTitle_Event::OnChoose(chosen, m_chooseID);
    LogEvent(UBSEventKeyName::title_use, {}, UBSParams{{UBSParamKeyName::ContentID, m_chooseID}});
}

}  // namespace QuarinGame
