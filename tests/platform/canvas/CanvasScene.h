#pragma once
#include "platform/FrameLoop.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/canvas/Image.h"
#include "platform/canvas/Layout.h"
#include "platform/canvas/Mask.h"
#include "platform/canvas/Text.h"
#include "platform/render/Device.h"

// Test fixture: a canvas of 1136 x 640 units with its camera. The default device draws nothing: it only
// records draw calls and counts uploads.
class CanvasScene {
public:
    explicit CanvasScene(Platform::Device::Kind device = Platform::Device::Kind::Counting) {
        if (!Platform::Device::Exists()) Platform::Device::Create(device);
        root = Platform::SceneObject::CreateRect("UIRoot");
        root->SetLayer(Platform::LayerDefine::UIShowLayer);
        auto cameraObject = Platform::SceneObject::Create("UICamera", root.Get());
        cameraObject->GetTransform()->SetLocalPosition({0, 0, -100});
        camera = cameraObject->Add<Platform::Camera>();
        camera->orthographic = true;
        camera->visibleLayers = {1u << Platform::LayerDefine::UIShowLayer};
        root->Add<Platform::Canvas>()->camera = camera;
        root->Add<Platform::Raycaster>();
        root->Add<Platform::CanvasScaler>();
    }

    static inline const Platform::Vec2 screenCentre{568, 320};  // in pixels; by default, a unit is a pixel

    // The rectangle's position is that of its centre, relative to the centre of its parent (null: the root).
    Platform::SceneObject& AddObject(const std::string& name, Platform::Rectangle rect,
                                     Platform::SceneObject* parent = nullptr) {
        auto object = Platform::SceneObject::CreateRect(name, parent ? parent : root.Get());
        object->GetRect()->SetSizeDelta({rect.width, rect.height});
        object->GetRect()->SetAnchoredPosition({rect.x, rect.y});
        return *object;
    }
    // Adds an object with a component of this class, and returns the component.
    template <class T>
    Platform::Weak<T> AddWidget(const std::string& name, Platform::Rectangle rect,
                                Platform::SceneObject* parent = nullptr) {
        return AddObject(name, rect, parent).Add<T>();
    }
    // Adds an object that fills the screen, with a canvas of its own. The highest sortingOrder is in front.
    Platform::Weak<Platform::SceneObject> AddWindow(const std::string& name, int sortingOrder) {
        auto& window = AddObject(name, {0, 0, 1136, 640});
        window.SetLayer(Platform::LayerDefine::UIShowLayer);
        auto canvas = window.Add<Platform::Canvas>();
        canvas->SetOverrideSorting(true);
        canvas->SetSortingOrder(sortingOrder);
        return &window;
    }

    Platform::Ref<Platform::SceneObject> root;
    Platform::Weak<Platform::Camera> camera;
};
