#pragma once
#include <functional>
#include <map>
#include <optional>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Graphic.h"
#include "platform/render/DrawSource.h"

namespace Platform {

class Mask;
class Renderer;
struct Mergeable;

// The quads of a graphic that share a texture, and their range in the canvas's vertex buffer.
struct Patch {
    Ref<Texture> texture;
    std::vector<Vertex> vertices;          // in the graphic's local space, four per quad
    uint32_t firstQuad = 0, capacity = 0;  // start and capacity of the range, in quads
    // Bounds of the quads on the canvas, often enlarged: while the quads stay inside, the draw calls remain
    // valid. Batching only reorders graphics whose areas don't overlap.
    Rectangle area;
    bool visible = true;  // false if all its vertices are transparent

    uint32_t Quads() const { return static_cast<uint32_t>(vertices.size() / 4); }
};

// What the batcher knows about one graphic.
struct RenderData {
    class CanvasBatcher* batcher = nullptr;  // null while the graphic is disabled
    size_t entry = 0;                        // index in CanvasBatcher::m_entries
    // CanvasBatcher::m_meshNumber of the mesh in which the patches have their ranges. If the batcher has
    // started a new mesh since, they need new ranges.
    int meshNumber = 0;
    std::vector<Patch> patches;
    Matrix toCanvas{1};
    float alpha = 1;  // combined alpha of the CanvasGroups between the graphic and the canvas
    // Whether the graphic is the shape of a mask, and if so, whether the shape itself is visible.
    enum class Shape { None, Shown, Hidden } shape = Shape::None;
    bool isDirty = true;     // Build() must rebuild the patches.
    bool isWritten = false;  // The mesh contains the patches as they are now. False again after Build().
    // Its own object was moved, not an ancestor. It may be animated, so Write() enlarges Patch::area.
    bool movedItself = false;
};

// Batches the graphics of one canvas into few draw calls, which share a vertex mesh. Updates only what has
// changed since the last frame.
class CanvasBatcher {
public:
    explicit CanvasBatcher(Canvas& canvas);
    ~CanvasBatcher();

    // The batcher that draws an object; null outside any canvas.
    static CanvasBatcher* Of(const SceneObject& object);

    void MarkTreeDirty() { m_treeDirty = true; }        // graphics were added, removed or reordered
    void MarkDrawCallsDirty() { m_drawsDirty = true; }  // materials or textures changed
    void QueueRebuild(Graphic& graphic);                // Update() will rebuild its vertices
    void Detach(Graphic& graphic);                      // call when a graphic was disabled

    // Call when an object was moved or its alpha changed. Updates the object and all descendants.
    void UpdateMatrixAndAlpha(SceneObject& changed);
    void Update();  // call once per frame, after the layout
    // alpha: combined alpha of the CanvasGroups on the canvas object and above it.
    void AddCalls(const Camera& camera, float alpha, std::vector<SortableCall>& calls) const;
    bool CoversAll(const Camera& camera) const;  // whether the canvas covers everything drawn before it

    // Canvases on descendants that have overrideSorting, and therefore batchers of their own.
    const std::vector<Weak<Canvas>>& Nested() const { return m_nested; }
    // Visits the graphics back to front. cameraFor returns the camera that sees a canvas, or null to skip its
    // graphics. If `screen` isn't null, also skips most graphics that don't contain this screen point.
    void EachGraphic(const std::function<Camera*(const SceneObject& canvas)>& cameraFor, const Vec2* screen,
                     const std::function<void(Graphic&, Camera&)>& visit) const;

    // Incremented by every change, on any canvas, that may affect hit tests.
    static inline uint32_t hitTestRevision = 0;

private:
    // One step in drawing the canvas. A mask draws its shape twice: to start and to end the clipping.
    struct Entry {
        enum class Type { Graphic, MaskStart, MaskEnd, Renderer } type;
        Weak<Graphic> graphic;    // null for renderers
        Weak<Renderer> renderer;  // null for graphics
        int layerCanvas = 0;  // index in m_layerCanvases: the canvas whose layer decides which cameras see it
        int mask = -1;  // index in m_masks: the innermost mask around it, or the one that it starts or ends
        Rectangle bounds;  // for hit tests: in canvas coordinates without scroll offsets, with a margin
    };
    // The only child of a mask, such as a list with its rows. It scrolls as a whole: this changes one matrix
    // and no vertices, and snaps to whole pixels.
    struct ScrollContent {
        const SceneObject* object = nullptr;  // null: nothing scrolls as a whole
        Vec2 offset{0};  // scroll offset, in addition to that of any scroll content around this one
        // Transform (without the offset), alpha and size with which its vertices were last written.
        Matrix toCanvas{1};
        float alpha = 1;
        Rectangle rect;
        Vec2 offsetAtLastBatching{0};  // of the draw calls
        Vec2 margin{0};                // how far it may scroll from there until they must be batched again
    };
    struct MaskState {
        int outer = -1;            // index in m_masks of the mask around this one; -1 if there is none
        int depth = 0;             // number of masks around this one
        bool showsGraphic = true;  // false: its shape clips, but is invisible
        ScrollContent content;
        Rectangle area;  // bounds of what the mask lets through, with a margin for scrolling
    };
    // A draw call, or a renderer that adds its own draw calls.
    struct Draw {
        Ref<Material> material;
        Ref<Texture> texture;
        Stencil stencil;
        Weak<Renderer> renderer;
        int layerCanvas = 0;
        int scrollingMask = -1;    // see ScrollingMask()
        Weak<SceneObject> source;  // the object of its first graphic
        uint32_t firstIndex = 0, indexCount = 0;
        std::vector<uint32_t> backgrounds;  // first vertex of each quad that may cover the whole screen
    };
    // One item to batch: a patch of a graphic, or a renderer (its patch is null).
    struct BatchItem {
        const Entry* entry;
        const Patch* patch;
        Ref<Material> material;
    };
    // State that objects inherit from their ancestors.
    struct Inherited {
        Matrix toCanvas{1};
        float alpha = 1;
        int layerCanvas = 0, mask = -1;
    };

    void Collect(SceneObject& object, Inherited inherited);  // adds entries for it and all descendants
    void Attach(Graphic& graphic, RenderData::Shape shape);
    // Converts a screen point to canvas coordinates. Empty until Update() has run after a change of the
    // object tree, since the bounds in m_entries can't be used until then.
    std::optional<Vec2> ScreenToCanvas(const Vec2& screen, const Camera& camera) const;
    ScrollContent* AsScrollContent(const SceneObject& object);  // null if the object isn't scroll content
    // Stores the translation in the matrix as the scroll offset of the content, and removes it from the
    // matrix. Returns whether the content's vertices must be rewritten.
    bool UpdateScrollContent(ScrollContent& content, Matrix& toCanvas, float alpha);
    // The innermost mask with whose content the entry may scroll; -1 if none. A mask doesn't scroll its own
    // shape. Don't call this for renderers: they aren't drawn with a scroll offset.
    int ScrollingMask(const Entry& entry) const {
        return entry.type == Entry::Type::Graphic ? entry.mask : m_masks[entry.mask].outer;
    }
    Vec2 ScrollOffset(int mask) const;  // includes the offsets of all masks around it
    // Both functions update the vertices if the matrix or the alpha has changed.
    void SetTransform(SceneObject& object, Matrix toCanvas, float alpha);
    void SetTransform(Graphic& graphic, const Matrix& toCanvas, float alpha);
    void NewMesh();                          // starts an empty mesh: all vertices must be written again
    uint32_t AllocateQuads(uint32_t quads);  // returns the start of a range in the mesh
    void Build(Graphic& graphic);            // rebuilds the patches
    void Write(Graphic& graphic);            // writes the patches to the mesh
    void EnsureCapacity(Patch& patch, bool isText);  // text gets spare capacity, since it often grows
    void BatchDraws();                               // rebuilds m_draws and the indices of the mesh
    // Lists the items to batch, back to front. mergeables[i] tells MergeIntoDrawCalls() the area of items[i],
    // and which other items it can share a draw call with.
    void CollectItems(std::vector<BatchItem>& items, std::vector<Mergeable>& mergeables);
    void SetArea(MaskState& mask, const std::vector<Patch>& shape);
    Draw DrawOf(const BatchItem& item) const;
    static Stencil StencilOf(Entry::Type type, const MaskState& mask);
    static bool IsBackground(const BatchItem& item);
    bool IsSeen(const Draw& draw, const Camera& camera) const;
    bool CoversAll(const Draw& draw, const Camera& camera) const;

    Canvas& m_canvas;
    bool m_treeDirty = true;   // m_entries must be collected again
    bool m_drawsDirty = true;  // the draw calls must be batched again
    std::vector<Weak<Graphic>> m_dirtyGraphics;
    std::vector<Entry> m_entries;  // in drawing order
    std::vector<MaskState> m_masks;
    std::vector<Weak<SceneObject>> m_layerCanvases;  // this canvas, and those that are drawn as a part of it
    std::vector<Weak<Canvas>> m_nested;
    std::vector<Draw> m_draws;
    Ref<Mesh> m_mesh;
    int m_meshNumber = 0;           // identifies m_mesh among the meshes of all canvases
    uint32_t m_allocatedQuads = 0;  // quads of the mesh that were ever allocated
    std::map<uint32_t, std::vector<uint32_t>> m_freeRanges;  // starts of freed ranges, by size in quads
};

}  // namespace Platform
