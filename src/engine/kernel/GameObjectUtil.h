#pragma once
#include <string>

#include "platform/SceneObject.h"

namespace EngineCore::GameObjectUtil {

using Platform::SceneObject;
using Platform::Weak;

void SetLayer(const Weak<SceneObject>& go, int layer);  // also for all descendants
// Returns the child of that name; if there is none, creates it at the world's origin.
Weak<SceneObject> FindOrAddGameobject(const Weak<SceneObject>& obj, const std::string& findName);

template <class T>
Weak<T> GetOrAddComponent(const Weak<SceneObject>& obj) {
    auto found = obj->Get<T>();
    return found ? found : obj->Add<T>();
}

}  // namespace EngineCore::GameObjectUtil
