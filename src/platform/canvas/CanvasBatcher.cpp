#include "platform/canvas/CanvasBatcher.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "platform/Log.h"
#include "platform/Rectangles.h"
#include "platform/SceneObject.h"
#include "platform/canvas/Mask.h"
#include "platform/canvas/Merge.h"
#include "platform/canvas/ScreenPoints.h"
#include "platform/render/Renderer.h"

namespace Platform {

// How graphics get to the screen: Collect() lists them as entries, and Build() creates their quads, as
// patches (one per texture). Write() copies the patches to the mesh that all graphics of the canvas share.
// MakeBatches() groups them into batches, each of which is drawn with one draw call. Only steps whose input
// has changed run again.

namespace {

// The bounding box of all points that were added.
struct Extent {
    Vec2 low{INFINITY}, high{-INFINITY};

    void Add(const Vec3& point) {
        low = glm::min(low, Vec2(point));
        high = glm::max(high, Vec2(point));
    }
    operator Rectangle() const { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
};

Rectangle Translated(const Rectangle& area, const Vec2& by) {
    return {area.x + by.x, area.y + by.y, area.width, area.height};
}
Rectangle Grown(const Rectangle& area, const Vec2& by) {  // on each side
    return {area.x - by.x, area.y - by.y, area.width + by.x * 2, area.height + by.y * 2};
}

bool IsTranslation(const Matrix& m) {
    return m[0] == Vec4(1, 0, 0, 0) && m[1] == Vec4(0, 1, 0, 0) && m[2] == Vec4(0, 0, 1, 0);
}

// Rounds the position to whole screen pixels, since text is blurred between them. The origin of the canvas is
// the centre of the screen.
Matrix OnWholePixels(Matrix toCanvas) {
    float scale = Canvas::ScaleFactor();
    for (int axis = 0; axis < 2; ++axis) {
        float middle = Camera::screenSize[axis] / 2;
        toCanvas[3][axis] = (std::round(toCanvas[3][axis] * scale + middle) - middle) / scale;
    }
    return toCanvas;
}

constexpr Rectangle everywhere{-1e9f, -1e9f, 2e9f, 2e9f};

// Bounds for hit tests. The margin is more than enough for text and lists, which snap to whole pixels.
Rectangle BoundsOf(const Graphic& graphic, const Matrix& toCanvas) {
    bool isFlat = toCanvas[0].z == 0 && toCanvas[1].z == 0 && toCanvas[3].z == 0;
    if (!isFlat) return everywhere;  // tilted out of the plane of the canvas
    auto rect = graphic.GetRect()->Rect();
    constexpr float margin = 16;
    Vec2 size = glm::abs(Vec2(toCanvas[0]) * rect.width) + glm::abs(Vec2(toCanvas[1]) * rect.height);
    Vec2 half = size / 2.0f + margin;
    Vec2 from = Vec2(toCanvas * Vec4(rect.Centre(), 0, 1)) - half;
    return {from.x, from.y, half.x * 2, half.y * 2};
}

// The active child of an object; null if it has none or several.
const SceneObject* OnlyChild(const SceneObject& object) {
    const SceneObject* only = nullptr;
    for (auto& child : object.Children()) {
        if (!child || !child->IsActive()) continue;
        if (only) return nullptr;
        only = child.Get();
    }
    return only;
}

// Converts triangles to quads, so that all draw calls can use the same index pattern. A triangle that isn't
// half of a quad gets its last corner twice.
void AppendQuads(const MeshBuilder& mesh, size_t firstIndex, size_t endIndex, std::vector<Vertex>& quads) {
    auto& indices = mesh.indices;
    auto vertex = [&](size_t i) { return mesh.vertices[indices[i]]; };
    quads.reserve((endIndex - firstIndex) / 6 * 4);
    for (size_t i = firstIndex; i + 2 < endIndex;) {
        // Two triangles with the corners 0, 1, 2 and 2, 3, 0.
        bool isQuad = i + 5 < endIndex && indices[i + 2] == indices[i + 3] && indices[i] == indices[i + 5];
        quads.insert(quads.end(), {vertex(i), vertex(i + 1), vertex(i + 2), vertex(isQuad ? i + 4 : i + 2)});
        i += isQuad ? 6 : 3;
    }
}

// Applies a matrix to points. Most matrices only translate, which is faster.
class PointTransform {
public:
    explicit PointTransform(const Matrix& toCanvas)
        : m_toCanvas(toCanvas), m_isTranslation(IsTranslation(toCanvas)) {}
    Vec3 operator()(const Vec3& point) const {
        return m_isTranslation ? point + Vec3(m_toCanvas[3]) : Vec3(m_toCanvas * Vec4(point, 1));
    }

private:
    const Matrix& m_toCanvas;
    const bool m_isTranslation;
};

struct CopyResult {
    Extent extent;
    bool visible;  // always true for the shape of a mask, which is drawn even if it is transparent
};
// Writes the vertices of a patch to the mesh, with the graphic's transform and alpha.
CopyResult CopyVertices(const Patch& patch, const RenderData& data, const PointTransform& transform,
                        Vertex* to) {
    CopyResult result{{}, data.maskShape != RenderData::MaskShape::None};
    for (auto& vertex : patch.vertices) {
        *to = vertex;
        // Graphics have no lightmap: uv1 gives shaders the position within the graphic instead.
        to->uv1 = Vec2(vertex.position);
        to->position = transform(vertex.position);
        result.extent.Add(to->position);
        if (data.maskShape == RenderData::MaskShape::Hidden)
            to->colour[3] = 255;  // the colour's alpha mustn't change where the mask clips
        else if (data.alpha != 1)
            to->colour[3] = static_cast<uint8_t>(std::lround(vertex.colour[3] * data.alpha));
        result.visible = result.visible || to->colour[3];
        ++to;
    }
    return result;
}

const Ref<Material>& DefaultMaterial() {
    static const Ref<Material> material = Make<Material>(Shader::Find("UI/Default"));
    return material;
}

// For the shapes of masks. Discards transparent pixels, so that masks clip to the outline of their image.
const Ref<Material>& ShapeMaterial() {
    static const Ref<Material> material = [] {
        auto shape = Material::Copy(*DefaultMaterial());
        shape->SetKeyword("ALPHA_CLIP", true);
        return shape;
    }();
    return material;
}

// Returns the index of a value in the list, and adds it if it is new. Searches backwards, since recently
// added values are the most likely ones.
template <class T>
int FindOrAdd(std::vector<T>& list, const T& value) {
    auto found = std::find(list.rbegin(), list.rend(), value);
    if (found != list.rend()) return static_cast<int>(list.rend() - found) - 1;
    list.push_back(value);
    return static_cast<int>(list.size()) - 1;
}

bool SeesLayerOf(const Camera& camera, const SceneObject& object) {
    return camera.visibleLayers.Has(object.Layer());
}

}  // namespace

CanvasBatcher::CanvasBatcher(Canvas& canvas) : m_canvas(canvas) { NewMesh(); }
CanvasBatcher::~CanvasBatcher() {
    for (auto& entry : m_entries)
        if (auto* graphic = entry.graphic.Get(); graphic && graphic->m_renderData->batcher == this)
            graphic->m_renderData->batcher = nullptr;
}

CanvasBatcher* CanvasBatcher::Of(const SceneObject& object) {
    auto* canvas = Canvas::DrawingCanvas(object).Get();
    return canvas ? canvas->m_batcher.get() : nullptr;
}

void CanvasBatcher::Update() {
    if (m_treeDirty || !m_dirtyGraphics.empty()) ++hitTestRevision;
    if (m_treeDirty) CollectAll();
    for (auto& graphic : std::exchange(m_dirtyGraphics, {}))
        if (graphic && graphic->m_renderData->batcher == this && graphic->m_renderData->isDirty) {
            Build(*graphic);
            Write(*graphic);
            m_entries[graphic->m_renderData->entry].bounds =
                BoundsOf(*graphic, graphic->m_renderData->toCanvas);
        }
    if (m_batchesDirty) MakeBatches();
}

void CanvasBatcher::QueueRebuild(Graphic& graphic) {
    m_dirtyGraphics.emplace_back(&graphic);
    // The graphic may have grown: hit tests mustn't skip it until Update() has computed its new bounds.
    m_entries[graphic.m_renderData->entry].bounds = everywhere;
}

void CanvasBatcher::Detach(Graphic& graphic) {
    auto& data = *graphic.m_renderData;
    if (data.meshNumber == m_meshNumber)
        for (auto& patch : data.patches)
            if (uint32_t capacity = std::exchange(patch.capacity, 0))
                m_freeRanges[capacity].push_back(patch.firstQuad);
    data.isWritten = false;
    data.batcher = nullptr;
    m_treeDirty = true;
}

void CanvasBatcher::CollectAll() {
    m_treeDirty = false;
    m_batchesDirty = true;
    uint32_t quadsUsed = 0;
    for (auto& entry : m_entries)
        if (auto* graphic = entry.graphic.Get(); graphic && graphic->m_renderData->batcher == this) {
            graphic->m_renderData->batcher = nullptr;  // Collect() attaches it again if it is still here
            for (auto& patch : graphic->m_renderData->patches) quadsUsed += patch.capacity;
        }
    if (m_allocatedQuads > 2 * quadsUsed + 1000) NewMesh();  // most of the old mesh is unused
    m_entries.clear();
    m_masks.clear();
    m_nested.clear();
    m_canvasObjects.clear();
    Collect(*m_canvas.Owner(), {});
}

// Adds entries for the graphics, masks and renderers of an object and all descendants.
void CanvasBatcher::Collect(SceneObject& object, Inherited inherited) {
    auto* canvas = object.Get<Canvas>().Get();
    if (canvas && canvas != &m_canvas) {
        if (!canvas->IsActive()) return;
        if (canvas->overrideSorting) {  // drawn by its own batcher
            m_nested.emplace_back(canvas);
            return;
        }
    }
    if (canvas) {
        // The layer of a canvas's object decides which cameras see its graphics.
        inherited.canvasIndex = static_cast<int>(m_canvasObjects.size());
        m_canvasObjects.emplace_back(&object);
    }
    // The alpha of CanvasGroups on the canvas object and above it is applied by AddCalls().
    if (canvas != &m_canvas) inherited.alpha *= CanvasGroup::AlphaOf(object);
    // Scroll content is the only child of a mask, such as a long list. It can scroll without changes to the
    // mesh: its vertices don't include its offset, which is added when they are drawn.
    if (auto* content = AsScrollContent(object)) {
        UpdateScrollContent(*content, inherited.toCanvas, inherited.alpha);
        content->offsetAtLastBatching = content->offset;  // it hasn't scrolled yet
    }

    auto* mask = object.Get<Mask>().Get();
    int depth = inherited.mask < 0 ? 0 : m_masks[inherited.mask].depth + 1;
    bool clips = mask && mask->IsActive() && depth < Mask::maxDepth;
    Graphic* shape = nullptr;  // the object's first graphic, if a mask clips to its shape
    for (auto& component : object.Components()) {
        if (!component || !component->IsActive()) continue;
        if (auto* graphic = As<Graphic>(component.Raw())) {
            auto type = Entry::Type::Graphic;
            auto maskShape = RenderData::MaskShape::None;
            if (clips && !shape) {
                shape = graphic;
                type = Entry::Type::MaskStart;
                maskShape = mask->showGraphic ? RenderData::MaskShape::Shown : RenderData::MaskShape::Hidden;
                m_masks.push_back({inherited.mask, depth, mask->showGraphic, /*content=*/{}});
                inherited.mask = static_cast<int>(m_masks.size()) - 1;
            }
            m_entries.push_back({type, graphic, /*renderer=*/{}, inherited.canvasIndex, inherited.mask, {}});
            Attach(*graphic, maskShape);
            SetTransform(*graphic, inherited.toCanvas, inherited.alpha);
        } else if (auto* renderer = As<Renderer>(component.Raw())) {
            m_entries.push_back(
                {Entry::Type::Renderer, /*graphic=*/{}, renderer, inherited.canvasIndex, inherited.mask, {}});
        }
    }
    // All that a mask clips is drawn with the same offset. So the mask has scroll content only if it clips a
    // single child, and no second graphic on its own object.
    if (shape && object.GetAll<Graphic>().size() == 1)
        m_masks[inherited.mask].content.object = OnlyChild(object);
    for (auto& child : object.Children()) {
        if (!child || !child->IsActive()) continue;
        Inherited below = inherited;
        below.toCanvas = inherited.toCanvas * child->GetTransform()->LocalToParent();
        Collect(*child, below);
    }
    if (shape)
        m_entries.push_back(
            {Entry::Type::MaskEnd, shape, /*renderer=*/{}, inherited.canvasIndex, inherited.mask, {}});
}

// Makes this batcher draw the graphic. Keeps vertices that are already in its mesh, unless the graphic became
// the shape of a mask or is no longer one.
void CanvasBatcher::Attach(Graphic& graphic, RenderData::MaskShape maskShape) {
    auto& data = *graphic.m_renderData;
    data.batcher = this;
    data.entry = m_entries.size() - 1;
    if (data.meshNumber != m_meshNumber)
        for (auto& patch : data.patches) patch.capacity = 0;  // their vertices were in another mesh
    if (data.meshNumber != m_meshNumber || data.maskShape != maskShape) data.isWritten = false;
    data.meshNumber = m_meshNumber;
    data.maskShape = maskShape;
    if (data.isDirty) Build(graphic);
}

CanvasBatcher::ScrollContent* CanvasBatcher::AsScrollContent(const SceneObject& object) {
    for (auto& mask : m_masks)
        if (mask.content.object == &object) return &mask.content;
    return nullptr;
}

// Removes the translation from `toCanvas`, and stores it as the offset of the content. Returns whether the
// content's vertices must be rewritten.
bool CanvasBatcher::UpdateScrollContent(ScrollContent& content, Matrix& toCanvas, float alpha) {
    content.offset = Vec2(0);  // stays 0 for rotated or scaled content, whose vertices are rewritten instead
    if (IsTranslation(toCanvas)) {
        float scale = Canvas::ScaleFactor();
        content.offset = glm::round(Vec2(toCanvas[3]) * scale) / scale;
        toCanvas[3] = {0, 0, toCanvas[3].z, 1};
    }
    Vec2 scrolled = glm::abs(content.offset - content.offsetAtLastBatching);
    // Beyond this room, rows become visible that the batches don't contain.
    if (scrolled.x > content.roomToScroll.x || scrolled.y > content.roomToScroll.y) m_batchesDirty = true;

    auto* transform = content.object->GetRect().Get();
    Rectangle rect = transform ? transform->Rect() : Rectangle{};
    bool mustRewrite = content.toCanvas != toCanvas || content.alpha != alpha || content.rect != rect;
    content.toCanvas = toCanvas;
    content.alpha = alpha;
    content.rect = rect;
    return mustRewrite;
}

Vec2 CanvasBatcher::ScrollOffset(int mask) const {
    Vec2 offset(0);
    for (; mask >= 0; mask = m_masks[mask].outer) offset += m_masks[mask].content.offset;
    return offset;
}

void CanvasBatcher::UpdateMatrixAndAlpha(SceneObject& changed) {
    ++hitTestRevision;
    auto* top = m_canvas.Owner().Get();
    // If the canvas itself moves, only the matrix of its draw calls changes.
    if (m_treeDirty || &changed == top) return;
    // Multiply from the top down as Collect() does: matrices are compared bit by bit, so rounding must match.
    std::vector<SceneObject*> path;
    for (auto* o = &changed; o != top; o = o->Parent().Get()) path.push_back(o);
    Matrix toCanvas(1);
    float alpha = 1;
    for (size_t i = path.size(); i--;) {
        toCanvas = toCanvas * path[i]->GetTransform()->LocalToParent();
        if (i == 0) break;  // SetTreeTransform() applies the alpha and the scrolling of the changed object
        alpha *= CanvasGroup::AlphaOf(*path[i]);
        // Vertices of scroll content don't include its scroll offset.
        if (auto* content = AsScrollContent(*path[i])) toCanvas = content->toCanvas;
    }
    for (auto& graphic : changed.GetAll<Graphic>()) graphic->m_renderData->movedItself = true;
    SetTreeTransform(changed, toCanvas, alpha);
}

void CanvasBatcher::SetTreeTransform(SceneObject& object, Matrix toCanvas, float alpha) {
    if (!object.IsActive()) return;
    if (auto* canvas = object.Get<Canvas>().Get(); canvas && (canvas->overrideSorting || !canvas->IsActive()))
        return;  // not drawn by this batcher
    alpha *= CanvasGroup::AlphaOf(object);
    // If the object only scrolls, its vertices and those of its descendants stay as they are.
    if (auto* content = AsScrollContent(object); content && !UpdateScrollContent(*content, toCanvas, alpha))
        return;
    for (auto& component : object.Components())
        if (auto* graphic = As<Graphic>(component.Get()); graphic && graphic->m_renderData->batcher == this)
            SetTransform(*graphic, toCanvas, alpha);
    for (auto& child : object.Children())
        if (child) SetTreeTransform(*child, toCanvas * child->GetTransform()->LocalToParent(), alpha);
}

void CanvasBatcher::SetTransform(Graphic& graphic, const Matrix& toCanvas, float alpha) {
    auto& data = *graphic.m_renderData;
    m_entries[data.entry].bounds = BoundsOf(graphic, toCanvas);
    Matrix aligned = graphic.IsText() && IsTranslation(toCanvas) ? OnWholePixels(toCanvas) : toCanvas;
    if (data.isWritten && data.toCanvas == aligned && data.alpha == alpha) return;
    // If the graphic was moved with an ancestor, reset its reserved areas. Otherwise, Write() would enlarge
    // them to include both positions.
    if (data.toCanvas != aligned && !data.movedItself)
        for (auto& patch : data.patches) patch.reservedArea = {};
    data.toCanvas = aligned;
    data.alpha = alpha;
    Write(graphic);
}

// Creates the patches of a graphic, in its local space.
void CanvasBatcher::Build(Graphic& graphic) {
    static MeshBuilder mesh;  // static to reuse its memory
    auto& data = *graphic.m_renderData;
    data.isDirty = false;
    data.isWritten = false;
    mesh.Clear();
    Guarded(graphic.Owner()->Name(), [&] {
        graphic.Fill(mesh);
        for (auto& effect : graphic.Owner()->GetAll<MeshEffect>())
            if (effect->IsActive()) effect->ModifyMesh(mesh);
    });
    ++Canvas::frameCounts.graphicsRebuilt;

    auto sections = mesh.Sections();
    if (sections.empty()) sections.push_back({0, graphic.MainTexture()});
    if (data.patches.size() != sections.size()) m_batchesDirty = true;
    data.patches.resize(sections.size());
    for (size_t i = 0; i < sections.size(); ++i) {
        auto& patch = data.patches[i];
        auto& texture = sections[i].texture ? sections[i].texture : Texture::White();
        if (patch.texture != texture) m_batchesDirty = true;
        patch.texture = texture;
        patch.vertices.clear();
        size_t end = i + 1 < sections.size() ? sections[i + 1].firstIndex : mesh.indices.size();
        AppendQuads(mesh, sections[i].firstIndex, end, patch.vertices);
    }
}

// Transforms the patches to canvas coordinates, and writes them to the mesh.
void CanvasBatcher::Write(Graphic& graphic) {
    auto& data = *graphic.m_renderData;
    bool wasWritten = std::exchange(data.isWritten, true);
    PointTransform transform(data.toCanvas);
    for (auto& patch : data.patches) {
        EnsureCapacity(patch, graphic.IsText());
        if (!patch.capacity) continue;
        size_t first = patch.firstQuad * size_t{4}, size = patch.capacity * size_t{4},
               used = patch.vertices.size();
        auto* to = &m_mesh->vertices[first];
        auto written = CopyVertices(patch, data, transform, to);
        if (!wasWritten) std::fill_n(to + used, size - used, Vertex{});  // unused capacity must draw nothing
        m_mesh->MarkVerticesDirty(first, size);

        if (patch.vertices.empty()) continue;
        if (written.visible != patch.visible) m_batchesDirty = true;
        patch.visible = written.visible;
        // The batches were made for the reserved area, and remain valid while the quads stay inside.
        if (ContainsRectangle(patch.reservedArea, written.extent)) continue;
        // Include the whole rectangle of a label: its next text will probably fit into that.
        if (graphic.IsText())
            for (auto& corner : graphic.GetRect()->LocalCorners()) written.extent.Add(transform(corner));
        Rectangle area = written.extent;
        if (patch.reservedArea == Rectangle{})
            patch.reservedArea = area;
        else if (data.movedItself)  // it will probably move on: leave room for some frames
            patch.reservedArea = Grown(area, Vec2(area.width, area.height) / 2.0f);
        else  // its quads have changed, and may change back
            patch.reservedArea = BoundingRectangle(patch.reservedArea, area);
        m_batchesDirty = true;
    }
    data.movedItself = false;
}

void CanvasBatcher::EnsureCapacity(Patch& patch, bool isText) {
    if (patch.capacity < patch.Quads()) {
        // Labels often change their length, images hardly ever.
        patch.capacity = patch.Quads() + (isText ? patch.Quads() / 2 + 4 : 0);
        patch.firstQuad = AllocateQuads(patch.capacity);
        m_batchesDirty = true;
    }
    size_t end = (patch.firstQuad + patch.capacity) * size_t{4};
    if (patch.capacity && m_mesh->vertices.size() < end) {
        m_mesh->vertices.resize(std::max(end, m_mesh->vertices.size() * 3 / 2));
        m_mesh->MarkAllDirty();
    }
}

uint32_t CanvasBatcher::AllocateQuads(uint32_t quads) {
    // Reuse a freed range of the same size: new list rows are usually as large as removed ones.
    if (auto free = m_freeRanges.find(quads); free != m_freeRanges.end() && !free->second.empty()) {
        uint32_t first = free->second.back();
        free->second.pop_back();
        return first;
    }
    return std::exchange(m_allocatedQuads, m_allocatedQuads + quads);
}

void CanvasBatcher::NewMesh() {
    static int meshes = 0;
    m_meshNumber = ++meshes;
    m_mesh = Make<Mesh>();
    m_allocatedQuads = 0;
    m_freeRanges.clear();
}

void CanvasBatcher::MakeBatches() {
    m_batchesDirty = false;
    std::vector<BatchItem> items;
    std::vector<Mergeable> mergeables;
    ListItems(items, mergeables);

    m_batches.clear();
    std::vector<uint32_t> indices;
    indices.reserve(m_mesh->indices.size());
    for (auto& itemIndices : MergeIntoDrawCalls(mergeables)) {
        Batch batch = BatchFor(items[itemIndices.front()]);
        batch.firstIndex = static_cast<uint32_t>(indices.size());
        for (uint32_t itemIndex : itemIndices) {
            auto* patch = items[itemIndex].patch;
            if (!patch) continue;
            if (IsBackground(items[itemIndex])) batch.backgrounds.push_back(patch->firstQuad * 4);
            for (uint32_t v = patch->firstQuad * 4; v < (patch->firstQuad + patch->capacity) * 4; v += 4)
                indices.insert(indices.end(), {v, v + 1, v + 2, v + 2, v + 3, v});
        }
        batch.indexCount = static_cast<uint32_t>(indices.size()) - batch.firstIndex;
        m_batches.push_back(std::move(batch));
    }
    if (m_mesh->indices == indices) return;
    m_mesh->indices = std::move(indices);
    m_mesh->MarkIndicesDirty();
}

void CanvasBatcher::ListItems(std::vector<BatchItem>& items, std::vector<Mergeable>& mergeables) {
    items.reserve(m_entries.size());
    mergeables.reserve(m_entries.size());
    // Patches are of the same kind, and can share a draw call, if their material, texture, mask and canvas
    // are equal. Mergeable::kind is an index in this list.
    std::vector<std::tuple<const void*, const void*, int, int>> kinds;
    constexpr int neverShared = -1;
    for (auto& entry : m_entries) {
        auto* graphic = entry.graphic.Get();
        if (!graphic) {  // a renderer, which may draw anywhere
            items.push_back({&entry, nullptr, {}});
            mergeables.push_back({neverShared, everywhere});
            continue;
        }
        bool isShape = entry.IsMaskShape();
        auto& patches = graphic->m_renderData->patches;
        if (entry.type == Entry::Type::MaskStart) UpdateArea(m_masks[entry.mask], patches);
        auto material = graphic->GetMaterial();
        Vec2 offset = ScrollOffset(ClippingMask(entry));
        for (auto& patch : patches) {
            // With the default material (null), transparent vertices draw nothing. Others may draw them.
            if (!patch.capacity || (!patch.visible && !material)) continue;
            Rectangle area = Translated(patch.reservedArea, offset);
            if (entry.mask >= 0) area = Intersection(area, m_masks[entry.mask].area);
            if (area.width <= 0 || area.height <= 0) continue;
            int kind = neverShared;
            if (!isShape)
                kind = FindOrAdd(kinds, {material.Raw(), patch.texture.Raw(), entry.mask, entry.canvasIndex});
            items.push_back({&entry, &patch,
                             material  ? material
                             : isShape ? ShapeMaterial()
                                       : DefaultMaterial()});
            mergeables.push_back({kind, area});
        }
    }
}

void CanvasBatcher::UpdateArea(MaskState& mask, const std::vector<Patch>& shapePatches) {
    for (auto& patch : shapePatches)
        mask.area = &patch == &shapePatches.front() ? patch.reservedArea
                                                    : BoundingRectangle(mask.area, patch.reservedArea);
    mask.area = Translated(mask.area, ScrollOffset(mask.outer));
    if (mask.outer >= 0) mask.area = Intersection(mask.area, m_masks[mask.outer].area);
    // A list that has scrolled will probably scroll on: include the rows that will soon be visible.
    auto& content = mask.content;
    bool isScrolling = content.offset != content.offsetAtLastBatching;
    content.roomToScroll = Vec2(mask.area.width, mask.area.height) * (isScrolling ? 0.5f : 0);
    content.offsetAtLastBatching = content.offset;
    mask.area = Grown(mask.area, content.roomToScroll);
}

// Returns a batch with the properties that all its items share, still without its range of indices.
CanvasBatcher::Batch CanvasBatcher::BatchFor(const BatchItem& firstItem) const {
    auto& entry = *firstItem.entry;
    Batch batch;
    batch.canvasIndex = entry.canvasIndex;
    batch.renderer = entry.renderer;
    if (!firstItem.patch) return batch;
    batch.material = firstItem.material;
    batch.texture = firstItem.patch->texture;
    batch.object = entry.graphic->Owner();
    batch.clippingMask = ClippingMask(entry);
    if (entry.mask >= 0) batch.stencil = StencilOf(entry, m_masks[entry.mask]);
    return batch;
}

// Each nested mask has one stencil bit. Its shape is drawn twice: to set the bit, and at the end to clear it.
// Items are drawn only where the bits of all masks around them are set.
Stencil CanvasBatcher::StencilOf(const Entry& entry, const MaskState& mask) {
    bool isShape = entry.IsMaskShape();
    auto bits = static_cast<uint8_t>((1 << (isShape ? mask.depth : mask.depth + 1)) - 1);
    Stencil stencil{bits, bits};
    if (isShape) {
        stencil.writeBits = static_cast<uint8_t>(1 << mask.depth);
        stencil.addsMask = entry.type == Entry::Type::MaskStart;
        stencil.removesMask = !stencil.addsMask;
        stencil.writesColour = stencil.addsMask && mask.showsGraphic;
    }
    return stencil;
}

// Whether the item may cover everything drawn before it: a single quad with an opaque texture, at least as
// large as the canvas. Its position and alpha can change without new batches, so CoversAll() checks them.
bool CanvasBatcher::IsBackground(const BatchItem& item) {
    auto& patch = *item.patch;
    return patch.reservedArea.width >= RectTransform::canvasSize.x &&
           patch.reservedArea.height >= RectTransform::canvasSize.y && patch.Quads() == 1 &&
           patch.texture->IsOpaque() && item.entry->mask < 0 && item.material == DefaultMaterial();
}

bool CanvasBatcher::IsSeen(const Batch& batch, const Camera& camera) const {
    auto* canvasObject = m_canvasObjects[batch.canvasIndex].Get();
    return canvasObject && SeesLayerOf(camera, *canvasObject);
}

// Whether one of the batch's backgrounds is opaque and covers all that the camera sees.
bool CanvasBatcher::CoversAll(const Batch& batch, const Camera& camera) const {
    if (batch.backgrounds.empty()) return false;
    Matrix toClip = camera.Projection() * camera.View() * m_canvas.GetTransform()->LocalToWorld();
    return std::any_of(batch.backgrounds.begin(), batch.backgrounds.end(), [&](uint32_t first) {
        // Each corner of the quad must lie on or beyond the same corner of the screen, in clip space.
        for (auto corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
            auto& vertex = m_mesh->vertices[first++];
            Vec4 clip = toClip * Vec4(vertex.position, 1);
            Vec2 reach = Vec2(clip) * corner;
            constexpr float almost = 0.9999f;  // tolerates a fraction of a pixel
            if (vertex.colour[3] < 255 || std::min(reach.x, reach.y) < clip.w * almost ||
                std::abs(clip.z) > clip.w)
                return false;
        }
        return true;
    });
}
bool CanvasBatcher::CoversAll(const Camera& camera) const {
    return std::any_of(m_batches.begin(), m_batches.end(),
                       [&](auto& batch) { return CoversAll(batch, camera) && IsSeen(batch, camera); });
}

void CanvasBatcher::AddCalls(const Camera& camera, float alpha, std::vector<SortableCall>& calls) const {
    auto& toWorld = m_canvas.GetTransform()->LocalToWorld();
    float distance = (camera.View() * toWorld[3]).z;
    SortableCall canvasCall{m_canvas.sortingLayer, m_canvas.sortingOrder, distance, {}};
    std::vector<DrawCall> rendererCalls;
    for (auto& batch : m_batches) {
        if (auto* renderer = batch.renderer.Get()) {
            // Only renderers with a negative sortingOrder are drawn as a part of the canvas.
            if (renderer->sortingOrder >= 0 || !renderer->IsActive() ||
                !SeesLayerOf(camera, *renderer->Owner()))
                continue;
            rendererCalls.clear();
            renderer->AddCalls(camera, rendererCalls);
            SortableCall rendererCall = canvasCall;
            rendererCall.sortingLayer = renderer->sortingLayer;
            for (auto& call : rendererCalls) {
                rendererCall.call = call;
                // Only materials from MaskedMaterials are clipped. One bit per mask, as in StencilOf().
                int maskDepth = MaskedMaterials::DepthOf(call.material);
                auto& stencil = rendererCall.call.stencil;
                stencil.reference = stencil.readBits = static_cast<uint8_t>((1 << maskDepth) - 1);
                calls.push_back(rendererCall);
            }
        } else if (batch.indexCount) {
            if (!IsSeen(batch, camera)) continue;
            auto& call = canvasCall.call;
            call.mesh = m_mesh.Get();
            call.firstIndex = batch.firstIndex;
            call.indexCount = batch.indexCount;
            call.material = batch.material.Get();
            call.texture = batch.texture.Get();
            call.toWorld = glm::translate(toWorld, Vec3(ScrollOffset(batch.clippingMask), 0));
            call.stencil = batch.stencil;
            call.alpha = alpha;
            call.object = batch.object.Get();
            canvasCall.coversAll = alpha == 1 && CoversAll(batch, camera);
            calls.push_back(canvasCall);
        }
    }
}

void CanvasBatcher::EachGraphic(const std::function<Camera*(const SceneObject&)>& cameraFor,
                                const Vec2* screen,
                                const std::function<void(Graphic&, Camera&)>& visit) const {
    struct View {
        Camera* camera;
        std::optional<Vec2> point;  // the screen point in canvas coordinates; if empty, no graphic is skipped
    };
    auto rect = m_canvas.GetRect();
    // Graphics are skipped by the bounds of their entries, which are outdated while the tree is dirty.
    bool canSkip = screen && rect && !m_treeDirty;
    std::vector<View> views;                      // one for each of m_canvasObjects
    for (auto& canvasObject : m_canvasObjects) {  // null if it was destroyed since the last frame
        Camera* camera = canvasObject ? cameraFor(*canvasObject) : nullptr;
        views.push_back(
            {camera, camera && canSkip ? ScreenToLocalOnPlane(*rect, *screen, camera) : std::nullopt});
    }
    for (auto& entry : m_entries) {
        auto& [camera, point] = views[static_cast<size_t>(entry.canvasIndex)];
        // MaskEnd has the same graphic as MaskStart.
        if (!camera || entry.type == Entry::Type::MaskEnd) continue;
        // The bounds don't include scroll offsets, so subtract them from the point.
        if (point && !entry.bounds.Contains(*point - ScrollOffset(ClippingMask(entry)))) continue;
        if (auto* graphic = entry.graphic.Get()) visit(*graphic, *camera);
    }
}

}  // namespace Platform
