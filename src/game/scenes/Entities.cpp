#include "game/scenes/Entities.h"

#include <algorithm>

#include "config/tables/SceneTables.h"
#include "engine/kernel/GameObjectUtil.h"
#include "engine/kernel/LoadPriority.h"
#include "events/ResourceEvent.h"
#include "events/ShaderEvent.h"
#include "platform/Log.h"
#include "platform/render/Renderer.h"
#include "platform/system/Random.h"

namespace QuarinGame {

using namespace Platform;
using namespace EngineCore::EngineCoreEvents;

void EntityBase::PreloadAsset() {
    if (!AssetName.empty()) ResourceEvent::PreloadAssetEvent(AssetName, {});
}

void EntityBase::Load() {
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

void EntityBase::Destory() {
    if (m_entityObject)
        ResourceEvent::ReleaseAndRemoveAssetEvent(AssetName, Ref<Object>(m_entityObject->Owner().Get()));
    m_entityObject = nullptr;
    m_assetLoadStatus = ResStatus::DESTROYED;
    Retire();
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

// Models come with plain shaders; in a search they lie in the scene's light.
static std::string GetEntityShader(const std::string& shader) {
    static const std::map<std::string, std::string> m_entityShader{
        {"Basic Shaders/Mobile/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"UI/Default", "Quarin/Exhibit/Alpha"},  // there before any bundle is
        {"Basic Shaders/Transparent/Diffuse", "Quarin/Exhibit/Alpha"},
        {"Basic Shaders/Diffuse", "Quarin/Exhibit/Diffuse"},
        {"Basic Shaders/Transparent/Cutout/Diffuse", "Quarin/Exhibit/Cutoff"}};
    auto found = m_entityShader.find(shader);
    return found == m_entityShader.end() ? "" : found->second;
}

Ref<Material> EntityObjectBase::EntityMat() const {
    auto renderer = Owner()->GetBelow<Renderer>();
    auto material = renderer ? renderer->OwnMaterial() : Ref<Material>();
    auto shader = material && material->GetShader() ? GetEntityShader(material->GetShader()->name) : "";
    if (!shader.empty())
        if (auto found = ShaderEvent::GetShaderByName(shader)) material->SetShader(found);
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

SceneItemEntityObject::SceneItemEntityObject(SceneObject& model) {
    EngineCore::GameObjectUtil::SetLayer(&model, LayerDefine::SceneTargetObjectLayer);
    if (auto renderer = model.GetBelow<Renderer>())
        m_entityCollider = EngineCore::GameObjectUtil::GetOrAddComponent<BoxCollider>(renderer->Owner());
}
void SceneItemEntityObject::SetIsEnable(bool isEnable) {
    if (m_entityCollider) m_entityCollider->SetEnabled(isEnable);
}
void SceneItemEntityObject::SetColliderScale(float scaleFactor) {
    if (m_entityCollider) m_entityCollider->size *= scaleFactor;
}

bool EntityBase::PutInPlace(bool keepsPlace) {
    auto place = EntityData ? EntityData->TakePlace(keepsPlace) : std::nullopt;
    if (!place) return false;
    SetEntityPosition(place->pos);
    SetEntityScale(place->scale);
    SetEntityEulerRotation(place->rotate);
    // What lies on something else stays there while the camera turns.
    if (auto renderer = m_entityObject->Owner()->GetBelow<Renderer>())
        renderer->sortingOrder = static_cast<int>(-place->pos.z * 10000);
    m_entityObject->SetLightMap(LightTexture, place->offset, place->tiling);
    return true;
}

void EffectEntity::OnLoadedRes(SceneObject& model) {
    m_entityObject = model.Add<EntityObjectBase>();
    SetEntityPosition(m_entityPosition);
    SetEntityEulerRotation(m_entityRotation);
    SetEntityScale(m_entityScale);
    OnEntityLoaded();
}

void SceneDecorationEntity::OnLoadedRes(SceneObject& model) {
    m_entityObject = model.Add<EntityObjectBase>();
    PutInPlace(false);
}

void SceneItemEntity::OnLoadedRes(SceneObject& model) {
    auto object = Make<SceneItemEntityObject>(model);
    model.Add(object);
    m_entityObject = object;
    object->SetIsEnable(m_canBePicked);
    auto id = EntityData ? EntityData->itemID : 0;
    if (!PutInPlace(true))
        DebugUtil::LogError("SceneItem no position data, ItemName:", EntityData ? EntityData->itemName : "",
                            " , ItemID:", id);
    auto* exhibit = Confexhibit::Get(id);
    if (!exhibit) return DebugUtil::LogError("no item :", id, "in exhibit ");
    object->SetColliderScale(exhibit->colliderScale);
}
void SceneItemEntity::SetCanBePicked(bool canBePicked) {
    m_canBePicked = canBePicked;
    if (auto object = EntityObject()) object->SetIsEnable(canBePicked);
}

namespace EntityFactory {

static std::string AssignEntityId(const char* type) {
    std::string id = Join(type, "_xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx");
    for (char& letter : id)
        if (letter == 'x') letter = "0123456789abcdef"[Random::Integer(0, 16)];
    return id;
}
static Ref<EntityBase> CreateEntity(EntityType type) {
    switch (type) {
        case EntityType::Scene_Object:
            return Make<SceneItemEntity>(AssignEntityId("Scene_Object"));
        case EntityType::Scene_Decoration:
            return Make<SceneDecorationEntity>(AssignEntityId("Scene_Decoration"));
        case EntityType::Effect:
            return Make<EffectEntity>(AssignEntityId("Effect"));
        default:
            ASSERT(false);
            return {};
    }
}

}  // namespace EntityFactory

Weak<EntityBase> EntityManager::AllocEntity(EntityType type, const std::string& assetName) {
    auto entity = m_entities.emplace_back(EntityFactory::CreateEntity(type));
    entity->AssetName = assetName;
    return entity;
}

void EntityManager::DestroyEntity(const Weak<EntityBase>& entity) {
    if (!entity) return;
    Ref<EntityBase> last = entity;
    std::erase_if(m_entities, [&](auto& other) { return other.Raw() == last.Raw(); });
    last->Destory();
}

void EntityManager::ReleaseEntityManager() {
    for (auto& entity : std::exchange(m_entities, {})) entity->Destory();
    ResourceEvent::TryGCCacheEvent();
}

Weak<EntityBase> EntityManager::GetEntityByEntityId(const std::string& id) const {
    for (auto& entity : m_entities)
        if (entity->EntityId == id) return entity;
    return {};
}

}  // namespace QuarinGame
