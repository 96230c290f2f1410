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

static constexpr float wobbleTime = 1, flightTime = 1, pauseAfterMove = 0.5f, fadeTime = 1;  // seconds
// Values of IconIndex. The tabs come first: city, cases, officers, bag, trophies, market, friends.
using enum GuidNewMainIconData::Icon;

// The icon of a feature that the tutorial ("Guid" in names) unlocks on the main screen. It flies to where a
// new tab appears, to the existing tab of the bag, or to an item of the bar at the top.
class GuidNewMainIconComponent final : public GameImage {
public:
    const GuidNewMainIconData& Data() const { return m_iconData; }
    bool IsUnlockedTab() const { return IsTab() && m_iconData.IsUnLock; }

    void SetData(const GuidNewMainIconData& data, const Weak<GuidNewMainIconUILogic>& parent) {
        m_iconData = data;
        m_parent = parent;
        m_status = false;  // no unlock animation yet
        SetSprite(data.IconName);
        Widget()->SetAnchoredPosition({0, 0});
        SetActive(false);
        if (!IsTab()) return;
        ShowTab(data.IsUnLock);
        // Locked tabs are at both ends of the tab bar, so that the unlocked ones are in the middle.
        int rightEnd = static_cast<int>(Tab()->gameObject()->Parent()->ChildCount());
        int lockedPlace = Index() <= bag ? 0 : rightEnd;
        SetPlace(data.IsUnLock ? Index() : lockedPlace);
    }

    // The icon wobbles and flies to its place. Then other tabs make room for the new one, which fades in.
    void IconFly(const Vec3& destPos) {
        SetActive(true);
        Rotate(KXGUI::UITweener::Style::PingPong, -30, 30, 0.3f);
        TimeModule::Instance().SetTimeout(Bind(this, [this, destPos] { IconStartFly(destPos); }), wobbleTime);
    }

private:
    void OnInit() override {
        Guid::OnMainIconStartMove += Bind<&GuidNewMainIconComponent::OnMainIconMove>(this);
        Guid::OnMainIconMoveComplete += Bind<&GuidNewMainIconComponent::OnMainIconMoveComplete>(this);
    }

    int32_t Index() const { return m_iconData.IconIndex; }
    bool IsTab() const { return m_iconData.IconType == 0; }
    // "Banner" in names of functions means the tab bar, but UI_BANNER is the bar at the top.
    const GuidNewMainIconUILogic::Tab& Tab() const { return m_parent->Banner(Index()); }
    Weak<SceneObject> PartOfTab(const char* name) const { return Tab()->gameObject()->Find(name); }
    void SetPlace(int place) { Tab()->gameObject()->SetSiblingIndex(place); }

    void ShowLock(bool on) { PartOfTab("Guid")->SetActive(on); }
    void ShowTab(bool isUnlocked) {
        for (auto* part : {"Background", "Label"}) PartOfTab(part)->SetActive(isUnlocked);
        ShowLock(!isUnlocked);
        // Hide the badge only by its scale: if it is activated meanwhile, it must appear with the tab.
        PartOfTab("ImgWarn")->GetTransform()->SetLocalScale(Vec3(isUnlocked ? 1 : 0));
        Tab()->SetEnabled(isUnlocked);
    }

    void Rotate(KXGUI::UITweener::Style style, float fromDegrees, float toDegrees, float seconds) {
        m_tweenRotation->style = style;
        m_tweenRotation->from = {0, 0, fromDegrees};
        m_tweenRotation->to = {0, 0, toDegrees};
        m_tweenRotation->duration = seconds;
        m_tweenRotation->ResetAndPlayForward();
    }
    void IconStartFly(const Vec3& destPos) {
        Rotate(KXGUI::UITweener::Style::Loop, 0, 360, 0.2f);
        Fly(*gameObject(), destPos, [this] {
            SetActive(false);
            if (!IsTab())
                Guid::OnMainIconUnLockComplete(Index());
            else if (Index() == friends)  // No other tab has to make room for this one.
                Guid::OnMainIconMoveComplete(friends);
            else
                Guid::OnMainIconStartMove(Index());
        });
    }
    template <class Then>
    void Fly(const SceneObject& object, const Vec3& destPos, Then then) {
        auto* transform = object.GetTransform().Get();
        ValueTween::Path(transform, {transform->Position(), destPos}, flightTime)
            .SetEase(Ease::QuadIn)
            .OnComplete(Bind(this, then));
    }

    // Each icon gets this event, and moves its tab if the new one needs room. Locked tabs are in brackets:
    //     left:   [bag] [officers] city cases  ->  [bag] city cases officers
    //     right:  friends [trophies] [market]  ->  trophies friends [market]  ->  trophies market friends
    void OnMainIconMove(int32_t newTab) {
        // Left: the city takes the place of the new tab, and each other tab that of the one before it.
        if (newTab <= bag && m_iconData.IsUnLock && Index() < newTab)
            BannerMove(Index() == city ? newTab : Index() - 1, newTab);
        // Right: the friends take the new tab's place. Its lock moves to the market's place or is hidden.
        if ((newTab == trophies || newTab == market) && Index() == friends) BannerMove(newTab, newTab);
        if (newTab == trophies && Index() == trophies) BannerMove(market, newTab);
        if (newTab == market && Index() == market) ShowLock(false);
    }
    void BannerMove(int32_t toPlaceOfTab, int32_t newTab) {
        Fly(*Tab()->gameObject(), m_parent->GetBannerWorldPosByIndex(toPlaceOfTab), [this, newTab] {
            TimeModule::Instance().SetTimeout(Bind(this, [newTab] { Guid::OnMainIconMoveComplete(newTab); }),
                                              pauseAfterMove);
        });
    }

    void OnMainIconMoveComplete(int32_t index) {
        // Each tab that has moved aside raises this event. The first one unlocks the new tab.
        if (index != Index() || std::exchange(m_status, true)) return;
        ShowTab(true);
        if (index == trophies || index == market) SetPlace(index);
        // On the left, the unlocked tabs move up when this one leaves its locked place. So it can take the
        // old place of the last of them: [officers] city cases -> city cases officers.
        if (index >= cases && index <= bag) SetPlace(m_parent->GetBannerSiblingIndex(index - 1));
        if (index == trophies) GameEvents::RedPointEvents::User_OnNewAchievementEvent();  // shows its badge
        for (auto* part : {"Label", "Background"})
            m_fade = KXGUI::TweenAlpha::Begin(PartOfTab(part), fadeTime, 0, 0, 1);
        m_fade->SetOnFinished(Bind(this, [this] {
            m_iconData.IsUnLock = true;
            Guid::OnMainIconUnLockComplete(Index());
        }));
    }

    GuidNewMainIconData m_iconData;
    Weak<GuidNewMainIconUILogic> m_parent;
    Weak<KXGUI::TweenRotation> m_tweenRotation = GetComponent<KXGUI::TweenRotation>();
    Weak<KXGUI::TweenAlpha> m_fade;
    bool m_status = false;  // the unlock animation has begun to fade the tab in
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

// The object to which an icon flies. For a new tab, it is the "anchor" of an unlocked tab next to its place.
Weak<SceneObject> GuidNewMainIconUILogic::DestinationOf(int32_t iconIndex) const {
    auto anchor = [this](int32_t tab) { return Banner(tab)->gameObject()->Find("anchor"); };
    auto inTopBar = [](const char* id) {
        auto topBar = FrameMgr::Instance().GetFrame(UIDefine::UI_BANNER);
        return topBar && topBar->Visible() ? topBar->Root()->Find(id) : Weak<SceneObject>();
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
        case toBag:  // has no tab of its own
            return Banner(bag)->gameObject();
        case coins:
            return inTopBar("Panel_top/Image_coin");
        case diamonds:
            return inTopBar("Panel_top/Image_cash");
        case back:
            return inTopBar("Panel_top/Button_back");
        default:
            return {};
    }
}

// Always leads to OnMainIconUnLockComplete, as a step of the guide waits for it: at once if the icon can't
// fly or its tab is unlocked already.
void GuidNewMainIconUILogic::OnMainIconUnLock(int32_t iconIndex) {
    auto destination = DestinationOf(iconIndex);
    auto icon = GetMainIconByIndex(iconIndex);
    if (!destination || !icon || icon->IsUnlockedTab()) return Guid::OnMainIconUnLockComplete(iconIndex);
    icon->IconFly(destination->GetTransform()->Position());
}
Weak<GuidNewMainIconComponent> GuidNewMainIconUILogic::GetMainIconByIndex(int32_t iconIndex) const {
    for (int i = 0; i < ChildCount(); ++i)
        if (auto icon = GetChild<GuidNewMainIconComponent>(i); icon->Data().IconIndex == iconIndex)
            return icon;
    return {};
}

}  // namespace QuarinGame
