#pragma once
#include "ui/toolkit/EventTriggerListener.h"

namespace EngineCore {

using KXGUI::Vector2Delegate;
using KXGUI::VectorDelegate;
using KXGUI::VoidDelegate;
using Platform::SceneObject;
using Platform::Weak;

// Handlers for pointer events on the object of a widget. They get that object, or can be written without
// parameters. A VectorDelegate also gets the screen position of the pointer, a Vector2Delegate its movement
// and its position. Adding a handler replaces the one before; only AddDragCallBack() adds to them.
class TouchCallbacks : public Platform::Object {
public:
    virtual void AddClickCallBack(const VoidDelegate& handler) { Listener()->onClick = handler; }
    void RemoveClickCallBack() { Listener()->onClick = {}; }
    // Called when the widget is pressed, not when it is clicked.
    void AddClickCallBackPosition(const VectorDelegate& handler) { Listener()->onClickPosition = handler; }
    void RemoveClickCallBackPosition() { Listener()->onClickPosition = {}; }
    void AddSelectCallBack(const VoidDelegate& handler) { Listener()->onSelect = handler; }
    void AddPressDownCallBack(const VoidDelegate& handler) {  // replaces the press effect
        Listener()->onDown = handler;
        m_hasPressHandler = true;
    }
    void RemovePressDownCallBack() { Listener()->onDown = {}; }
    void AddPressUpCallBack(const VoidDelegate& handler) { Listener()->onUp = handler; }
    void RemovePressUpCallBack() { Listener()->onUp = {}; }
    void AddLongPressCallBack(const VectorDelegate& handler) { Listener()->OnLongPress = handler; }
    void RemoveLongPressCallBack() { Listener()->OnLongPress = {}; }
    void AddLongPressEndCallBack(const VoidDelegate& handler) { Listener()->OnLongPressEnd = handler; }
    void RemoveLongPressEndCallBack() { Listener()->OnLongPressEnd = {}; }
    // Called on each click, and repeatedly while the widget is held.
    void AddLongClickCallBack(const VoidDelegate& handler) { Listener()->onLongClick = handler; }
    void RemoveLongClickCallBack() { Listener()->onLongClick = {}; }
    void CancelLongClick() { Listener()->CancelLongCllick(); }
    void AddDragCallBack(const Vector2Delegate& handler) { DragListener()->onDrag += handler; }
    void RemoveDragCallBack() { DragListener()->onDrag = {}; }
    void AddDragStartCallBack(const VectorDelegate& handler) { DragListener()->onDragStart = handler; }
    void RemoveDragStartCallBack() { DragListener()->onDragStart = {}; }
    void AddDragEndCallBack(const VectorDelegate& handler) { DragListener()->onDragEnd = handler; }
    void RemoveDragEndCallBack() { DragListener()->onDragEnd = {}; }

protected:
    Weak<KXGUI::EventTriggerListener> Listener() {  // also makes ToGameUIComponent() find this widget
        auto listener = KXGUI::EventTriggerListener::Get(m_object);
        listener->parameter = this;
        return listener;
    }
    Weak<KXGUI::DragEventTriggerListener> DragListener() {
        return KXGUI::DragEventTriggerListener::Get(m_object);
    }
    bool HasPressHandler() const { return m_hasPressHandler; }

    Weak<SceneObject> m_object;  // set by the constructor of GameUIComponent

private:
    bool m_hasPressHandler = false;  // stays true when the handler is removed
};

}  // namespace EngineCore
