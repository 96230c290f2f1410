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

// A CanvasBatcher draws the graphics of a canvas, such as images and labels, with few draw calls. In each
// frame, only those of the following steps run whose input has changed:
// 1. Collect() lists the graphics, masks and renderers (such as particles) on the canvas, as entries.
// 2. Build() creates the quads of a graphic, as patches (one per texture).
// 3. Write() copies the patches to the mesh that all graphics of the canvas share.
// 4. MakeBatches() groups the patches into batches. AddCalls() then adds one draw call for each.

namespace {

constexpr Rectangle everywhere{-1e9f, -1e9f, 2e9f, 2e9f};

Rectangle Translated(const Rectangle& area, const Vec2& by) {
    return {area.x + by.x, area.y + by.y, area.width, area.height};
}
Rectangle Grown(const Rectangle& area, const Vec2& by) {  // on each side
    return {area.x - by.x, area.y - by.y, area.width + by.x * 2, area.height + by.y * 2};
}

bool IsTranslation(const Matrix& m) {
    return m[0] == Vec4(1, 0, 0, 0) && m[1] == Vec4(0, 1, 0, 0) && m[2] == Vec4(0, 0, 1, 0);
}

// Bounds of a graphic on the canvas. Hit tests skip the graphic outside of them, so they mustn't be too
// small: the margin is more than enough for text and lists, which snap to whole pixels.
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
    if (m_treeDirty || !m_dirtyGraphics.empty()) ++hitTestRevision;  // earlier hit tests are outdated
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
    if (data.meshNumber == m_meshNumber)  // free the ranges that its patches have in the mesh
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
            graphic->m_renderData->batcher = nullptr;  // Collect() attaches it if it is still on the canvas
            for (auto& patch : graphic->m_renderData->patches) quadsUsed += patch.capacity;
        }
    if (m_allocatedQuads > 2 * quadsUsed + 1000) NewMesh();  // most of the old mesh is unused
    m_entries.clear();
    m_masks.clear();
    m_nested.clear();
    m_canvasObjects.clear();
    Collect(*m_canvas.Owner(), {});
}

// Adds entries for an object and all descendants. If the object has a mask, its first graphic is the mask's
// shape, to which all descendants are clipped. If it also has just one child, such as a long list, this child
// is the mask's scroll content: its vertices don't include its scroll offset, which is added when they are
// drawn. So scrolling doesn't change the mesh.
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
    // A CanvasGroup fades its whole tree. Those on the canvas object and above it are applied by AddCalls().
    if (canvas != &m_canvas) inherited.alpha *= CanvasGroup::AlphaOf(object);
    if (auto* content = AsScrollContent(object)) {
        UpdateScrollContent(*content, inherited.toCanvas, inherited.alpha);
        inherited.toCanvas = content->toCanvas;  // without the scroll offset
        // CollectAll() has discarded the old value. With this one, the list doesn't count as scrolling.
        content->offsetAtLastBatching = content->offset;
    }

    auto addEntry = [&](Entry::Type type, Graphic* graphic, Renderer* renderer) {
        m_entries.push_back({type, graphic, renderer, inherited.canvasIndex, inherited.mask, /*bounds=*/{}});
    };
    auto* mask = object.Get<Mask>().Get();
    int depth = inherited.mask < 0 ? 0 : m_masks[inherited.mask].depth + 1;  // number of masks around it
    bool clips = mask && mask->IsActive() && depth < Mask::maxDepth;
    Graphic* shape = nullptr;  // the shape of this object's mask; null if there is none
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
            addEntry(type, graphic, nullptr);
            Attach(*graphic, maskShape);
            SetTransform(*graphic, inherited.toCanvas, inherited.alpha);
        } else if (auto* renderer = As<Renderer>(component.Raw())) {
            addEntry(Entry::Type::Renderer, nullptr, renderer);
        }
    }
    // Everything that the mask clips gets the scroll offset. That would include a second graphic on this
    // object, which mustn't scroll: if there is one, the mask has no scroll content.
    if (shape && object.GetAll<Graphic>().size() == 1)
        m_masks[inherited.mask].content.object = OnlyChild(object);
    for (auto& child : object.Children()) {
        if (!child || !child->IsActive()) continue;
        Inherited below = inherited;
        below.toCanvas = inherited.toCanvas * child->GetTransform()->LocalToParent();
        Collect(*child, below);
    }
    if (shape) addEntry(Entry::Type::MaskEnd, shape, nullptr);
}

// Makes this batcher draw the graphic. Keeps vertices that are already in its mesh, unless the graphic became
// the shape of a mask or is no longer one, which can change their alpha.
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

// Splits `toCanvas` into content.offset and content.toCanvas, the matrix for the vertices. Returns whether
// the vertices must be rewritten.
bool CanvasBatcher::UpdateScrollContent(ScrollContent& content, const Matrix& toCanvas, float alpha) {
    Matrix withoutOffset = toCanvas;
    content.offset = Vec2(0);  // stays 0 for rotated or scaled content, whose vertices are rewritten instead
    if (IsTranslation(toCanvas)) {
        float scale = Canvas::ScaleFactor();
        content.offset = glm::round(Vec2(toCanvas[3]) * scale) / scale;  // in whole screen pixels
        withoutOffset[3] = {0, 0, toCanvas[3].z, 1};
    }
    // Beyond roomToScroll, rows become visible that the batches don't contain.
    Vec2 scrolled = glm::abs(content.offset - content.offsetAtLastBatching);
    if (scrolled.x > content.roomToScroll.x || scrolled.y > content.roomToScroll.y) m_batchesDirty = true;

    auto* transform = content.object->GetRect().Get();
    Rectangle rect = transform ? transform->Rect() : Rectangle{};  // children can be anchored to its edges
    bool mustRewrite = content.toCanvas != withoutOffset || content.alpha != alpha || content.rect != rect;
    content.toCanvas = withoutOffset;
    content.alpha = alpha;
    content.rect = rect;
    return mustRewrite;
}

// The innermost mask that clips an entry; -1 if there is none. A mask doesn't clip its own shape.
int CanvasBatcher::ClippingMask(const Entry& entry) const {
    return entry.IsMaskShape() ? m_masks[entry.mask].outer : entry.mask;
}

// The scroll offset of everything that a mask clips. If lists scroll inside others, their offsets add up.
Vec2 CanvasBatcher::ScrollOffset(int mask) const {
    Vec2 offset(0);
    for (; mask >= 0; mask = m_masks[mask].outer) offset += m_masks[mask].content.offset;
    return offset;
}

// Converts triangles to quads, so that all draw calls can use the same index pattern. A triangle that isn't
// half of a quad gets its last corner twice.
static void AppendQuads(const MeshBuilder& mesh, size_t first, size_t end, std::vector<Vertex>& quads) {
    auto& indices = mesh.indices;
    auto vertex = [&](size_t i) { return mesh.vertices[indices[i]]; };
    quads.reserve((end - first) / 6 * 4);
    for (size_t i = first; i + 2 < end;) {
        // Two triangles with the corners 0, 1, 2 and 2, 3, 0.
        bool isQuad = i + 5 < end && indices[i + 2] == indices[i + 3] && indices[i] == indices[i + 5];
        quads.insert(quads.end(), {vertex(i), vertex(i + 1), vertex(i + 2), vertex(isQuad ? i + 4 : i + 2)});
        i += isQuad ? 6 : 3;
    }
}

// Creates the patches of a graphic, in its local space.
void CanvasBatcher::Build(Graphic& graphic) {
    static MeshBuilder mesh;  // static to reuse its memory
    auto& data = *graphic.m_renderData;
    data.isDirty = false;
    data.isWritten = false;
    mesh.Clear();
    Guarded(graphic.Owner()->Name(), [&] {  // logs exceptions, with this name
        graphic.Fill(mesh);
        for (auto& effect : graphic.Owner()->GetAll<MeshEffect>())
            if (effect->IsActive()) effect->ModifyMesh(mesh);
    });
    ++Canvas::frameCounts.graphicsRebuilt;

    auto sections = mesh.Sections();  // triangles that share a texture; empty if all use the main texture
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

namespace {

struct CopyResult {
    Vec2 low{INFINITY}, high{-INFINITY};  // corners of the bounding box
    bool visible = false;  // always true for the shape of a mask, which is drawn even if it is transparent

    void Include(const Vec3& point) {
        low = glm::min(low, Vec2(point));
        high = glm::max(high, Vec2(point));
    }
    Rectangle Bounds() const { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
};
// Writes the vertices of a patch to the mesh, with the graphic's transform and alpha.
CopyResult CopyVertices(const Patch& patch, const RenderData& data, const auto& transform, Vertex* to) {
    CopyResult result;
    result.visible = data.maskShape != RenderData::MaskShape::None;
    for (auto& vertex : patch.vertices) {
        *to = vertex;
        // Graphics have no lightmap: uv1 gives shaders the position within the graphic instead.
        to->uv1 = Vec2(vertex.position);
        to->position = transform(vertex.position);
        result.Include(to->position);
        // Masks let nothing through where their shape is transparent. If the shape itself is hidden, only the
        // transparency of its image counts, not that of its colour.
        if (data.maskShape == RenderData::MaskShape::Hidden)
            to->colour[3] = 255;
        else if (data.alpha != 1)
            to->colour[3] = static_cast<uint8_t>(std::lround(vertex.colour[3] * data.alpha));
        result.visible = result.visible || to->colour[3];
        ++to;
    }
    return result;
}

// Each patch has a reserved area on the canvas. The batches remain valid while its quads stay inside, since
// MakeBatches() only reorders patches whose reserved areas don't overlap. This function returns the new area
// for quads that have left the last one.
Rectangle NextReservedArea(const Rectangle& last, const Rectangle& quads, bool movedItself) {
    if (last == Rectangle{}) return quads;  // there was none, or SetTransform() has discarded it
    // Not moved with an ancestor, so it is probably animated: leave room for some frames.
    if (movedItself) return Grown(quads, Vec2(quads.width, quads.height) / 2.0f);
    return BoundingRectangle(last, quads);  // the quads have changed, and may change back
}

}  // namespace

// Transforms the patches to canvas coordinates, and writes them to the mesh.
void CanvasBatcher::Write(Graphic& graphic) {
    auto& data = *graphic.m_renderData;
    bool wasWritten = std::exchange(data.isWritten, true);
    bool isTranslation = IsTranslation(data.toCanvas);  // true for most graphics, and faster to apply
    auto transform = [&](const Vec3& point) {
        return isTranslation ? point + Vec3(data.toCanvas[3]) : Vec3(data.toCanvas * Vec4(point, 1));
    };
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
        if (ContainsRectangle(patch.reservedArea, written.Bounds())) continue;
        // Include the whole rectangle of a label: its next text will probably fit into that.
        if (graphic.IsText())
            for (auto& corner : graphic.GetRect()->LocalCorners()) written.Include(transform(corner));
        patch.reservedArea = NextReservedArea(patch.reservedArea, written.Bounds(), data.movedItself);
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
    static int meshCount = 0;  // of all canvases
    m_meshNumber = ++meshCount;
    m_mesh = Make<Mesh>();
    m_allocatedQuads = 0;
    m_freeRanges.clear();
}

// Called when an object was moved or its alpha changed. Updates the object and all descendants.
void CanvasBatcher::UpdateMatrixAndAlpha(SceneObject& changed) {
    ++hitTestRevision;
    auto* top = m_canvas.Owner().Get();
    // If the canvas itself moves, only the matrix of its draw calls changes.
    if (m_treeDirty || &changed == top) return;
    std::vector<SceneObject*> ancestors;  // those below the canvas object, from the bottom up
    for (auto* o = changed.Parent().Get(); o != top; o = o->Parent().Get()) ancestors.push_back(o);
    // Multiply from the top down as Collect() does: matrices are compared bit by bit, so rounding must match.
    Matrix toCanvas(1);
    float alpha = 1;
    for (auto ancestor = ancestors.rbegin(); ancestor != ancestors.rend(); ++ancestor) {
        toCanvas = toCanvas * (*ancestor)->GetTransform()->LocalToParent();
        alpha *= CanvasGroup::AlphaOf(**ancestor);
        if (auto* content = AsScrollContent(**ancestor)) toCanvas = content->toCanvas;  // without the offset
    }
    for (auto& graphic : changed.GetAll<Graphic>()) graphic->m_renderData->movedItself = true;
    SetTreeTransform(changed, toCanvas * changed.GetTransform()->LocalToParent(), alpha);
}

void CanvasBatcher::SetTreeTransform(SceneObject& object, Matrix toCanvas, float alpha) {
    if (!object.IsActive()) return;
    if (auto* canvas = object.Get<Canvas>().Get(); canvas && (canvas->overrideSorting || !canvas->IsActive()))
        return;  // not drawn by this batcher
    alpha *= CanvasGroup::AlphaOf(object);
    if (auto* content = AsScrollContent(object)) {
        bool mustRewrite = UpdateScrollContent(*content, toCanvas, alpha);
        if (!mustRewrite) return;  // it has only scrolled
        toCanvas = content->toCanvas;
    }
    for (auto& component : object.Components())
        if (auto* graphic = As<Graphic>(component.Get()); graphic && graphic->m_renderData->batcher == this)
            SetTransform(*graphic, toCanvas, alpha);
    for (auto& child : object.Children())
        if (child) SetTreeTransform(*child, toCanvas * child->GetTransform()->LocalToParent(), alpha);
}

// Rounds the position to whole screen pixels, since text is blurred between them. The origin of the canvas is
// the centre of the screen.
static Matrix OnWholePixels(Matrix toCanvas) {
    float scale = Canvas::ScaleFactor();
    for (int axis = 0; axis < 2; ++axis) {
        float middle = Camera::screenSize[axis] / 2;
        toCanvas[3][axis] = (std::round(toCanvas[3][axis] * scale + middle) - middle) / scale;
    }
    return toCanvas;
}

void CanvasBatcher::SetTransform(Graphic& graphic, const Matrix& toCanvas, float alpha) {
    auto& data = *graphic.m_renderData;
    m_entries[data.entry].bounds = BoundsOf(graphic, toCanvas);
    Matrix aligned = graphic.IsText() && IsTranslation(toCanvas) ? OnWholePixels(toCanvas) : toCanvas;
    if (data.isWritten && data.toCanvas == aligned && data.alpha == alpha) return;
    // If the graphic was moved with an ancestor, discard its reserved areas: Write() must reserve new ones at
    // the new position, not enlarge the old ones to include both.
    if (data.toCanvas != aligned && !data.movedItself)
        for (auto& patch : data.patches) patch.reservedArea = {};
    data.toCanvas = aligned;
    data.alpha = alpha;
    Write(graphic);
}

static const Ref<Material>& DefaultMaterial() {
    static const Ref<Material> material = Make<Material>(Shader::Find("UI/Default"));
    return material;
}

// For the shapes of masks. Discards transparent pixels, so that masks clip to the outline of their image.
static const Ref<Material>& ShapeMaterial() {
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
static int FindOrAdd(std::vector<T>& list, const T& value) {
    auto found = std::find(list.rbegin(), list.rend(), value);
    if (found != list.rend()) return static_cast<int>(list.rend() - found) - 1;
    list.push_back(value);
    return static_cast<int>(list.size()) - 1;
}

void CanvasBatcher::MakeBatches() {
    m_batchesDirty = false;
    std::vector<BatchItem> items;       // patches and renderers, back to front
    std::vector<Mergeable> mergeables;  // for each item: its area, and which others can share its draw call
    ListItems(items, mergeables);

    m_batches.clear();
    std::vector<uint32_t> indices;
    indices.reserve(m_mesh->indices.size());
    for (auto& itemIndices : MergeIntoDrawCalls(mergeables)) {
        Batch batch = BatchFor(items[itemIndices.front()]);
        batch.firstIndex = static_cast<uint32_t>(indices.size());
        for (uint32_t itemIndex : itemIndices) {
            auto* patch = items[itemIndex].patch;
            if (!patch) continue;  // a renderer
            if (IsBackground(items[itemIndex])) batch.backgroundQuads.push_back(patch->firstQuad);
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
        if (entry.type == Entry::Type::MaskStart) UpdateMaskArea(m_masks[entry.mask], patches);
        auto& material = graphic->GetMaterial();  // null: the default material
        Vec2 offset = ScrollOffset(ClippingMask(entry));
        for (auto& patch : patches) {
            // If all vertices are transparent, the default material draws nothing, but others may.
            if (!patch.capacity || (!patch.visible && !material)) continue;
            Rectangle area = Translated(patch.reservedArea, offset);
            if (entry.mask >= 0) area = Intersection(area, m_masks[entry.mask].area);
            if (area.width <= 0 || area.height <= 0) continue;
            int kind = neverShared;
            if (!isShape)  // a shape changes the stencil bits, so it is drawn alone
                kind = FindOrAdd(kinds, {material.Raw(), patch.texture.Raw(), entry.mask, entry.canvasIndex});
            auto& drawnMaterial = material ? material : isShape ? ShapeMaterial() : DefaultMaterial();
            items.push_back({&entry, &patch, drawnMaterial});
            mergeables.push_back({kind, area});
        }
    }
}

// Computes the bounds of what a mask lets through: those of its shape, clipped by the masks around it.
void CanvasBatcher::UpdateMaskArea(MaskState& mask, const std::vector<Patch>& shapePatches) {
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

// Each level of nested masks has one stencil bit, which is set where the mask lets drawing through. Returns
// the bits that must be set for something inside this number of masks.
static uint8_t StencilBits(int maskCount) { return static_cast<uint8_t>((1 << maskCount) - 1); }

// The shape of a mask is drawn twice: MaskStart sets the mask's bit, and MaskEnd clears it after the content.
Stencil CanvasBatcher::StencilOf(const Entry& entry, const MaskState& mask) {
    bool isShape = entry.IsMaskShape();
    uint8_t bits = StencilBits(isShape ? mask.depth : mask.depth + 1);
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
// large as the canvas. Its position and alpha can change without new batches, so QuadCoversAll() checks them.
bool CanvasBatcher::IsBackground(const BatchItem& item) {
    auto& patch = *item.patch;
    return patch.reservedArea.width >= RectTransform::canvasSize.x &&
           patch.reservedArea.height >= RectTransform::canvasSize.y && patch.Quads() == 1 &&
           patch.texture->IsOpaque() && item.entry->mask < 0 && item.material == DefaultMaterial();
}

// Whether a quad, given by its first vertex, has an opaque colour and covers all that the camera sees.
static bool QuadCoversAll(const Vertex* vertex, const Matrix& toClip) {
    // Each corner of the quad must lie on or beyond the same corner of the screen, in clip space.
    for (auto corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
        Vec4 clip = toClip * Vec4(vertex->position, 1);
        Vec2 reach = Vec2(clip) * corner;
        constexpr float almost = 0.9999f;  // tolerates a fraction of a pixel
        if (vertex->colour[3] < 255 || std::min(reach.x, reach.y) < clip.w * almost ||
            std::abs(clip.z) > clip.w)
            return false;
        ++vertex;
    }
    return true;
}
bool CanvasBatcher::CoversAll(const Batch& batch, const Camera& camera) const {
    if (batch.backgroundQuads.empty()) return false;
    Matrix toClip = camera.Projection() * camera.View() * m_canvas.GetTransform()->LocalToWorld();
    return std::any_of(batch.backgroundQuads.begin(), batch.backgroundQuads.end(), [&](uint32_t quad) {
        return QuadCoversAll(&m_mesh->vertices[quad * size_t{4}], toClip);
    });
}
bool CanvasBatcher::CoversAll(const Camera& camera) const {
    return std::any_of(m_batches.begin(), m_batches.end(),
                       [&](auto& batch) { return CoversAll(batch, camera) && IsSeen(batch, camera); });
}

bool CanvasBatcher::IsSeen(const Batch& batch, const Camera& camera) const {
    auto* canvasObject = m_canvasObjects[batch.canvasIndex].Get();
    return canvasObject && camera.visibleLayers.Has(canvasObject->Layer());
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
                !camera.visibleLayers.Has(renderer->Owner()->Layer()))
                continue;
            rendererCalls.clear();
            renderer->AddCalls(camera, rendererCalls);
            SortableCall rendererCall = canvasCall;
            rendererCall.coversAll = false;  // canvasCall has the value of the previous batch
            rendererCall.sortingLayer = renderer->sortingLayer;
            for (auto& call : rendererCalls) {
                rendererCall.call = call;
                // Only materials from MaskedMaterials are clipped. For others, DepthOf() returns 0.
                auto& stencil = rendererCall.call.stencil;
                stencil.reference = stencil.readBits = StencilBits(MaskedMaterials::DepthOf(call.material));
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

// Visits the graphics back to front. If `screenPoint` isn't null, skips most that don't contain this point.
void CanvasBatcher::EachGraphic(const std::function<Camera*(const SceneObject& canvasObject)>& cameraFor,
                                const Vec2* screenPoint,
                                const std::function<void(Graphic&, Camera&)>& visit) const {
    struct View {
        Camera* camera;
        std::optional<Vec2> canvasPoint;  // `screenPoint` in canvas coordinates; if empty, skip no graphic
    };
    auto rect = m_canvas.GetRect();
    // Graphics are skipped by the bounds of their entries, which are outdated while the tree is dirty.
    bool canSkip = screenPoint && rect && !m_treeDirty;
    std::vector<View> views;                      // one for each of m_canvasObjects
    for (auto& canvasObject : m_canvasObjects) {  // null if it was destroyed since the last frame
        Camera* camera = canvasObject ? cameraFor(*canvasObject) : nullptr;
        views.push_back(
            {camera, camera && canSkip ? ScreenToLocalOnPlane(*rect, *screenPoint, camera) : std::nullopt});
    }
    for (auto& entry : m_entries) {
        auto& [camera, canvasPoint] = views[static_cast<size_t>(entry.canvasIndex)];
        if (!camera || entry.type == Entry::Type::MaskEnd) continue;  // MaskStart has the same graphic
        // The bounds don't include scroll offsets, so subtract them from the point.
        if (canvasPoint && !entry.bounds.Contains(*canvasPoint - ScrollOffset(ClippingMask(entry)))) continue;
        if (auto* graphic = entry.graphic.Get()) visit(*graphic, *camera);
    }
}

}  // namespace Platform
