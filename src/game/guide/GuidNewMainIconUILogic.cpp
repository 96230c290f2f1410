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

// The tutorial ("Guid" in names) unlocks the tabs of the main screen one by one. Each line shows the tab bar
// after one more tab was unlocked. Tabs in brackets are locked, and show only a lock:
//     [bag] [officers] [cases] city [friends] [trophies] [market]
//     [bag] [officers] city cases [friends] [trophies] [market]
//     [bag] city cases officers [friends] [trophies] [market]
//     city cases officers bag [friends] [trophies] [market]
//     city cases officers bag friends [trophies] [market]
//     city cases officers bag trophies friends [market]
//     city cases officers bag trophies market friends
// For each new tab, an icon flies to its place in the bar. The tabs that are in the way slide outwards, over
// the lock of the new tab. Then the new tab fades in.

static constexpr float wobbleTime = 1, moveTime = 1, pauseAfterMove = 0.5f, fadeTime = 1;  // seconds

// Values of IconIndex. Those of tabs are their final places in the bar: the city has 0, the friends have 6.
using enum GuidNewMainIconData::Icon;

// The flying icon of a tab. It also locks, moves and unlocks its tab. The icons toBag, coins, diamonds and
// mail have no tab: they only fly, to the bag's tab or to the bar at the top of the screen.
class GuidNewMainIconComponent final : public GameImage {
    GuidNewMainIconData m_iconData;
    Weak<GuidNewMainIconUILogic> m_parent;
    Weak<KXGUI::TweenRotation> m_tweenRotation = GetComponent<KXGUI::TweenRotation>();
    bool m_status = false;  // the tab has begun to fade in

public:
    const GuidNewMainIconData& Data() const { return m_iconData; }
    bool IsUnlockedTab() const { return HasTab() && m_iconData.IsUnLock; }

    void SetData(const GuidNewMainIconData& data, const Weak<GuidNewMainIconUILogic>& parent) {
        m_iconData = data;
        m_parent = parent;
        m_status = false;
        SetSprite(data.IconName);
        Widget()->SetAnchoredPosition({0, 0});
        SetActive(false);  // until it flies
        if (!HasTab()) return;
        ShowTab(data.IsUnLock);
        // Each locked tab goes to the outer end of its half. As the tabs get their data in the order of
        // unlocking, this leaves the next one to unlock beside the unlocked tabs.
        int rightEnd = static_cast<int>(Tab()->gameObject()->Parent()->ChildCount());
        int outerEnd = IsOnLeft(Index()) ? 0 : rightEnd;
        SetPlace(data.IsUnLock ? Index() : outerEnd);
    }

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
    bool HasTab() const { return m_iconData.IconType == 0; }
    static bool IsOnLeft(int32_t tab) { return tab <= bag; }
    const GuidNewMainIconUILogic::Tab& Tab() const { return m_parent->TabAt(Index()); }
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
        Move(*gameObject(), destPos, [this] {
            SetActive(false);
            if (!HasTab())
                Guid::OnMainIconUnLockComplete(Index());
            else if (Index() == friends)  // This tab replaces its own lock, so no other is in the way.
                Guid::OnMainIconMoveComplete(friends);
            else
                Guid::OnMainIconStartMove(Index());
        });
    }
    template <class Then>
    void Move(const SceneObject& object, const Vec3& destPos, Then then) {
        auto* transform = object.GetTransform().Get();
        ValueTween::Path(transform, {transform->Position(), destPos}, moveTime)
            .SetEase(Ease::QuadIn)
            .OnComplete(Bind(this, then));
    }

    // The icon of the new tab has arrived. Every icon gets this event, and moves its own tab if necessary.
    void OnMainIconMove(int32_t newTab) {
        if (IsOnLeft(newTab)) {
            // All unlocked tabs slide one place to the left: the city, which is the first of them, onto the
            // new tab's lock, and each other tab to where the tab before it was.
            if (m_iconData.IsUnLock && Index() < newTab)
                BannerMove(Index() == city ? newTab : Index() - 1, newTab);
            return;
        }
        // On the right, the friends' tab slides onto the new tab's lock. The lock of the trophies slides on,
        // onto that of the market. The lock of the market is the last one, and disappears.
        if (Index() == friends) BannerMove(newTab, newTab);
        if (Index() == trophies && newTab == trophies) BannerMove(market, newTab);
        if (Index() == market && newTab == market) ShowLock(false);
    }
    // Slides this icon's tab ("banner") to where another tab is now. Then the new tab can appear.
    void BannerMove(int32_t destinationTab, int32_t newTab) {
        Move(*Tab()->gameObject(), m_parent->GetBannerWorldPosByIndex(destinationTab), [this, newTab] {
            TimeModule::Instance().SetTimeout(Bind(this, [newTab] { Guid::OnMainIconMoveComplete(newTab); }),
                                              pauseAfterMove);
        });
    }

    void OnMainIconMoveComplete(int32_t newTab) {
        // Each tab that has slid aside raises this event. Only the first event counts.
        if (newTab != Index() || std::exchange(m_status, true)) return;
        ShowTab(true);
        // The bar still has its old order, as the tabs have only slid on the screen. On the left, the new tab
        // gets the place of the tab unlocked before it; on the right, its final place.
        if (newTab != friends)
            SetPlace(IsOnLeft(newTab) ? m_parent->GetBannerSiblingIndex(newTab - 1) : newTab);
        if (newTab == trophies) GameEvents::RedPointEvents::User_OnNewAchievementEvent();  // shows its badge
        KXGUI::TweenAlpha::Begin(PartOfTab("Label"), fadeTime, /*delay=*/0, 0, 1);
        KXGUI::TweenAlpha::Begin(PartOfTab("Background"), fadeTime, /*delay=*/0, 0, 1)
            ->SetOnFinished(Bind(this, [this] {
                m_iconData.IsUnLock = true;
                Guid::OnMainIconUnLockComplete(Index());
            }));
    }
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

// The object to which an icon flies. The "anchor" in each tab marks where the next tab to unlock will appear.
Weak<SceneObject> GuidNewMainIconUILogic::DestinationOf(int32_t iconIndex) const {
    auto anchor = [this](int32_t tab) { return TabAt(tab)->gameObject()->Find("anchor"); };
    auto inTopBar = [](const char* id) {
        auto topBar = FrameMgr::Instance().GetFrame(UIDefine::UI_BANNER);
        return topBar && topBar->Visible() ? topBar->Root()->Find(id) : Weak<SceneObject>();
    };
    switch (iconIndex) {
        case cases:
        case officers:
        case bag:
            return anchor(iconIndex - 1);
        case friends:
            return anchor(bag);
        case trophies:
            return anchor(friends);
        case market:
            return anchor(trophies);
        case toBag:
            return TabAt(bag)->gameObject();
        case coins:
            return inTopBar("Panel_top/Image_coin");
        case diamonds:
            return inTopBar("Panel_top/Image_cash");
        case mail:
            return inTopBar("Panel_top/Button_back");  // the mail button, in spite of its name
        default:
            return {};
    }
}

// Always leads to OnMainIconUnLockComplete, as a step of the tutorial waits for it: at once if the icon can't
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
