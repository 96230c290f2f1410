#pragma once
#include "ui/toolkit/EventTriggerListener.h"

namespace EngineCore {

using KXGUI::Vector2Delegate;
using KXGUI::VectorDelegate;
using KXGUI::VoidDelegate;
using Platform::SceneObject;
using Platform::Weak;

// Base of widgets that lets other code add handlers for pointer events on the widget's object. Adding a
// handler replaces the earlier one, except for AddDragCallBack(), which keeps both.
//
// Handlers get the object, or can be written without parameters. A VectorDelegate also gets the screen
// position of the pointer. A Vector2Delegate gets the movement of the pointer and then its screen position.
class TouchCallbacks : public Platform::Object {
public:
    virtual void AddClickCallBack(const VoidDelegate& handler) { Listener()->onClick = handler; }
    void RemoveClickCallBack() { Listener()->onClick = {}; }
    // Called when the widget is pressed, not when it is clicked.
    void AddClickCallBackPosition(const VectorDelegate& handler) { Listener()->onClickPosition = handler; }
    void RemoveClickCallBackPosition() { Listener()->onClickPosition = {}; }
    // Called at each press, since a press selects the widget for keyboard input.
    void AddSelectCallBack(const VoidDelegate& handler) { Listener()->onSelect = handler; }
    void AddPressDownCallBack(const VoidDelegate& handler) {  // also replaces the widget's press effect
        Listener()->onDown = handler;
        m_wasPressHandlerAdded = true;
    }
    void RemovePressDownCallBack() { Listener()->onDown = {}; }
    void AddPressUpCallBack(const VoidDelegate& handler) { Listener()->onUp = handler; }
    void RemovePressUpCallBack() { Listener()->onUp = {}; }
    // Called once, when the widget has been held for 0.5 s.
    void AddLongPressCallBack(const VectorDelegate& handler) { Listener()->OnLongPress = handler; }
    void RemoveLongPressCallBack() { Listener()->OnLongPress = {}; }
    void AddLongPressEndCallBack(const VoidDelegate& handler) { Listener()->OnLongPressEnd = handler; }
    void RemoveLongPressEndCallBack() { Listener()->OnLongPressEnd = {}; }
    // Called on each click, and repeatedly while the widget is held.
    void AddLongClickCallBack(const VoidDelegate& handler) { Listener()->onLongClick = handler; }
    void RemoveLongClickCallBack() { Listener()->onLongClick = {}; }
    // Cancels the current press: no click or long press follows. Its release still calls the handler of
    // AddPressUpCallBack().
    void CancelLongClick() { Listener()->CancelLongCllick(); }
    void AddDragCallBack(const Vector2Delegate& handler) { DragListener()->onDrag += handler; }
    void RemoveDragCallBack() { DragListener()->onDrag = {}; }
    void AddDragStartCallBack(const VectorDelegate& handler) { DragListener()->onDragStart = handler; }
    void RemoveDragStartCallBack() { DragListener()->onDragStart = {}; }
    void AddDragEndCallBack(const VectorDelegate& handler) { DragListener()->onDragEnd = handler; }
    void RemoveDragEndCallBack() { DragListener()->onDragEnd = {}; }

protected:
    // The component that calls the handlers, added to the object if missing. Stores this widget in it, so
    // that ToGameUIComponent() can find the widget of an object.
    Weak<KXGUI::EventTriggerListener> Listener() {
        auto listener = KXGUI::EventTriggerListener::Get(m_object);
        listener->parameter = this;
        return listener;
    }
    Weak<KXGUI::DragEventTriggerListener> DragListener() {
        return KXGUI::DragEventTriggerListener::Get(m_object);
    }
    // Whether a press handler was ever added. The widget then has no press effect.
    bool WasPressHandlerAdded() const { return m_wasPressHandlerAdded; }

    Weak<SceneObject> m_object;  // set by the constructor of GameUIComponent

private:
    bool m_wasPressHandlerAdded = false;
};

}  // namespace EngineCore
