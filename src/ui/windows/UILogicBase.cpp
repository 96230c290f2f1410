#include "ui/windows/UILogicBase.h"

#include "engine/kernel/JsonUtil.h"
#include "platform/Log.h"

namespace EngineCore {

using namespace Platform;

// The logic of a window is an object of a class derived from UILogicBase, which overrides functions such as
// OnShow() and Update(). It controls the window's objects through widgets, which it keeps in `components`.

// The window's root object: an argument of UILogicBase() that derived classes needn't pass on.
static Weak<SceneObject> nextRoot;

// Creates the widget of the root object. Its constructor also gets its arguments from a static variable.
UILogicBase::UILogicBase() {
    GameUIComponent::s_constructorArguments = {std::exchange(nextRoot, {}), this};
    auto root = Platform::Make<GameUIComponent>();
    AddComponent(root);
    m_rootComponent = root;
}

bool UILogicBase::IsShown() const { return m_frame && m_frame->IsOpen(); }  // m_frame is this window.

void UILogicBase::Show(const Value& param) {
    // Call OnShow() of each visible widget. It may hide another widget and show it again, which calls
    // OnShow() of that one at once. So skip widgets whose m_wasOnShowCalled is true.
    auto visibleWidgets = components;
    std::erase_if(visibleWidgets, [](auto& widget) { return !widget->Visible(); });
    for (auto& widget : visibleWidgets) widget->m_wasOnShowCalled = false;
    for (auto& widget : visibleWidgets)
        if (widget->Visible() && !widget->m_wasOnShowCalled) widget->CallOnShow(param);
    OnShow(param);
}

void UILogicBase::Hide() {
    for (auto& widget : std::vector(components)) widget->SkipTweensAndCallOnHide();
    RunHideActions();  // registered by AtHide() and WhileShown()
    OnHide();
    HideAction();  // a callback that other code can set
}

void UILogicBase::Dispose() {
    OnDispose();
    RunHideActions();  // those that were registered while the window was hidden
    m_rootComponent->Dispose();
    Retire();  // Callbacks that are bound to this window no longer run.
}

void UILogicBase::Tick() {
    for (auto& widget : std::vector(components)) {
        widget->ForceUpdate();  // also if the widget is hidden
        // Unlike Visible(), CachedVisible() is false while the tweens for hiding play.
        if (widget->CachedVisible()) widget->OnUpdate();
    }
    Update();  // of the window's own class
}

void UILogicBase::LateTick() {
    for (auto& widget : std::vector(components))
        if (widget->CachedVisible()) widget->OnLateUpdate();
    LateUpdate();
}

void UILogicBase::RemoveComponent(const GameUIComponent& widget) {
    std::erase_if(components, [&](auto& c) { return c.Raw() == &widget; });
}

// `ids` are the paths of buttons. Make() creates a widget for an object, or returns null if there is none.
void UILogicBase::SetCloseBtnID(const std::string& ids) {
    for (auto& id : JsonUtil::StringToStringArray(ids, ';'))
        if (auto button = Make<GameButton>(id))
            button->AddClickCallBack(Bind<&UILogicBase::onClickClose>(this));
}
void UILogicBase::CloseFrame() { EngineCoreEvents::UIEvent::HideUIEvent(m_frame->ResName); }

// REGISTER_WINDOW creates one for each window. makeSampleParameter creates a parameter for tests.
UILogicHandlerAttribute::UILogicHandlerAttribute(const char* asset, Maker make,
                                                 MakeParameter makeSampleParameter)
    : PrefabName(asset), make(make), makeSampleParameter(makeSampleParameter) {
    bool isFirst = UILogicMapper::m_uilogicTypeDict.emplace(PrefabName, *this).second;
    ASSERT(isFirst);  // A window can have only one logic class.
}

Ref<UILogicBase> UILogicMapper::MakeUILogic(const std::string& asset, const Weak<SceneObject>& root) {
    auto found = m_uilogicTypeDict.find(asset);
    if (found == m_uilogicTypeDict.end()) {
        DebugUtil::LogError("can't find target uiloginc:", asset);
        throw std::runtime_error("no logic :" + asset);
    }
    nextRoot = root;  // for the constructor that make() calls
    auto logic = found->second.make();
    logic->OnInit();
    return logic;
}

}  // namespace EngineCore
