#include "game/story/CartoonPanels.h"

#include <cmath>
#include <cstdio>

#include "platform/Log.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/ScreenPoints.h"
#include "ui/toolkit/LazyLoad.h"

namespace QuarinGame {

using namespace Platform;
using KXGUI::CustomTweenRotation;
using KXGUI::KXGUITools::UICamera;
using enum ENUM_CARTOON_ITEM_TYPE;

constexpr int doors = 8;
constexpr float quarter = 90;  // degrees

ENUM_ITEM_DIRECTION Turned(ENUM_ITEM_DIRECTION direction, ENUM_ROTATE_DIR sense) {
    int by = sense == ENUM_ROTATE_DIR::E_CLOCKWISE ? 3 : 1;
    return ENUM_ITEM_DIRECTION((static_cast<int>(direction) + by) % 4);
}

int CartoonWays::GetArrival(int previousExit) {
    constexpr int m_pre_exit_2_cur_entrance_dict[doors] = {6, 5, 8, 7, 2, 1, 4, 3};
    return m_pre_exit_2_cur_entrance_dict[previousExit - 1];
}
Vec2 CartoonWays::GetEdge(int place) {
    constexpr float off = 1 / 3.f;
    const Vec2 edge[doors] = {{-off, 1}, {off, 1},   {1, off},   {1, -off},
                              {off, -1}, {-off, -1}, {-1, -off}, {-1, off}};
    return edge[place - 1];
}

void CartoonWays::Add(const std::string& name, const Ref<MovingClip>& video) {
    int entrance = 0, exit = 0, length = 0;
    bool isWay = std::sscanf(name.c_str(), "%*[^-]-%*[^-]-%d-%d%n", &entrance, &exit, &length) == 2 &&
                 length == static_cast<int>(name.size()) && entrance >= 1 && entrance <= doors &&
                 exit >= C_FAIL_DOOR && exit <= C_WIN_DOOR;
    if (!isWay) return Log::Error("no way through a comic panel: ", name);
    if (!m_entrance_2_video_dict.emplace(entrance, VideoItem{exit, video}).second)
        Log::Error("a comic panel has two ways from one door: ", name);
}

int CartoonWays::GetEnterDoor(int previousExit, ENUM_ITEM_DIRECTION direction) {
    return (GetArrival(previousExit) - 1 + 2 * static_cast<int>(direction)) % doors + 1;
}
int CartoonWays::GetExitDoor(int door) const {
    if (door == C_FAIL_DOOR || door == C_WIN_DOOR) return door;
    return (door - 1 + doors - 2 * static_cast<int>(direction)) % doors + 1;
}

int CartoonWays::GetWayIn() const {
    return m_entrance_2_video_dict.empty() ? 0 : GetExitDoor(m_entrance_2_video_dict.begin()->first);
}

std::optional<CartoonWays::VideoItem> CartoonWays::GetVideo(int previousExit) const {
    auto found = m_entrance_2_video_dict.find(GetEnterDoor(previousExit, direction));
    if (found == m_entrance_2_video_dict.end()) return {};
    return VideoItem{GetExitDoor(found->second.m_exit), found->second.m_video};
}

bool CartoonWays::CanFollow(const CartoonWays& before, ENUM_ITEM_DIRECTION turned) const {
    for (auto& [entrance, way] : before.m_entrance_2_video_dict) {
        int place = before.GetExitDoor(way.m_exit);
        // Nobody goes on to the left.
        if (place >= 1 && place <= 6 && m_entrance_2_video_dict.contains(GetEnterDoor(place, turned)))
            return true;
    }
    return false;
}

void CartoonTemplate::VisitFields(FieldVisitor& fields) {
    fields("m_min_width", m_min_width);
    fields("m_min_height", m_min_height);
}
REGISTER_COMPONENT(CartoonTemplate)
void CartoonFixed::VisitFields(FieldVisitor& fields) { fields("m_item_type", m_item_type); }
REGISTER_COMPONENT(CartoonFixed)

void CartoonFixedView::OnInit() {
    if (auto panel = GetComponent<CartoonFixed>()) m_item_type = panel->m_item_type;
    auto size = m_player->GetRect()->Size() * 2.f;  // as sharp as other pictures
    m_player->target = Platform::Make<RenderTexture>(static_cast<int>(size.x), static_cast<int>(size.y));
    m_player->playOnAwake = false;
    m_player->onEnd = Bind(this, [this] { OnVideoFinished(m_cur_exit); });
    GetComponent<RawImage>()->SetTexture(m_player->target);
    if (m_item_type == E_SQUARE_FIXED) return;

    AddDragStartCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2& pointer) {
        for (auto& tween : gameObject()->GetAll<CustomTweenRotation>()) tween->SetEnabled(false);
        m_grip = Widget()->AnchoredPosition() - PointerOnBoard(pointer);
        m_refused = 0;
        m_hasTurned = false;
        Home_index = Item_index;
        gameObject()->SetSiblingIndex(static_cast<int>(gameObject()->Parent()->ChildCount()));
    }));
    AddDragCallBack(Bind(this, [this](Weak<SceneObject>, const Vec2& delta, const Vec2& pointer) {
        m_item_type == E_SQUARE_DRAG ? Move(pointer) : Turn(delta, pointer);
    }));
    AddDragEndCallBack(Bind(this, [this] { m_item_type == E_SQUARE_DRAG ? DragMoveEnd() : GoBack(); }));
    if (m_item_type == E_SQUARE_ROTATE) AddClickCallBack(Bind(this, [this] { OnPuzzled(); }));
}
void CartoonFixedView::OnDispose() {
    m_player->SetClip({});
    m_player->target = {};
}

void CartoonFixedView::Reset(const CartoonWays& newWays, const Ref<MovingClip>& firstClip) {
    ways = newWays;
    m_first = firstClip;
    direction = ENUM_ITEM_DIRECTION::E_LEFT;
    for (auto& tween : gameObject()->GetAll<CustomTweenRotation>()) tween->SetEnabled(false);
    gameObject()->GetTransform()->SetLocalRotation(noRotation);
    Rewind();
}
void CartoonFixedView::Rewind() {
    m_player->SetClip(m_first);
    m_player->Pause();
}

bool CartoonFixedView::Play(int previousExit) {
    auto way = ways.GetVideo(previousExit);
    if (!way) return false;
    m_cur_exit = way->m_exit;
    m_player->SetClip(way->m_video);
    m_player->Play();
    return true;
}

Vec2 CartoonFixedView::PointerOnBoard(const Vec2& pointer) const {
    auto board = gameObject()->Parent()->GetRect();
    return ScreenToLocalOnRect(*board, pointer, UICamera.Get()).value_or(Vec2(0));
}

void CartoonFixedView::Move(const Vec2& pointer) {
    Widget()->SetAnchoredPosition(PointerOnBoard(pointer) + m_grip);
    Dragging();
}

void CartoonFixedView::Turn(const Vec2& delta, const Vec2& pointer) {
    auto middle = Widget()->AnchoredPosition();
    auto from = PointerOnBoard(pointer - delta) - middle, to = PointerOnBoard(pointer) - middle;
    float step = glm::degrees(std::atan2(from.x * to.y - from.y * to.x, glm::dot(from, to)));
    step = std::clamp(step, -quarter / 2, quarter / 2);  // no quarter is passed over
    auto sense = step < 0 ? ENUM_ROTATE_DIR::E_CLOCKWISE : ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE;
    float offset = std::remainder(Angle() + step - quarter * static_cast<float>(direction), 360.f);
    // Where it can't go on, it can still go back.
    if (!IsCanDrag(sense) && offset * step > 0) return Resist(step);
    gameObject()->GetTransform()->SetLocalEuler({0, 0, Angle() + step});
    if (std::abs(offset) <= quarter / 2) return;
    direction = Turned(direction, sense);
    m_hasTurned = true;
    // What is drawn on a long panel reads the same in each direction.
    if (m_item_type == E_SQUARE_ROTATE) ways.direction = direction;
    DirChanged();
}

// A hand that only trembles is no question, nor one that has turned it and goes on.
void CartoonFixedView::Resist(float step) {
    constexpr float meant = 20;
    bool wasMeant = std::abs(m_refused) >= meant;
    m_refused += step;
    if (!wasMeant && !m_hasTurned && std::abs(m_refused) >= meant) OnPuzzled();
}

void CartoonFixedView::GoBack() {
    CustomTweenRotation::Begin(gameObject(), 0.5f, Vec3(0, 0, quarter * static_cast<float>(direction)));
}

}  // namespace QuarinGame
