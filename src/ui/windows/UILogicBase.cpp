#include "ui/windows/UILogicBase.h"

#include "engine/kernel/JsonUtil.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// Root object of the next window. The constructor of UILogicBase takes it from here, so that derived classes
// needn't pass it on.
static Weak<SceneObject> nextRoot;

UILogicBase::UILogicBase() {
    GameUIComponent::s_nextBinding = {std::exchange(nextRoot, {}), this};
    auto root = Platform::Make<GameUIComponent>();
    AddComponent(root);
    m_rootComponent = root;
}

bool UILogicBase::IsShown() const { return m_frame && m_frame->IsOpen(); }

void UILogicBase::Show(const Value& param) {
    // Widgets that are created or become visible within an OnShow() are notified at that moment, not here.
    auto widgets = components;
    std::erase_if(widgets, [](auto& widget) { return !widget->Visible(); });
    for (auto& widget : widgets) widget->m_isNotified = false;
    for (auto& widget : widgets)
        if (widget->Visible() && !widget->m_isNotified) widget->NotifyShown(param);
    OnShow(param);
}

void UILogicBase::Hide() {
    for (auto& widget : std::vector(components)) widget->NotifyHidden();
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
    for (auto& widget : std::vector(components)) {
        widget->ForceUpdate();
        if (widget->CachedVisible()) widget->OnUpdate();
    }
    Update();
}

void UILogicBase::LateTick() {
    for (auto& widget : std::vector(components))
        if (widget->CachedVisible()) widget->OnLateUpdate();
    LateUpdate();
}

void UILogicBase::RemoveComponent(const GameUIComponent& widget) {
    std::erase_if(components, [&](auto& c) { return c.Raw() == &widget; });
}

void UILogicBase::SetCloseBtnID(const std::string& ids) {
    for (auto& id : JsonUtil::StringToStringArray(ids, ';'))
        if (auto button = Make<GameButton>(id))
            button->AddClickCallBack(Bind<&UILogicBase::onClickClose>(this));
}
void UILogicBase::CloseFrame() { EngineCoreEvents::UIEvent::HideUIEvent(m_frame->ResName); }

UILogicHandlerAttribute::UILogicHandlerAttribute(const char* asset, Maker make, MakeParameter sample)
    : PrefabName(asset), make(make), sample(sample) {
    ASSERT(UILogicMapper::m_uilogicTypeDict.emplace(PrefabName, *this).second);
}

Ref<UILogicBase> UILogicMapper::MakeUILogic(const std::string& asset, const Weak<SceneObject>& root) {
    auto found = m_uilogicTypeDict.find(asset);
    if (found == m_uilogicTypeDict.end()) throw std::runtime_error("no logic :" + asset);
    nextRoot = root;
    auto logic = found->second.make();
    logic->OnInit();
    return logic;
}

}  // namespace EngineCore
