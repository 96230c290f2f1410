#include "game/guide/GuidNewMainIconUILogic.h"

#include "engine/kernel/TimeModule.h"
#include "events/game/GuidEvents.h"
#include "events/game/RedPointEvents.h"
#include "platform/ValueTween.h"
#include "ui/windows/FrameMgr.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using namespace Platform;
namespace Guid = GameEvents::UI_Guid_Event;

// Seconds. The player waits for all of it, and more than one may come.
static constexpr float wobble = 0.6f, flight = 0.6f, fade = 0.3f;
enum Icon { city, cases, officers, bag, trophies, market, friends, bagPicture, coins, cash, back };

// One picture that flies, and the tab for which it stands.
class GuidNewMainIconComponent final : public GameImage {
public:
    const GuidNewMainIconData& Data() const { return m_iconData; }
    bool IsInPlace() const { return IsTab() && m_iconData.IsUnLock; }

    void SetData(const GuidNewMainIconData& data, const Weak<GuidNewMainIconUILogic>& parent) {
        m_iconData = data;
        m_parent = parent;
        m_status = false;
        SetSprite(data.IconName);
        Widget()->SetAnchoredPosition({0, 0});
        SetActive(false);
        if (!IsTab()) return;
        ShowTab(data.IsUnLock);
        int last = static_cast<int>(Tab()->gameObject()->Parent()->ChildCount());
        int end = Index() <= bag ? 0 : last;
        SetPlace(data.IsUnLock ? Index() : end);
    }

    void IconFly(const Vec3& destPos) {
        SetActive(true);
        m_tweenRotation->style = KXGUI::UITweener::Style::PingPong;
        m_tweenRotation->from = {0, 0, -20};
        m_tweenRotation->to = {0, 0, 20};
        m_tweenRotation->duration = 0.2f;
        m_tweenRotation->ResetAndPlayForward();
        TimeModule::Instance().SetTimeout(Bind(this, [this, destPos] { IconStartFly(destPos); }), wobble);
    }

private:
    void OnInit() override {
        Guid::OnMainIconStartMove += Bind<&GuidNewMainIconComponent::OnMainIconMove>(this);
        Guid::OnMainIconMoveComplete += Bind<&GuidNewMainIconComponent::OnMainIconMoveComplete>(this);
    }

    int32_t Index() const { return m_iconData.IconIndex; }
    bool IsTab() const { return m_iconData.IconType == 0; }
    const GuidNewMainIconUILogic::Tab& Tab() const { return m_parent->Banner(Index()); }
    Weak<SceneObject> PartOfTab(const char* name) const { return Tab()->gameObject()->Find(name); }
    void SetPlace(int place) { Tab()->gameObject()->SetSiblingIndex(place); }

    void ShowTab(bool isUnlocked) {
        for (auto* part : {"Background", "Label"}) PartOfTab(part)->SetActive(isUnlocked);
        PartOfTab("Guid")->SetActive(!isUnlocked);
        // A badge that comes while the tab is locked is seen as soon as it is open.
        PartOfTab("ImgWarn")->GetTransform()->SetLocalScale(Vec3(isUnlocked ? 1 : 0));
        Tab()->SetEnabled(isUnlocked);
    }

    void IconStartFly(const Vec3& destPos) {
        if (IsTab()) Guid::OnMainIconStartMove(Index());
        Fly(*gameObject(), destPos, [this] {
            SetActive(false);
            if (IsTab())
                Guid::OnMainIconMoveComplete(Index());
            else
                Guid::OnMainIconUnLockComplete(Index());
        });
    }
    template <class Then>
    void Fly(const SceneObject& what, const Vec3& destPos, Then then) {
        auto* place = what.GetTransform().Get();
        ValueTween::Path(place, {place->Position(), destPos}, flight)
            .SetEase(Ease::QuadIn)
            .OnComplete(Bind(this, then));
    }

    // Tabs make room for the one that comes.
    void OnMainIconMove(int32_t index) {
        if (index <= bag && m_iconData.IsUnLock && Index() < index)
            BannerMove(Index() == city ? index : Index() - 1);
        if (index == trophies && Index() == friends) BannerMove(trophies);
        if (index == trophies && Index() == trophies) BannerMove(market);
        if (index == market && Index() == friends) BannerMove(market);
        if (index == market && Index() == market) PartOfTab("Guid")->SetActive(false);
    }
    // Whoever taps it meanwhile, or where it was a moment ago, would open another one.
    void BannerMove(int32_t toTab) {
        constexpr float habit = 0.4f;  // seconds
        Tab()->SetEnabled(false);
        TimeModule::Instance().SetTimeout(Bind(this, [this] { Tab()->SetEnabled(m_iconData.IsUnLock); }),
                                          flight + habit);
        Fly(*Tab()->gameObject(), m_parent->GetBannerWorldPosByIndex(toTab), [] {});
    }

    void OnMainIconMoveComplete(int32_t index) {
        if (index != Index() || std::exchange(m_status, true)) return;
        ShowTab(true);
        Tab()->SetEnabled(false);
        if (index == trophies || index == market) SetPlace(index);
        if (index >= cases && index <= bag) SetPlace(m_parent->GetBannerSiblingIndex(index - 1));
        if (index == trophies) GameEvents::RedPointEvents::User_OnNewAchievementEvent();
        for (auto* part : {"Label", "Background"})
            m_fade = KXGUI::TweenAlpha::Begin(PartOfTab(part), fade, 0, 0, 1);
        m_fade->SetOnFinished(Bind(this, [this] {
            m_iconData.IsUnLock = true;
            Tab()->SetEnabled(true);
            Guid::OnMainIconUnLockComplete(Index());
        }));
    }

    GuidNewMainIconData m_iconData;
    Weak<GuidNewMainIconUILogic> m_parent;
    Weak<KXGUI::TweenRotation> m_tweenRotation = GetComponent<KXGUI::TweenRotation>();
    Weak<KXGUI::TweenAlpha> m_fade;
    bool m_status = false;  // its tab was unlocked before the player's eyes
};

void GuidNewMainIconUILogic::OnInit() {
    Guid::OnMainIcon += Bind<&GuidNewMainIconUILogic::OnMainIcon>(this);
    Guid::OnMainIconUnLock += Bind<&GuidNewMainIconUILogic::OnMainIconUnLock>(this);
}

void GuidNewMainIconUILogic::OnMainIcon(const std::vector<GuidNewMainIconData>& icons) {
    EnsureSize<GuidNewMainIconComponent>(static_cast<int>(icons.size()));
    for (size_t i = 0; i < icons.size(); ++i)
        GetChild<GuidNewMainIconComponent>(static_cast<int>(i))->SetData(icons[i], this);
}

Weak<SceneObject> GuidNewMainIconUILogic::DestinationOf(int32_t iconIndex) const {
    auto anchor = [this](int32_t tab) { return Banner(tab)->gameObject()->Find("anchor"); };
    auto inBanner = [](const char* id) {
        auto banner = FrameMgr::Instance().GetFrame(UIDefine::UI_BANNER);
        return banner && banner->Visible() ? banner->Root()->Find(id) : Weak<SceneObject>();
    };
    switch (iconIndex) {
        case cases:
        case officers:
        case bag:
            return anchor(iconIndex - 1);
        case trophies:
            return anchor(friends);
        case market:
            return anchor(trophies);
        case friends:
            return anchor(bag);
        case bagPicture:
            return Banner(bag)->gameObject();
        case coins:
            return inBanner("Panel_top/Image_coin");
        case cash:
            return inBanner("Panel_top/Image_cash");
        case back:
            return inBanner("Panel_top/Button_back");
        default:
            return {};
    }
}

// What can't fly, or is there already, is unlocked at once: the guide waits for it.
void GuidNewMainIconUILogic::OnMainIconUnLock(int32_t iconIndex) {
    auto destination = DestinationOf(iconIndex);
    auto icon = GetMainIconByIndex(iconIndex);
    if (!destination || !icon || icon->IsInPlace()) return Guid::OnMainIconUnLockComplete(iconIndex);
    icon->IconFly(destination->GetTransform()->Position());
}
Weak<GuidNewMainIconComponent> GuidNewMainIconUILogic::GetMainIconByIndex(int32_t iconIndex) const {
    for (int i = 0; i < ChildCount(); ++i)
        if (auto icon = GetChild<GuidNewMainIconComponent>(i); icon->Data().IconIndex == iconIndex)
            return icon;
    return {};
}

}  // namespace QuarinGame
