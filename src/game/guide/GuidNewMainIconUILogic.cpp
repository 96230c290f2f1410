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

// The tutorial ("Guid" in names) unlocks the tabs of the main screen one by one. Locked tabs show a lock and
// are at both ends of the tab bar, here in brackets:
//     [bag] [officers] [cases] city [friends] [trophies] [market]
// To unlock a tab, its icon flies into the bar. Then unlocked tabs slide one place outwards, over its lock,
// and the new tab fades in where they leave a gap.

static constexpr float wobbleTime = 1, moveTime = 1, pauseAfterMove = 0.5f, fadeTime = 1;  // seconds

// Values of IconIndex. The tabs come first: city, cases, officers, bag, trophies, market, friends.
using enum GuidNewMainIconData::Icon;

// The flying icon of a tab, or of an item in the bar at the top. The icon toBag flies to the bag's tab.
class GuidNewMainIconComponent final : public GameImage {
    GuidNewMainIconData m_iconData;
    Weak<GuidNewMainIconUILogic> m_parent;
    Weak<KXGUI::TweenRotation> m_tweenRotation = GetComponent<KXGUI::TweenRotation>();
    bool m_status = false;  // the new tab has begun to fade in

public:
    const GuidNewMainIconData& Data() const { return m_iconData; }
    bool IsUnlockedTab() const { return IsTab() && m_iconData.IsUnLock; }

    void SetData(const GuidNewMainIconData& data, const Weak<GuidNewMainIconUILogic>& parent) {
        m_iconData = data;
        m_parent = parent;
        m_status = false;
        SetSprite(data.IconName);
        Widget()->SetAnchoredPosition({0, 0});
        SetActive(false);  // until it flies
        if (!IsTab()) return;
        ShowTab(data.IsUnLock);
        // Tabs get their data in the order of unlocking. So the next one to unlock is the innermost.
        int rightEnd = static_cast<int>(Tab()->gameObject()->Parent()->ChildCount());
        int lockedPlace = IsOnLeft(Index()) ? 0 : rightEnd;
        SetPlace(data.IsUnLock ? Index() : lockedPlace);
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
    bool IsTab() const { return m_iconData.IconType == 0; }
    static bool IsOnLeft(int32_t tab) { return tab <= bag; }
    // "Banner" in names of functions means a tab, but UI_BANNER is the bar at the top.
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
        Move(*gameObject(), destPos, [this] {
            SetActive(false);
            if (!IsTab())
                Guid::OnMainIconUnLockComplete(Index());
            else if (Index() == friends)  // This tab replaces its lock, so no other tab has to move.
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

    // Each icon gets this event when a new tab needs room, and moves its own tab if necessary:
    //     left:   [bag] [officers] city cases  ->  [bag] city cases officers
    //     right:  friends [trophies] [market]  ->  trophies friends [market]
    void OnMainIconMove(int32_t newTab) {
        // Left: each unlocked tab slides to the one before it, and the city onto the new tab's lock.
        if (IsOnLeft(newTab) && m_iconData.IsUnLock && Index() < newTab)
            BannerMove(Index() == city ? newTab : Index() - 1, newTab);
        // Right: the friends slide onto the new tab's lock. That of the trophies makes way and slides onto
        // the market's lock; that of the market is the last one and disappears.
        if ((newTab == trophies || newTab == market) && Index() == friends) BannerMove(newTab, newTab);
        if (newTab == trophies && Index() == trophies) BannerMove(market, newTab);
        if (newTab == market && Index() == market) ShowLock(false);
    }
    void BannerMove(int32_t toPlaceOfTab, int32_t newTab) {
        Move(*Tab()->gameObject(), m_parent->GetBannerWorldPosByIndex(toPlaceOfTab), [this, newTab] {
            TimeModule::Instance().SetTimeout(Bind(this, [newTab] { Guid::OnMainIconMoveComplete(newTab); }),
                                              pauseAfterMove);
        });
    }

    void OnMainIconMoveComplete(int32_t newTab) {
        // Each tab that has moved aside raises this event. The first one unlocks the new tab.
        if (newTab != Index() || std::exchange(m_status, true)) return;
        ShowTab(true);
        // The others have only moved on the screen. In the order of the tab bar, the new tab now takes the
        // old place of its unlocked neighbour, which shifts the others, too.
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

// The object to which an icon flies. A new tab appears at the "anchor" of an unlocked neighbour.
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
        case toBag:
            return Banner(bag)->gameObject();
        case coins:
            return inTopBar("Panel_top/Image_coin");
        case diamonds:
            return inTopBar("Panel_top/Image_cash");
        case mail:
            return inTopBar("Panel_top/Button_back");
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
