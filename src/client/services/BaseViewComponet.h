#pragma once
#include <memory>
#include <type_traits>

#include "events/game/NetWorkEvents.h"
#include "ui/windows/UILogicBase.h"

namespace QuarinGame {

// Base of windows that send requests with the waiting overlay.
class BaseViewComponetLogic : public EngineCore::UILogicBase {
protected:
    static void OnScRequest(const GameEvents::NetWorkEvents::Request& imsg);  // sends the request
    // Sends a request with one field, such as OnScRequest(&CSEnterRequest::set_sceneid, scene).
    template <class Request, class Field>
    static void OnScRequest(void (Request::*set)(Field), std::type_identity_t<Field> value) {
        auto imsg = std::make_shared<Request>();
        (imsg.get()->*set)(value);
        OnScRequest(imsg);
    }
};

// Base of widgets that belong to a window of class T.
template <class T>
class BaseViewComponet : public EngineCore::GameUIComponent {
protected:
    EngineCore::Weak<T> CurViewLogic() const { return dynamic_cast<T*>(LogicHandler().Get()); }
};

}  // namespace QuarinGame
