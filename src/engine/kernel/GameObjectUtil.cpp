#include "engine/kernel/GameObjectUtil.h"

namespace EngineCore::GameObjectUtil {

void SetLayer(const Weak<SceneObject>& go, int layer) {
    go->SetLayer(layer);
    for (auto& child : go->Children())
        if (child) SetLayer(child, layer);
}

Weak<SceneObject> FindOrAddGameobject(const Weak<SceneObject>& obj, const std::string& findName) {
    if (auto found = obj->Find(findName)) return found;
    auto child = SceneObject::Create(findName, obj.Get());
    child->GetTransform()->SetPositionAndRotation(Platform::Vec3(0), Platform::noRotation);
    return child;
}

}  // namespace EngineCore::GameObjectUtil
