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

class CartoonUILogic;

// The board of a comic puzzle. The player swaps and turns panels until the clip of each panel leads into the
// next one. The run through all panels, from the first to the last, ends the level.
class CartoonUI final : public BaseViewComponet<CartoonUILogic> {
public:
    void Refresh(int64_t level) {
        m_level_id = level;
        m_record = CartoonDataManager::Instance().GetData(level);
        if (!m_record) return DebugUtil::LogError("no comic puzzle: ", level);
        m_isLoading = true;
        m_template.Request("cartoon-" + std::to_string(level / 1000 * 1000) + ".prefab");
        size_t count = 0;
        for (auto& panel : m_record->M_cartoons)
            for (auto& name : panel) {
                if (count == m_all_clips.size()) m_all_clips.emplace_back(this);
                m_all_clips[count++].asset.Request(name + ".mp4");
            }
        for (size_t i = count; i < m_all_clips.size(); ++i) m_all_clips[i].asset.Release();
        m_clipCount = count;
        m_isLoading = false;
        ClipLoadFinished();
    }

    // Each run begins at the first panel.
    void PlayVideo() {
        if (m_cells.empty()) return;
        HideSigns();
        for (auto& panel : m_cartoon_views) panel->Rewind();
        m_played_views.clear();
        SetRunning(true);
        PlayNext(CartoonFixed::C_DEFAULT_ENTER_DOOR);
    }

private:
    void GameFinished();
    void ShowInfo(const char* text);  // Shows an instruction; the parameter is a language key.
    void SetRunning(bool isRunning);

    void OnHide() override {
        for (auto& panel : m_cartoon_views) panel->Stop();
    }
    void OnDispose() override {
        m_template.Release();
        for (auto& clip : m_all_clips) clip.asset.Release();
    }

    void OnTemplate(const Ref<Object>& asset) {
        m_cells.clear();
        m_turnable.clear();
        for (auto& panel : std::exchange(m_cartoon_views, {})) DisposeChild(panel);
        auto comic = Mount(asset, *this);
        m_cartoon = comic ? comic->GetBelow<CartoonTemplate>() : nullptr;
        if (!m_cartoon) return;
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
                return Prepare(Make<CartoonDragView>(panel));
            case ENUM_CARTOON_ITEM_TYPE::E_SQUARE_ROTATE:
                return Prepare(Make<CartoonSquareRotateView>(panel));
            case ENUM_CARTOON_ITEM_TYPE::E_LONGRECT_ROTATE:
                return Prepare(Make<CartoonLongRotateView>(panel));
        }
        throw std::runtime_error("unknown type of a comic panel");
    }
    Weak<CartoonFixedView> Prepare(const Weak<CartoonDragView>& panel) {
        panel->Dragging = Bind(this, [=, this] { Moving(*panel); });
        panel->DragMoveEnd = Bind(this, [=, this] { MoveEnd(*panel); });
        return panel;
    }
    Weak<CartoonFixedView> Prepare(const Weak<CartoonSquareRotateView>& panel) {
        panel->IsCanDrag =
            Bind(this, [=, this](ENUM_ROTATE_DIR sense) { return CanTurnAround(*panel, sense); });
        panel->OnDragging = Bind<&CartoonUI::HideSigns>(this);
        panel->OnTurnRefused = Bind(this, [=, this] { Explain(*panel); });
        panel->AddClickCallBack(Bind(this, [=, this] { Explain(*panel); }));
        m_turnable.push_back(panel);
        return panel;
    }
    Weak<CartoonFixedView> Prepare(const Weak<CartoonLongRotateView>& panel) {
        panel->IsCanDrag = Bind(this, [=, this](ENUM_ROTATE_DIR sense) { return CanDrag(*panel, sense); });
        panel->OnDragging = Bind(this, [=, this] { Dragging(*panel); });
        return panel;
    }

    void ClipLoadFinished() {
        HideSigns();
        if (m_isLoading || !m_cartoon || !m_record) return;
        for (size_t i = 0; i < m_clipCount; ++i)
            if (!m_all_clips[i].clip) return;  // it is still to come
        m_cells.clear();
        if (m_cartoon_views.size() != m_record->M_cartoons.size())
            return DebugUtil::LogError("comic puzzle ", m_level_id, " has clips for ",
                                       m_record->M_cartoons.size(), " panels, its template has ",
                                       m_cartoon_views.size());
        if (!InitCartoonItemAnchorPosition())
            return DebugUtil::LogError("comic puzzle ", m_level_id, " is not made of whole cells");
        InitCartoonItemPosition();
    }
    void InitCartoonItemPosition() {
        size_t clip = 0;
        for (size_t i = 0; i < m_cartoon_views.size(); ++i) {
            auto model = m_cartoon_views[i]->m_model;
            model->Init();
            for (auto& name : m_record->M_cartoons[i]) model->Add(name, m_all_clips[clip++].clip);
            m_cartoon_views[i]->Reset();
            auto free = std::find(m_cells.begin(), m_cells.end(), Weak<CartoonFixedView>());
            if (free == m_cells.end() ||
                !ChangeAnchorPos(*m_cartoon_views[i], static_cast<int>(free - m_cells.begin()))) {
                m_cells.clear();
                return DebugUtil::LogError("comic puzzle ", m_level_id, " has no room for panel ", i + 1);
            }
        }
        ShowSwap();
    }

    bool InitCartoonItemAnchorPosition() {
        auto whole = m_play_rect->GetRect()->Size(), cell = m_cartoon->Cell();
        m_columns = static_cast<int>(whole.x / cell.x);
        m_rows = static_cast<int>(whole.y / cell.y);
        if (!Platform::Near(whole, cell * Vec2(m_columns, m_rows))) return false;
        m_cells.resize(static_cast<size_t>(m_columns) * m_rows);
        return true;
    }

    Vec2 PlaceOf(int cell) const {
        auto size = m_cartoon->Cell();
        return {(static_cast<float>(cell % m_columns) - static_cast<float>(m_columns - 1) / 2) * size.x,
                (static_cast<float>(m_rows - 1) / 2 - static_cast<float>(cell / m_columns)) * size.y};
    }
    bool ChangeAnchorPos(CartoonFixedView& panel, int cell) {
        auto covered = panel.SetAnchorPosAndReturnOccupyIndex(PlaceOf(cell), cell, m_columns);
        for (int index : covered) m_cells[index] = &panel;
        return !covered.empty();
    }
    bool CanBeExchanged(int cell) const { return cell >= 0 && m_cells[cell]->CanBeExchanged(); }

    // Swaps the dragged panel at once with each panel that it passes.
    void Moving(CartoonDragView& panel) {
        HideSigns();
        int cell = GetNearestNeighbour(panel);
        if (cell < 0) return;
        ChangeAnchorPos(*m_cells[cell], panel.Item_index);
        m_cells[cell] = &panel;
        panel.Item_index = cell;
    }
    int GetNearestNeighbour(const CartoonDragView& panel) const {  // -1 if there is no panel to swap with
        auto at = panel.Widget()->AnchoredPosition(), half = m_cartoon->Cell() / 2.f;
        for (int cell = 0; cell < static_cast<int>(m_cells.size()); ++cell) {
            auto away = glm::abs(at - PlaceOf(cell));
            if (away.x < half.x && away.y < half.y && cell != panel.Item_index && CanBeExchanged(cell))
                return cell;
        }
        return -1;
    }
    void MoveEnd(CartoonDragView& panel) {
        ChangeAnchorPos(panel, panel.Item_index);
        ShowNextTurn();
    }

    // A panel turns only towards directions in which the previous panel leads into it.
    bool CanTurnAround(const CartoonSquareRotateView& panel, ENUM_ROTATE_DIR sense) const {
        return Fits(panel, Turned(panel.direction, sense));
    }
    bool Fits(const CartoonSquareRotateView& panel, ENUM_ITEM_DIRECTION direction) const {
        int before = panel.Item_index - 1;
        return before <= 0 || panel.m_model->CanFollow(*m_cells[before]->m_model, direction);
    }

    // The sense in which the panel must turn. Empty if its direction is right already, or if the previous
    // panel can't lead into it yet.
    std::optional<ENUM_ROTATE_DIR> FindTurn(const CartoonSquareRotateView& panel) const {
        if (m_cells.empty() || Fits(panel, panel.direction)) return {};
        for (auto sense : {ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE, ENUM_ROTATE_DIR::E_CLOCKWISE})
            if (CanTurnAround(panel, sense)) return sense;
        return {};
    }

    // Shows how to drag: first to swap two panels, later to turn one.
    void ShowHand(const Vec2& from, const Vec2& to) {
        auto slide = m_hand->gameObject()->Get<KXGUI::TweenPosition>();
        slide->from = Vec3(from, 0);
        slide->to = Vec3(to, 0);
        PutOnTop(m_hand);
    }
    void ShowSwap() {
        std::vector<Vec2> places;
        for (auto& panel : m_cartoon_views)
            if (panel->CanBeExchanged()) places.push_back(PlaceOf(panel->Item_index));
        if (places.size() >= 2) ShowHand(places[0], places[1]);
    }
    bool ShowTurn(const CartoonSquareRotateView& panel) {
        auto sense = FindTurn(panel);
        if (!sense) return false;
        constexpr float radius = 50;
        auto middle = PlaceOf(panel.Item_index);
        float up = *sense == ENUM_ROTATE_DIR::E_ANTI_CLOCKWISE ? radius : -radius;
        ShowHand(middle + Vec2(radius, 0), middle + Vec2(0, up));
        return true;
    }
    void ShowNextTurn() {
        for (auto& panel : m_turnable)
            if (ShowTurn(*panel)) return;
    }
    // Shows how the panel turns, or why it doesn't.
    void Explain(const CartoonSquareRotateView& panel) {
        if (m_cells.empty()) return;
        HideSigns();
        if (ShowTurn(panel)) return ShowInfo("comic.puzzle.turn");
        if (Fits(panel, panel.direction)) return ShowInfo("comic.puzzle.fits");
        ShowSwap();
        ShowInfo("comic.puzzle.early");
    }

    // The neighbour of the cell about which a long panel turns; -1 beyond the edge.
    int Next(const CartoonLongRotateView& panel, ENUM_ITEM_DIRECTION direction) const {
        int column = panel.Item_index % m_columns, row = panel.Item_index / m_columns;
        if (direction == ENUM_ITEM_DIRECTION::E_LEFT) --column;
        if (direction == ENUM_ITEM_DIRECTION::E_RIGHT) ++column;
        if (direction == ENUM_ITEM_DIRECTION::E_UP) --row;
        if (direction == ENUM_ITEM_DIRECTION::E_DOWN) ++row;
        bool isInside = column >= 0 && column < m_columns && row >= 0 && row < m_rows;
        return isInside ? row * m_columns + column : -1;
    }
    bool CanDrag(const CartoonLongRotateView& panel, ENUM_ROTATE_DIR sense) const {
        return CanBeExchanged(Next(panel, Turned(panel.direction, sense)));
    }
    // The far end of the panel swaps cells with the panel in its way.
    void Dragging(CartoonLongRotateView& panel) {
        HideSigns();
        int cell = Next(panel, panel.direction);
        ChangeAnchorPos(*m_cells[cell], panel.Tail_index);
        m_cells[panel.Tail_index = cell] = &panel;
    }

    void PlayNext(int exit) {
        if (exit == CartoonFixed::C_FAIL_DOOR) return SetRunning(false);
        if (exit == CartoonFixed::C_WIN_DOOR) return GameFinished();
        for (size_t cell = 0; cell < m_cells.size(); ++cell) {
            auto& panel = m_cells[cell];
            if (std::find(m_played_views.begin(), m_played_views.end(), panel) != m_played_views.end())
                continue;
            m_played_views.push_back(panel);
            if (!panel->Play(exit)) ShowDeadEnd(static_cast<int>(cell), exit);
            return;
        }
    }

    // Marks why the run ended before a panel: a cross where the previous clip arrived, and an arrow where a
    // clip of the panel begins.
    void ShowDeadEnd(int cell, int exit) {
        SetRunning(false);
        EngineCoreEvents::AudioEvents::PlayEffectAudio(GameCustomAudioKey::error, {});
        auto put = [&](const Weak<GameUIComponent>& sign, int place) {
            if (place == 0) return;
            constexpr float inside = 0.78f;  // share of the distance to the edge
            sign->Widget()->SetAnchoredPosition(PlaceOf(cell) + CartoonFixed::GetDoorPosition(place) *
                                                                    m_cartoon->Cell() / 2.f * inside);
            PutOnTop(sign);
        };
        int entrance = m_cells[static_cast<size_t>(cell)]->m_model->GetFirstEntrancePlace();
        put(m_no_way, CartoonFixed::GetEntrancePlace(exit));
        put(m_way_in, entrance);
        // The arrow points into the panel.
        m_way_in->gameObject()->GetTransform()->SetLocalEuler(
            {0, 0, -90.f * static_cast<float>((entrance + 1) / 2)});
    }
    void PutOnTop(const Weak<GameUIComponent>& sign) {
        sign->gameObject()->SetSiblingIndex(static_cast<int>(gameObject()->ChildCount()));
        sign->SetVisible(true);
    }
    void HideSigns() {
        for (auto& sign : {m_no_way, m_way_in, m_hand}) sign->SetActive(false);
        SetRunning(false);
        ShowInfo("comic.puzzle.info");
    }

    struct Clip {
        explicit Clip(CartoonUI* owner)
            : asset(Bind(owner, [this, owner](const Ref<Object>& loaded) {
                  clip = dynamic_cast<VideoClip*>(loaded.Get());
                  if (clip) owner->ClipLoadFinished();
              })) {}
        KXGUI::LazyAsset asset;
        Ref<VideoClip> clip;
    };
    std::deque<Clip> m_all_clips;  // The clips of all panels, in the order of the panels. It never shrinks.
    size_t m_clipCount = 0;        // in this level
    KXGUI::LazyAsset m_template{Bind<&CartoonUI::OnTemplate>(this)};
    CartoonDataManager::Record m_record;
    int64_t m_level_id = 0;
    bool m_isLoading = false;

    Weak<GameUIComponent> m_no_way = Make<GameUIComponent>("no_way"),
                          m_way_in = Make<GameUIComponent>("way_in"), m_hand = Make<GameUIComponent>("hand");
    Weak<CartoonTemplate> m_cartoon;
    Weak<SceneObject> m_play_rect;
    std::vector<Weak<CartoonFixedView>> m_cartoon_views, m_played_views;
    std::vector<Weak<CartoonSquareRotateView>> m_turnable;  // the panels that can be turned
    // The panel on each cell, row by row from the top. Empty until the level has loaded.
    std::vector<Weak<CartoonFixedView>> m_cells;
    int m_columns = 0, m_rows = 0;
};

class CartoonUILogic final : public BaseViewComponetLogic {
public:
    void Win() {
        if (m_levels.empty()) return AskForReward();
        int64_t level = m_levels.front();
        m_levels.pop_front();
        m_view->Refresh(level);
    }
    void ShowInfo(const char* text) { m_info->SetText(LocalizeModule::GetString(text)); }
    // A second tap on the button would restart the run.
    void SetRunning(bool isRunning) { m_play_btn->SetVisible(!isRunning); }

private:
    void OnInit() override {
        SetCloseBtnID("Button_close");
        m_play_btn->AddClickCallBack(Bind(this, [this] { m_view->PlayVideo(); }));
    }
    void OnShow(const Value& comic) override {
        Replies::ListenWhileShown<&CartoonUILogic::OnReward>(this);
        WhileShown(GameEvents::NetWorkEvents::OnReconnected,
                   Bind(this, [this](const std::set<int32_t>& lost) {
                       if (Replies::HasAny<CSCartoonRewardRequest>(lost)) AskForReward();
                   }));
        m_levels = {1001, 1002};
        ChooseComic(comic.IsNone() ? firstComic : comic.Integer());
        Win();
    }
    // Each comic has two levels. A comic without levels shows those of the first one.
    void ChooseComic(int64_t id) {
        if (auto* row = ConfCartoonScene::Get(id)) m_title->SetText(LocalizeModule::GetString(row->name));
        int64_t level = 1001 + 2 * (id - firstComic);
        if (CartoonDataManager::Instance().GetData(level)) m_levels = {level, level + 1};
    }
    void AskForReward() { OnScRequest(std::make_shared<CSCartoonRewardRequest>()); }
    void OnReward(const std::shared_ptr<const SCCartoonRewardReqsponse>& reply) {
        CloseFrame();
        auto result = std::make_shared<WinFailData>(ENUM_SEARCH_MODE::E_CARTOON, reply);
        EngineCoreEvents::UIEvent::ShowUIEventWithParam({.UIName = UIDefine::UI_WIN, .Param = result});
    }

    static constexpr int64_t firstComic = 30001;

    Weak<CartoonUI> m_view = Make<CartoonUI>("Comic");
    Weak<GameLabel> m_title = Make<GameLabel>("title:Text"), m_info = Make<GameLabel>("info");
    Weak<GameButton> m_play_btn = Make<GameButton>("Button");
    std::deque<int64_t> m_levels;  // the levels after the current one
};
void CartoonUI::GameFinished() { CurViewLogic()->Win(); }
void CartoonUI::ShowInfo(const char* text) { CurViewLogic()->ShowInfo(text); }
void CartoonUI::SetRunning(bool isRunning) {
    for (auto& panel : m_turnable)
        if (auto arrows = panel->gameObject()->Find("turn")) arrows->SetActive(!isRunning);
    CurViewLogic()->SetRunning(isRunning);
}

REGISTER_WINDOW(CartoonUILogic, "UI_Cartoon.prefab", [] { return Value(30001); })

}  // namespace
}  // namespace QuarinGame
