#include "ui/windows/UILogicBase.h"

#include "engine/kernel/StringUtils.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

static Weak<SceneObject> nextRoot;  // of the logic that is being made

UILogicBase::UILogicBase() {
    GameUIComponent::s_next = {std::exchange(nextRoot, {}), this};
    auto root = Platform::Make<GameUIComponent>();
    m_components.push_back(root);
    m_rootComponent = root;
}

bool UILogicBase::IsShown() const { return m_frame && m_frame->IsOpen(); }

void UILogicBase::Show(const Value& param) {
    // Whoever is switched on, or made, by one of them hears of it there.
    auto widgets = m_components;
    std::erase_if(widgets, [](auto& widget) { return !widget->Visible(); });
    for (auto& widget : widgets) widget->m_knowsItIsShown = false;
    for (auto& widget : widgets)
        if (widget->Visible() && !widget->m_knowsItIsShown) widget->TellShown(param);
    OnShow(param);
}

void UILogicBase::Hide() {
    for (auto& widget : std::vector(m_components)) widget->TellHidden();
    UndoAll();
    OnHide();
    HideAction();
}

void UILogicBase::Dispose() {
    OnDispose();
    UndoAll();
    m_rootComponent->Dispose();
    Retire();
}

void UILogicBase::Tick() {
    for (auto& widget : std::vector(m_components)) {
        widget->ForceUpdate();
        if (widget->CachedVisible()) widget->OnUpdate();
    }
    Update();
}

void UILogicBase::LateTick() {
    for (auto& widget : std::vector(m_components))
        if (widget->CachedVisible()) widget->OnLateUpdate();
    LateUpdate();
}

void UILogicBase::SetCloseBtnID(const std::string& ids) {
    for (auto& id : StringUtils::StringToStringArray(ids, ';'))
        if (auto button = Make<GameButton>(id))
            button->AddClickCallBack(Bind<&UILogicBase::onClickClose>(this));
}
void UILogicBase::CloseFrame() { EngineCoreEvents::UIEvent::HideUIEvent(m_frame->ResName); }

static auto& Windows() {
    static std::map<std::string, UILogicMapper::Window> windows;
    return windows;
}
UILogicMapper::UILogicMapper(const char* asset, Maker make, Sample sample) {
    ASSERT(Windows().emplace(asset, Window{make, sample}).second);
}
const std::map<std::string, UILogicMapper::Window>& UILogicMapper::AllWindows() { return Windows(); }

Ref<UILogicBase> UILogicMapper::MakeUILogic(const std::string& asset, const Weak<SceneObject>& root) {
    auto found = Windows().find(asset);
    if (found == Windows().end()) throw std::runtime_error("no logic :" + asset);
    nextRoot = root;
    auto logic = found->second.make();
    logic->OnInit();
    return logic;
}

}  // namespace EngineCore
