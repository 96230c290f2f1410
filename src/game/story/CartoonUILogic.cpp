#include <algorithm>
#include <deque>
#include <optional>

#include "client/services/BaseViewComponet.h"
#include "client/services/GameCustomAudioKey.h"
#include "client/services/LocalizeModule.h"
#include "config/tables/SceneTables.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "events/UIEvent.h"
#include "events/game/NetWorkEvents.h"
#include "game/common/TimedGames.h"
#include "game/story/CartoonDataManager.h"
#include "game/story/CartoonViews.h"
#include "net/Replies.h"
#include "platform/Log.h"
#include "ui/toolkit/LazyLoad.h"
#include "ui/windows/Mount.h"
#include "ui/windows/UIDefine.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;
using Platform::Object;
using Platform::Ref;
using Platform::VideoClip;

namespace {

// Comic 30001 has the pages 1 and 2, comic 30002 the next two, and so on.
constexpr int64_t firstComic = 30001, pagesPerComic = 2;

// Page 1 is level 1001, or 2001 if it has a long panel.
int64_t LevelOfPage(int64_t page) {
    constexpr int64_t ordinary = 1000, withLongPanel = 2000;  // Each of these groups has its own template.
    return page + (CartoonDataManager::Instance().GetData(withLongPanel + page) ? withLongPanel : ordinary);
}

class CartoonUILogic;

// The board of a comic puzzle, a grid of cells with panels. The player swaps and turns panels, then starts a
// figure that walks through them, row by row. Each panel has a video clip for each way in which the figure
// can enter it, and plays the one that begins where the figure left the previous panel. The walk ends at a
// panel without such a clip. The level is completed when the figure reaches the end of the last panel.
class CartoonUI final : public BaseViewComponet<CartoonUILogic> {
public:
    void Refresh(int64_t level) {  // loads a level
        m_level_id = level;
        m_record = CartoonDataManager::Instance().GetData(level);
        if (!m_record) return DebugUtil::LogError("no comic puzzle: ", level);
        m_isRequestingAssets = true;
        auto levelGroup = level / 1000 * 1000;  // The levels 1000 to 1999 share the template "cartoon-1000".
        m_templateAsset.Request("cartoon-" + std::to_string(levelGroup) + ".prefab");
        size_t count = 0;
        for (auto& clipNames : m_record->M_cartoons)  // of one panel
            for (auto& name : clipNames) {
                if (count == m_all_clips.size()) m_all_clips.emplace_back(this);
                m_all_clips[count++].asset.Request(name + ".mp4");
            }
        for (size_t i = count; i < m_all_clips.size(); ++i) m_all_clips[i].asset.Release();
        m_clipCount = count;
        m_isRequestingAssets = false;
        ClipLoadFinished();
    }

    // Plays the clips from the first panel on.
    void PlayVideo() {
        if (m_cells.empty()) return;
        ResetHintsAndButtons();
        for (auto& panel : m_cartoon_views) panel->Rewind();
        m_played_views.clear();
        SetPlaying(true);
        // Stands for the exit of a previous panel, which the first panel doesn't have.
        PlayNext(CartoonFixed::C_DEFAULT_ENTER_DOOR);
    }

private:
    void GameFinished();                 // continues with the next level
    void ShowInfo(const char* textKey);  // shows an instruction below the board
    void SetPlaying(bool isPlaying);     // hides the play button and the turn arrows meanwhile

    void OnHide() override {
        for (auto& panel : m_cartoon_views) panel->Stop();
    }
    void OnDispose() override {
        m_templateAsset.Release();
        for (auto& clip : m_all_clips) clip.asset.Release();
    }

    void OnTemplateLoaded(const Ref<Object>& asset) {
        m_cells.clear();
        m_turnableSquares.clear();
        m_longPanels.clear();
        for (auto& panel : std::exchange(m_cartoon_views, {})) DisposeChild(panel);
        auto comic = Mount(asset, *this);
        m_cartoonTemplate = comic ? comic->GetBelow<CartoonTemplate>() : nullptr;
        if (!m_cartoonTemplate) return;
        m_play_rect = comic->Find("Play_Rect");
        for (auto& object : std::vector(m_play_rect->Children())) {
            m_cartoon_views.push_back(MakeView(object));
            m_cartoon_views.back()->OnVideoFinished = Bind<&CartoonUI::PlayNext>(this);
        }
        ClipLoadFinished();
    }

    Weak<CartoonFixedView> MakeView(const Weak<SceneObject>& panel) {
        switch (panel->Get<CartoonFixed>()->m_item_type) {
            case ENUM_CARTOON_ITEM_TYPE::E_SQUARE_FIXED:
                return Make<CartoonFixedView>(panel);
            case ENUM_CARTOON_ITEM_TYPE::E_SQUARE_DRAG:
                return ConnectCallbacks(Make<CartoonDragView>(panel));
            case ENUM_CARTOON_ITEM_TYPE::E_SQUARE_ROTATE:
                return ConnectCallbacks(Make<CartoonSquareRotateView>(panel));
            case ENUM_CARTOON_ITEM_TYPE::E_LONGRECT_ROTATE:
                return ConnectCallbacks(Make<CartoonLongRotateView>(panel));
        }
        throw std::runtime_error("unknown type of a comic panel");
    }
    Weak<CartoonFixedView> ConnectCallbacks(const Weak<CartoonDragView>& panel) {
        panel->Dragging = Bind(this, [=, this] { OnPanelDragged(*panel); });
        panel->DragMoveEnd = Bind(this, [=, this] { OnPanelDropped(*panel); });
        return panel;
    }
    Weak<CartoonFixedView> ConnectCallbacks(const Weak<CartoonSquareRotateView>& panel) {
        panel->IsCanDrag =
            Bind(this, [=, this](ENUM_ROTATE_DIR rotation) { return CanTurnAround(*panel, rotation); });
        panel->OnDragging = Bind<&CartoonUI::ResetHintsAndButtons>(this);
        panel->OnTurnRefused = Bind(this, [=, this] { ExplainTurning(*panel); });
        panel->AddClickCallBack(Bind(this, [=, this] { ExplainTurning(*panel); }));
        m_turnableSquares.push_back(panel);
        return panel;
    }
    Weak<CartoonFixedView> ConnectCallbacks(const Weak<CartoonLongRotateView>& panel) {
        panel->IsCanDrag =
            Bind(this, [=, this](ENUM_ROTATE_DIR rotation) { return CanDrag(*panel, rotation); });
        panel->OnDragging = Bind(this, [=, this] { OnLongPanelTurned(*panel); });
        panel->AddClickCallBack(Bind(this, [this] { ShowHowToSwing(); }));
        m_longPanels.push_back(panel);
        return panel;
    }

    // Called when a clip or the template has loaded. Fills the board once all of them have.
    void ClipLoadFinished() {
        ResetHintsAndButtons();
        if (m_isRequestingAssets || !m_cartoonTemplate || !m_record) return;
        for (size_t i = 0; i < m_clipCount; ++i)
            if (!m_all_clips[i].clip) return;  // still loading
        m_cells.clear();
        if (m_cartoon_views.size() != m_record->M_cartoons.size())
            return DebugUtil::LogError("comic puzzle ", m_level_id, " has clips for ",
                                       m_record->M_cartoons.size(), " panels, its template has ",
                                       m_cartoon_views.size());
        if (!InitCartoonItemAnchorPosition())
            return DebugUtil::LogError("comic puzzle ", m_level_id,
                                       ": the size of Play_Rect is no multiple of the cell size");
        InitCartoonItemPosition();
    }
    // Gives each panel its clips, and puts the panels on the free cells in order.
    void InitCartoonItemPosition() {
        size_t clip = 0;
        for (size_t i = 0; i < m_cartoon_views.size(); ++i) {
            auto model = m_cartoon_views[i]->m_model;
            model->Init();
            for (auto& name : m_record->M_cartoons[i]) model->Add(name, m_all_clips[clip++].clip);
            m_cartoon_views[i]->Reset();
            auto freeCell = std::find(m_cells.begin(), m_cells.end(), Weak<CartoonFixedView>());
            if (freeCell == m_cells.end() ||
                !ChangeAnchorPos(*m_cartoon_views[i], static_cast<int>(freeCell - m_cells.begin()))) {
                m_cells.clear();
                return DebugUtil::LogError("comic puzzle ", m_level_id, " has no room for panel ", i + 1);
            }
        }
        if (!ShowHowToSwing()) ShowHowToSwap();
    }

    // Creates the empty cells. False if they don't fill the board exactly.
    bool InitCartoonItemAnchorPosition() {
        auto board = m_play_rect->GetRect()->Size(), cell = m_cartoonTemplate->Cell();
        m_columns = static_cast<int>(board.x / cell.x);
        m_rows = static_cast<int>(board.y / cell.y);
        if (!Platform::Near(board, cell * Vec2(m_columns, m_rows))) return false;
        m_cells.resize(static_cast<size_t>(m_columns) * m_rows);
        return true;
    }

    Vec2 CentreOfCell(int cell) const {
        auto size = m_cartoonTemplate->Cell();
        return {(static_cast<float>(cell % m_columns) - static_cast<float>(m_columns - 1) / 2) * size.x,
                (static_cast<float>(m_rows - 1) / 2 - static_cast<float>(cell / m_columns)) * size.y};
    }
    // Moves a panel to a cell. False if it doesn't fit there.
    bool ChangeAnchorPos(CartoonFixedView& panel, int cell) {
        auto covered = panel.SetAnchorPosAndReturnOccupyIndex(CentreOfCell(cell), cell, m_columns, m_rows);
        for (int index : covered) m_cells[index] = &panel;
        return !covered.empty();
    }
    // Whether the panel on the cell can be swapped. False for cell -1, which means "outside the board".
    bool CanBeExchanged(int cell) const { return cell >= 0 && m_cells[cell]->CanBeExchanged(); }

    // The dragged panel swaps cells with each panel that it passes. The other panel moves at once. The
    // dragged one follows the pointer until it is dropped.
    void OnPanelDragged(CartoonDragView& panel) {
        ResetHintsAndButtons();
        int cell = GetNearestNeighbour(panel);
        if (cell < 0) return;
        ChangeAnchorPos(*m_cells[cell], panel.Item_index);
        m_cells[cell] = &panel;
        panel.Item_index = cell;
    }
    // The cell that contains the centre of the dragged panel. -1 if that is still the panel's own cell, or if
    // the panel there can't be swapped.
    int GetNearestNeighbour(const CartoonDragView& panel) const {
        auto position = panel.Widget()->AnchoredPosition(), halfCell = m_cartoonTemplate->Cell() / 2.f;
        for (int cell = 0; cell < static_cast<int>(m_cells.size()); ++cell) {
            auto distance = glm::abs(position - CentreOfCell(cell));
            if (distance.x < halfCell.x && distance.y < halfCell.y && cell != panel.Item_index &&
                CanBeExchanged(cell))
                return cell;
        }
        return -1;
    }
    void OnPanelDropped(CartoonDragView& panel) {
        if (m_cells.empty()) return;  // The level is still loading.
        ChangeAnchorPos(panel, panel.Item_index);
        ShowHowToTurnNextPanel();
    }

    // A square panel can only be turned to directions in which a clip of the previous panel leads into it.
    bool CanTurnAround(const CartoonSquareRotateView& panel, ENUM_ROTATE_DIR rotation) const {
        return IsDirectionAllowed(panel, TurnedByQuarter(panel.direction, rotation));
    }
    // Whether a clip of the previous panel would lead into this panel if this panel had the given direction.
    bool IsDirectionAllowed(const CartoonSquareRotateView& panel, ENUM_ITEM_DIRECTION direction) const {
        int previous = panel.Item_index - 1;
        // Cell 0 has no previous panel, and the panel on cell 1 may have any direction.
        if (previous <= 0) return true;
        return panel.m_model->CanFollow(*m_cells[previous]->m_model, direction);
    }

    // Empty if the panel's direction is allowed already, or if no quarter turn leads to an allowed one.
    std::optional<ENUM_ROTATE_DIR> FindNeededTurn(const CartoonSquareRotateView& panel) const {
        if (m_cells.empty() || IsDirectionAllowed(panel, panel.direction)) return {};
        for (auto rotation : {ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE, ENUM_ROTATE_DIR::E_CLOCKWISE})
            if (CanTurnAround(panel, rotation)) return rotation;
        return {};
    }

    // Shows the player what to drag, by a picture of a hand that moves between two points.
    void ShowHandMoving(const Vec2& from, const Vec2& to) {
        auto animation = m_hand->gameObject()->Get<KXGUI::TweenPosition>();
        animation->from = Vec3(from, 0);
        animation->to = Vec3(to, 0);
        PutOnTop(m_hand);
    }
    void ShowHowToSwap() {
        std::vector<Vec2> centres;
        for (auto& panel : m_cartoon_views)
            if (panel->CanBeExchanged()) centres.push_back(CentreOfCell(panel->Item_index));
        if (centres.size() >= 2) ShowHandMoving(centres[0], centres[1]);
    }
    // False if the panel needn't or can't be turned.
    bool ShowHowToTurn(const CartoonSquareRotateView& panel) {
        auto rotation = FindNeededTurn(panel);
        if (!rotation) return false;
        constexpr float radius = 50;
        auto centre = CentreOfCell(panel.Item_index);
        float y = *rotation == ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE ? radius : -radius;
        ShowHandMoving(centre + Vec2(radius, 0), centre + Vec2(0, y));
        return true;
    }
    void ShowHowToTurnNextPanel() {
        for (auto& panel : m_turnableSquares)
            if (ShowHowToTurn(*panel)) return;
    }
    // Shows how to turn the panel, or why it can't be turned.
    void ExplainTurning(const CartoonSquareRotateView& panel) {
        if (m_cells.empty()) return;
        ResetHintsAndButtons();
        if (ShowHowToTurn(panel)) return ShowInfo("comic.puzzle.turn");
        if (IsDirectionAllowed(panel, panel.direction)) return ShowInfo("comic.puzzle.fits");
        ShowHowToSwap();  // No turn is possible until there is another panel on the previous cell.
        ShowInfo("comic.puzzle.early");
    }

    // A long panel covers two cells: Item_index, about which it turns, and Tail_index. Returns the neighbour
    // of Item_index in the given direction, or -1 if that is outside the board.
    int NeighbourOf(const CartoonLongRotateView& panel, ENUM_ITEM_DIRECTION direction) const {
        int column = panel.Item_index % m_columns, row = panel.Item_index / m_columns;
        if (direction == ENUM_ITEM_DIRECTION::E_LEFT) --column;
        if (direction == ENUM_ITEM_DIRECTION::E_RIGHT) ++column;
        if (direction == ENUM_ITEM_DIRECTION::E_UP) --row;
        if (direction == ENUM_ITEM_DIRECTION::E_DOWN) ++row;
        bool isInside = column >= 0 && column < m_columns && row >= 0 && row < m_rows;
        return isInside ? row * m_columns + column : -1;
    }
    // A long panel can only be turned onto a cell whose panel can be swapped.
    bool CanDrag(const CartoonLongRotateView& panel, ENUM_ROTATE_DIR rotation) const {
        if (m_cells.empty()) return false;  // The level is still loading.
        return CanBeExchanged(NeighbourOf(panel, TurnedByQuarter(panel.direction, rotation)));
    }
    // Shows the next quarter turn of a long panel whose picture isn't upright yet. False if there is none.
    bool ShowHowToSwing() {
        for (auto& panel : m_longPanels)
            for (auto rotation : {ENUM_ROTATE_DIR::E_CLOCKWISE, ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE}) {
                if (panel->direction == ENUM_ITEM_DIRECTION::E_LEFT || !CanDrag(*panel, rotation)) continue;
                int cell = NeighbourOf(*panel, TurnedByQuarter(panel->direction, rotation));
                ShowHandMoving(CentreOfCell(panel->Tail_index), CentreOfCell(cell));
                return true;
            }
        return false;
    }
    // When a long panel turns onto a new cell, the panel there moves to the cell that has become free.
    void OnLongPanelTurned(CartoonLongRotateView& panel) {
        ResetHintsAndButtons();
        int cell = NeighbourOf(panel, panel.direction);
        ChangeAnchorPos(*m_cells[cell], panel.Tail_index);
        panel.Tail_index = cell;
        m_cells[cell] = &panel;
    }

    // Plays the first panel that hasn't been played yet. exitSlot tells where the figure left the previous
    // panel: 1 to 8 are points on its edge, C_FAIL_DOOR and C_WIN_DOOR end the walk.
    void PlayNext(int exitSlot) {
        if (exitSlot == CartoonFixed::C_FAIL_DOOR) return SetPlaying(false);
        if (exitSlot == CartoonFixed::C_WIN_DOOR) return GameFinished();
        for (size_t cell = 0; cell < m_cells.size(); ++cell) {
            auto& panel = m_cells[cell];
            if (std::find(m_played_views.begin(), m_played_views.end(), panel) != m_played_views.end())
                continue;
            m_played_views.push_back(panel);
            if (!panel->Play(exitSlot)) ShowDeadEnd(static_cast<int>(cell), exitSlot);
            return;
        }
    }

    // Shows why no clip of the panel on this cell can continue the previous clip: a cross marks the slot to
    // which the previous clip leads, and an arrow marks a slot where a clip of this panel begins.
    void ShowDeadEnd(int cell, int previousExitSlot) {
        SetPlaying(false);
        EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::error, {});
        auto showAt = [&](const Weak<GameUIComponent>& sign, int slot) {
            if (slot == 0) return;  // The panel has no clips.

            constexpr float distance = 0.78f;  // from the centre; the edge is at 1
            sign->Widget()->SetAnchoredPosition(CentreOfCell(cell) + CartoonFixed::GetSlotPosition(slot) *
                                                                         m_cartoonTemplate->Cell() / 2.f *
                                                                         distance);
            PutOnTop(sign);
        };
        int entranceSlot = m_cells[static_cast<size_t>(cell)]->m_model->AnyEntranceSlot();
        showAt(m_no_way, CartoonFixed::EntranceSlotAfter(previousExitSlot));
        // A long panel must be upright first. Until then, an arrow could point beside the trail in its
        // picture, because its doors don't turn with it.
        if (!ShowHowToSwing()) showAt(m_way_in, entranceSlot);
        // Turns the arrow, whose picture points to the right, so that it points into the panel. Each side of
        // the panel has two slots, clockwise from the top.
        int side = (entranceSlot + 1) / 2;  // 1 is the top, 4 the left
        m_way_in->gameObject()->GetTransform()->SetLocalEuler({0, 0, -90.f * static_cast<float>(side)});
    }
    void PutOnTop(const Weak<GameUIComponent>& sign) {
        sign->gameObject()->SetSiblingIndex(static_cast<int>(gameObject()->ChildCount()));
        sign->SetVisible(true);
    }
    // Hides the signs, and shows the play button, the turn arrows and the standard instruction.
    void ResetHintsAndButtons() {
        for (auto& sign : {m_no_way, m_way_in, m_hand}) sign->SetActive(false);
        SetPlaying(false);
        ShowInfo(m_longPanels.empty() ? "comic.puzzle.info" : "comic.puzzle.swing");
    }

    // A video clip and its request. clip is null until it has loaded.
    struct Clip {
        explicit Clip(CartoonUI* owner)
            : asset(Bind(owner, [this, owner](const Ref<Object>& object) {
                  clip = dynamic_cast<VideoClip*>(object.Get());
                  if (clip) owner->ClipLoadFinished();
              })) {}
        KXGUI::LazyAsset asset;
        Ref<VideoClip> clip;
    };
    // The clips of all panels, in the order of the panels. Unused ones are kept for later levels.
    std::deque<Clip> m_all_clips;
    size_t m_clipCount = 0;  // number of clips that this level uses
    KXGUI::LazyAsset m_templateAsset{Bind<&CartoonUI::OnTemplateLoaded>(this)};
    CartoonDataManager::Record m_record;
    int64_t m_level_id = 0;
    bool m_isRequestingAssets = false;  // true while Refresh() requests assets; some may load at once

    Weak<GameUIComponent> m_no_way = Make<GameUIComponent>("no_way"),  // a cross
        m_way_in = Make<GameUIComponent>("way_in"),                    // an arrow
        m_hand = Make<GameUIComponent>("hand");
    Weak<CartoonTemplate> m_cartoonTemplate;              // component of the loaded template; null until then
    Weak<SceneObject> m_play_rect;                        // parent of the panels; has the size of the board
    std::vector<Weak<CartoonFixedView>> m_cartoon_views;  // all panels
    std::vector<Weak<CartoonFixedView>> m_played_views;   // panels whose clips were played since PlayVideo()
    std::vector<Weak<CartoonSquareRotateView>> m_turnableSquares;
    std::vector<Weak<CartoonLongRotateView>> m_longPanels;
    // The panel on each cell, row by row from the top. A long panel is on two cells. Empty until the level
    // has loaded.
    std::vector<Weak<CartoonFixedView>> m_cells;
    int m_columns = 0, m_rows = 0;
};

// The window of comic puzzles. The parameter is the id of a comic, by default the first. The player solves
// all levels of the comic, then gets one reward.
class CartoonUILogic final : public BaseViewComponetLogic {
public:
    // Shows the next level. After the last one, requests the reward.
    void ContinueWithNextLevel() {
        if (m_levels.empty()) return RequestReward();
        int64_t level = m_levels.front();
        m_levels.pop_front();
        m_view->Refresh(level);
    }
    void ShowInfo(const char* textKey) { m_info->SetText(LocalizeModule::GetString(textKey)); }
    // Hides the button: a second tap would start again from the first panel.
    void SetPlaying(bool isPlaying) { m_play_btn->SetVisible(!isPlaying); }

private:
    void OnInit() override {
        SetCloseBtnID("Button_close");
        m_play_btn->AddClickCallBack(Bind(this, [this] { m_view->PlayVideo(); }));
    }
    void OnShow(const Value& comic) override {
        Replies::ListenWhileShown<&CartoonUILogic::OnReward>(this);
        WhileShown(GameEvents::NetWorkEvents::OnReconnected,
                   Bind(this, [this](const std::set<int32_t>& lostRequests) {
                       if (Replies::HasAny<CSCartoonRewardRequest>(lostRequests)) RequestReward();
                   }));
        ChooseComic(comic.IsNone() ? firstComic : comic.Integer());
        ContinueWithNextLevel();
    }
    // A comic without pages of its own shows those of the first comic.
    void ChooseComic(int64_t id) {
        if (auto* row = ConfCartoonScene::Get(id)) m_title->SetText(LocalizeModule::GetString(row->name));
        int64_t page = 1 + pagesPerComic * (id - firstComic);
        if (!CartoonDataManager::Instance().GetData(LevelOfPage(page))) page = 1;
        m_levels = {LevelOfPage(page), LevelOfPage(page + 1)};
    }
    void RequestReward() { OnScRequest(std::make_shared<CSCartoonRewardRequest>()); }
    void OnReward(const std::shared_ptr<const SCCartoonRewardReqsponse>& reply) {
        CloseFrame();
        auto result = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_CARTOON, reply);
        EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_WIN, .Param = result});
    }

    Weak<CartoonUI> m_view = Make<CartoonUI>("Comic");
    Weak<GameLabel> m_title = Make<GameLabel>("title:Text"), m_info = Make<GameLabel>("info");
    Weak<GameButton> m_play_btn = Make<GameButton>("Button");
    std::deque<int64_t> m_levels;  // the levels after the current one
};
void CartoonUI::GameFinished() { CurViewLogic()->ContinueWithNextLevel(); }
void CartoonUI::ShowInfo(const char* textKey) { CurViewLogic()->ShowInfo(textKey); }
void CartoonUI::SetPlaying(bool isPlaying) {
    for (auto& panel : m_cartoon_views)
        if (auto arrows = panel->gameObject()->Find("turn")) arrows->SetActive(!isPlaying);
    CurViewLogic()->SetPlaying(isPlaying);
}

// The last argument creates a sample parameter, for the test that opens every window.
REGISTER_WINDOW(CartoonUILogic, "UI_Cartoon.prefab", [] { return Value(firstComic); })

}  // namespace
}  // namespace QuarinGame
