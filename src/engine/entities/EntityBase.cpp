#include "engine/entities/EntityBase.h"

#include <map>

#include "engine/entities/EntityFactory.h"
#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "events/ShaderEvent.h"
#include "platform/Log.h"
#include "platform/render/Renderer.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

void EntityBase::PreloadAsset() {
    if (!AssetName.empty()) ResourceEvent::PreloadAssetEvent(AssetName, {});
}

// m_entityObject is a component on the entity's model. It is null until the model has loaded.
void EntityBase::Load() {
    if (m_entityObject) {  // an effect from the pool, which has kept its model
        Ref<SceneObject> model = m_entityObject->Owner();
        model->JoinScene();  // moves it from the pool into the active scene
        return OnLoadedRes(*model);
    }
    if (AssetName.empty()) return;
    m_assetLoadStatus = ResStatus::WAIT;
    ResourceEvent::GetAssetEvent(AssetName, Bind<&EntityBase::OnEntityLoadedResInternel>(this),
                                 EngineCore::LoadPriority::Default);
}

void EntityBase::OnEntityLoadedResInternel(const std::string& name, const Ref<Object>& asset) {
    auto* model = dynamic_cast<SceneObject*>(asset.Get());
    m_assetLoadStatus = model ? ResStatus::OK : ResStatus::ERROR;
    if (!model) return DebugUtil::LogError("asset :", name, " not found");
    model->SetName(EntityId);
    if (m_isHidden) model->SetActive(false);
    OnLoadedRes(*model);
}

void EntityBase::ResetForReuse(SceneObject& poolRoot) {
    auto model = m_entityObject->Owner();
    model->SetParent(&poolRoot);  // hides the model, since poolRoot is inactive
    EngineCore::GameObjectUtil::SetLayer(model, LayerDefine::standard);
    SetVisible(true);
    SetEntityPosition(Vec3(0));
    SetEntityEulerRotation(Vec3(0));
    SetEntityScale(Vec3(1));
    EntityData.reset();
    LightTexture = {};
    OnEntityLoaded = {};
    LifeCycle = EntityLifecycle::AUTO;  // destroyed when the scene ends, unless the next user changes this
}

void EntityBase::Destory() {
    if (m_entityObject)
        ResourceEvent::ReleaseAndRemoveAssetEvent(AssetName, Ref<Object>(m_entityObject->Owner().Get()));
    m_entityObject = nullptr;
    m_assetLoadStatus = ResStatus::DESTROYED;
    Retire();  // cancels a pending load, since retired objects get no callbacks
}

void EntityBase::SetEntityPosition(const Vec3& position) {
    m_entityPosition = position;
    if (m_entityObject) m_entityObject->GetTransform()->SetPosition(position);
}
void EntityBase::SetEntityEulerRotation(const Vec3& degrees) {
    m_entityRotation = degrees;
    if (m_entityObject) m_entityObject->GetTransform()->SetEuler(degrees);
}
void EntityBase::SetEntityScale(const Vec3& scale) {
    m_entityScale = scale;
    if (m_entityObject) m_entityObject->GetTransform()->SetLocalScale(scale);
}
void EntityBase::SetVisible(bool visible) {
    m_isHidden = !visible;
    if (m_entityObject) m_entityObject->Owner()->SetActive(visible);
}

// Models are stored with general shaders. The game replaces these with its own, which apply the scene's light
// map. Returns the name of the game's shader; empty if the given one isn't replaced.
static std::string GetEntityShader(const std::string& shader) {
    static const std::map<std::string, std::string> m_entityShader{
        {"Basic Shaders/Mobile/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"UI/Default", "Quarin/Exhibit/Alpha"},
        {"Basic Shaders/Transparent/Diffuse", "Quarin/Exhibit/Alpha"},
        {"Basic Shaders/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"Basic Shaders/Transparent/Cutout/Diffuse", "Quarin/Exhibit/Cutoff"}};
    auto found = m_entityShader.find(shader);
    return found == m_entityShader.end() ? "" : found->second;
}

// The first call gives the model a material of its own, and replaces its shader if that is a general one.
Ref<Material> EntityObjectBase::EntityMat() const {
    auto renderer = Owner()->GetBelow<Renderer>();
    auto material = renderer ? renderer->OwnMaterial() : Ref<Material>();
    auto shaderName = material && material->GetShader() ? GetEntityShader(material->GetShader()->name) : "";
    if (!shaderName.empty())
        if (auto shader = ShaderEvent::GetShaderByName(shaderName)) material->SetShader(shader);
    return material;
}
void EntityObjectBase::SetLightMap(const Ref<Texture>& texture, const Vec2& offset,
                                   const Vec2& tiling) const {
    auto material = EntityMat();
    if (!material) return DebugUtil::LogError("entity lightmap error");
    material->SetTexture("_LightTex", texture);
    material->SetTextureOffset("_LightTex", offset);
    material->SetTextureTiling("_LightTex", tiling);
}

void EffectEntity::OnLoadedRes(SceneObject& model) {
    m_entityObject = EngineCore::GameObjectUtil::GetOrAddComponent<EntityObjectBase>(&model);
    // Applies the transform that was set before the model existed.
    SetEntityPosition(m_entityPosition);
    SetEntityEulerRotation(m_entityRotation);
    SetEntityScale(m_entityScale);
    OnEntityLoaded();
}
REGISTER_ENTITY(Effect, EffectEntity)

}  // namespace QuarinGame
