#include "platform/render/Renderer.h"

#include <algorithm>

#include "platform/Log.h"
#include "platform/SceneObject.h"
#include "platform/canvas/Canvas.h"
#include "platform/render/DrawSource.h"

namespace Platform {

static std::vector<Renderer*> activeRenderers;

void Renderer::OnEnable() {
    activeRenderers.push_back(this);
    OnParentChanged();
    if (m_onCanvas) Canvas::MarkTreeDirty(*Owner());  // the canvas may have to draw this renderer
}
void Renderer::OnDisable() { std::erase(activeRenderers, this); }

void Renderer::OnParentChanged() {
    // On a canvas, the object or an ancestor has a RectTransform. Particles often have none themselves.
    m_onCanvas = false;
    for (auto* o = Owner().Get(); o && !m_onCanvas; o = o->Parent().Get()) m_onCanvas = bool(o->GetRect());
}

Ref<Material> Renderer::SharedMaterial(size_t meshPart) const {
    return meshPart < m_materials.size() ? m_materials[meshPart] : Ref<Material>();
}
void Renderer::SetSharedMaterial(Ref<Material> material, size_t meshPart) {
    if (m_materials.size() <= meshPart) m_materials.resize(meshPart + 1);
    m_materials[meshPart] = std::move(material);
    if (meshPart < m_isOwnMaterial.size()) m_isOwnMaterial[meshPart] = false;
}
Ref<Material> Renderer::OwnMaterial(size_t meshPart) {
    if (meshPart >= m_materials.size() || !m_materials[meshPart]) return {};
    m_isOwnMaterial.resize(m_materials.size());
    if (!m_isOwnMaterial[meshPart]) {
        m_materials[meshPart] = Material::Copy(*m_materials[meshPart]);
        m_isOwnMaterial[meshPart] = true;
    }
    return m_materials[meshPart];
}

Box Renderer::WorldBounds() const {
    auto& transform = *GetTransform();
    uint32_t moveCount = transform.MoveCount();  // changes with the position, rotation and scale
    if (m_boundsMoveCount == moveCount) return m_bounds;
    m_boundsMoveCount = moveCount;
    return m_bounds = TransformedBox(LocalBounds(), transform.LocalToWorld());
}

void Renderer::VisitMaterial(FieldVisitor& fields) {
    m_materials.resize(1);
    fields("material", m_materials[0]);
}
void Renderer::VisitSorting(FieldVisitor& fields) {
    fields("sortingLayer", sortingLayer);
    fields("sortingOrder", sortingOrder);
}

DrawCall Renderer::DrawCallFor(const Mesh& mesh, const Material& material,
                               const Vec4& lightmapScaleOffset) const {
    DrawCall call{
        .mesh = &mesh, .indexCount = static_cast<uint32_t>(mesh.indices.size()), .material = &material};
    call.toWorld = GetTransform()->LocalToWorld();
    call.object = Owner().Get();  // for tests
    call.lightmapScaleOffset = lightmapScaleOffset;
    auto& shader = material.GetShader();
    // If the shader has a property for the lightmap, the material sets the lightmap's scale and offset.
    if (shader && shader->HasProperty("_LightTex"))
        call.lightmapScaleOffset = {material.TextureTiling("_LightTex"), material.TextureOffset("_LightTex")};
    constexpr size_t maxMergedVertices = 300;  // merging copies them: too slow for large meshes
    call.canMerge = shader && !shader->preventsMerging && mesh.vertices.size() <= maxMergedVertices;
    return call;
}

// Adds the draw calls of all visible renderers. On a canvas, those with a negative sortingOrder are left out:
// the canvas draws them between its other objects. Elsewhere a negative sortingOrder counts as 0.
class RendererDrawSource {
public:
    static void Add(const Camera& camera, std::vector<SortableCall>& calls) {
        static std::vector<DrawCall> rendererCalls;
        Matrix view = camera.View();
        auto frustum = camera.Frustum();
        for (auto* renderer : activeRenderers) {
            auto& object = *renderer->Owner();
            bool isDrawnByCanvas = renderer->m_onCanvas && renderer->sortingOrder < 0;
            if (isDrawnByCanvas || !camera.visibleLayers.Has(object.Layer())) continue;
            Box bounds = renderer->WorldBounds();
            if (!frustum.Sees(bounds)) continue;
            rendererCalls.clear();
            Guarded(object.Name(), [&] { renderer->AddCalls(camera, rendererCalls); });  // logs errors
            // Within a sorting order, the distance decides what is drawn first. On a canvas it is that of the
            // position, in the canvas's plane: the centre of the bounds would change as particles move.
            Vec3 position = renderer->m_onCanvas ? object.GetTransform()->Position() : bounds.Centre();
            float distance = (view * Vec4(position, 1)).z;
            for (auto& call : rendererCalls)
                calls.push_back(
                    {renderer->sortingLayer, std::max(renderer->sortingOrder, 0), distance, call});
        }
    }
};
static const DrawSource registration(RendererDrawSource::Add);

void MeshRenderer::SetMesh(Ref<Mesh> mesh) {
    m_mesh = std::move(mesh);
    MarkBoundsDirty();
}

Box MeshRenderer::LocalBounds() const { return m_mesh ? m_mesh->Bounds() : Mesh::Cube()->Bounds(); }

void MeshRenderer::AddCalls(const Camera&, std::vector<DrawCall>& calls) {
    if (!m_mesh) {
        DebugUtil::LogError(Owner()->Name(), ": no mesh; drawn as a cube");
        SetMesh(Mesh::Cube());
    }
    static const auto defaultMaterial = Make<Material>(Shader::Find("Unlit/Mesh"));
    uint32_t first = 0;
    for (size_t part = 0; part < m_mesh->PartCount(); ++part) {
        auto* material = part < m_materials.size() ? m_materials[part].Get() : nullptr;
        DrawCall call =
            DrawCallFor(*m_mesh, material ? *material : *defaultMaterial, {lightmapScale, lightmapOffset});
        call.firstIndex = first;
        call.indexCount = m_mesh->PartEndIndex(part) - first;
        first = m_mesh->PartEndIndex(part);
        calls.push_back(call);
    }
}

void MeshRenderer::VisitFields(FieldVisitor& fields) {
    fields("mesh", m_mesh);
    fields("materials", m_materials);
    fields("lightmapScale", lightmapScale);
    fields("lightmapOffset", lightmapOffset);
    VisitSorting(fields);
    MarkBoundsDirty();  // the visitor may have changed the mesh
}
REGISTER_COMPONENT(MeshRenderer)

void SpriteRenderer::SetSprite(Ref<Sprite> sprite) {
    m_sprite = std::move(sprite);
    m_mesh = {};
    MarkBoundsDirty();
}
void SpriteRenderer::SetColour(const Colour& colour) {
    m_colour = colour;
    m_mesh = {};
}

Box SpriteRenderer::LocalBounds() const {
    if (!m_sprite) return {};
    constexpr float pixelsPerUnit = 100;
    Vec2 size = m_sprite->Size() / pixelsPerUnit, corner = -size * m_sprite->pivot;
    return {Vec3(corner, 0), Vec3(corner + size, 0)};
}

void SpriteRenderer::AddCalls(const Camera&, std::vector<DrawCall>& calls) {
    if (!m_sprite) return;
    if (!m_mesh) {
        auto bounds = LocalBounds();
        auto uv = m_sprite->UV();
        m_mesh = Mesh::Quad({bounds.min.x, bounds.min.y, bounds.Size().x, bounds.Size().y}, uv, m_colour);
    }
    static const auto defaultMaterial = Make<Material>(Shader::Find("UI/Default"));
    auto material = SharedMaterial();
    DrawCall call = DrawCallFor(*m_mesh, material ? *material : *defaultMaterial);
    call.texture = m_sprite->texture.Get();
    calls.push_back(call);
}

void SpriteRenderer::VisitFields(FieldVisitor& fields) {
    fields("sprite", m_sprite);
    fields("colour", m_colour);
    VisitMaterial(fields);
    VisitSorting(fields);
    m_mesh = {};  // the visitor may have changed the sprite or its colour
    MarkBoundsDirty();
}
REGISTER_COMPONENT(SpriteRenderer)

}  // namespace Platform
