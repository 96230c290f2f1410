#include "ui/windows/Mount.h"

#include "engine/kernel/GameObjectUtil.h"
#include "ui/windows/GameUIComponent.h"

namespace EngineCore {

using namespace Platform;

Weak<SceneObject> Mount(const Ref<Object>& asset, const GameUIComponent& widget) {
    Weak<SceneObject> mounted = dynamic_cast<SceneObject*>(asset.Get());
    if (!mounted) return {};
    mounted->SetParent(widget.gameObject().Get());
    GameObjectUtil::SetLayer(mounted, widget.gameObject()->Layer());  // the window may be hidden
    auto place = mounted->GetTransform();
    place->SetLocalPosition(Vec3(0));
    place->SetLocalRotation(noRotation);
    place->SetLocalScale(Vec3(1));
    return mounted;
}

}  // namespace EngineCore
