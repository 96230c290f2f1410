#include "ui/windows/Mount.h"

#include "engine/kernel/GameObjectUtil.h"
#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

using namespace Platform;

Weak<SceneObject> Mount(const Ref<Object>& asset, const GameUIComponent& widget) {
    Weak<SceneObject> mounted = dynamic_cast<SceneObject*>(asset.Get());
    if (!mounted) return {};
    mounted->SetParent(widget.gameObject().Get());
    GameObjectUtil::SetLayer(mounted, widget.gameObject()->Layer());  // Hidden windows have another layer.
    auto transform = mounted->GetTransform();
    transform->SetLocalPosition(Vec3(0));
    transform->SetLocalRotation(noRotation);
    transform->SetLocalScale(Vec3(1));
    return mounted;
}

}  // namespace EngineCore
