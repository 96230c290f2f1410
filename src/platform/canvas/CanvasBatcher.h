#pragma once
#include <functional>
#include <map>

#include "platform/canvas/Canvas.h"
#include "platform/canvas/Graphic.h"
#include "platform/render/DrawSource.h"

namespace Platform {

class Renderer;
struct Mergeable;

// A CanvasBatcher draws all graphics of a canvas with few draw calls. It works in four steps, and repeats
// each of them only for what has changed:
// 1. Collect() lists the graphics, masks and renderers on the canvas, as entries.
// 2. Build() creates the quads of a graphic, as patches.
// 3. Write() copies the patches to the mesh that all graphics of the canvas share.
// 4. MakeBatches() groups the patches into batches. Each batch is drawn with one draw call.

// The quads of a graphic that share a texture.
struct Patch {
    Ref<Texture> texture;
    std::vector<Vertex> vertices;          // in the graphic's local space, four per quad
    uint32_t firstQuad = 0, capacity = 0;  // the patch's range in the mesh, in quads
    // Bounds of the quads on the canvas, often enlarged. The batches remain valid while the quads stay
    // inside, since MakeBatches() only reorders patches whose reserved areas don't overlap.
    Rectangle reservedArea;
    bool visible = true;  // false if all its vertices are transparent

    uint32_t Quads() const { return static_cast<uint32_t>(vertices.size() / 4); }
};

// What the batcher knows about one graphic.
struct RenderData {
    class CanvasBatcher* batcher = nullptr;  // null while the graphic is disabled
    size_t entry = 0;                        // index in CanvasBatcher::m_entries
    int meshNumber = 0;  // CanvasBatcher::m_meshNumber of the mesh in which the patches have their ranges
    std::vector<Patch> patches;
    Matrix toCanvas{1};  // without scroll offsets
    float alpha = 1;     // combined alpha of the CanvasGroups between the graphic and the canvas
    // Whether the graphic is the shape to which a mask clips, and if so, whether it is also visible.
    enum class MaskShape { None, Shown, Hidden } maskShape = MaskShape::None;
    bool isDirty = true;     // the patches are outdated: Build() must run, and then Write()
    bool isWritten = false;  // the mesh contains the patches; if false, Write() must run
    // The graphic's own object was moved, not an ancestor. It is probably animated, so Write() reserves a
    // larger area.
    bool movedItself = false;
};

// See the top of this file. A canvas inside this one is drawn as a part of it, unless it has overrideSorting:
// then it has a batcher of its own.
class CanvasBatcher {
public:
    explicit CanvasBatcher(Canvas& canvas);
    ~CanvasBatcher();

    // The batcher that draws an object; null outside any canvas.
    static CanvasBatcher* Of(const SceneObject& object);

    void MarkTreeDirty() { m_treeDirty = true; }        // graphics were added, removed or reordered
    void MarkBatchesDirty() { m_batchesDirty = true; }  // materials or textures changed
    void QueueRebuild(Graphic& graphic);                // Update() will rebuild its vertices
    void Detach(Graphic& graphic);                      // call when a graphic was disabled

    // Call when an object was moved or its alpha changed. Updates the object and all descendants.
    void UpdateMatrixAndAlpha(SceneObject& changed);
    void Update();  // call once per frame, after the layout
    // alpha: combined alpha of the CanvasGroups on the canvas object and above it.
    void AddCalls(const Camera& camera, float alpha, std::vector<SortableCall>& calls) const;
    bool CoversAll(const Camera& camera) const;  // whether the canvas covers everything drawn before it

    // The canvases inside this one that have batchers of their own.
    const std::vector<Weak<Canvas>>& NestedWithBatcher() const { return m_nested; }
    // Visits the graphics back to front. cameraFor returns the camera that sees a canvas, or null to skip its
    // graphics. If `screenPoint` isn't null, also skips most graphics that don't contain this point.
    void EachGraphic(const std::function<Camera*(const SceneObject& canvasObject)>& cameraFor,
                     const Vec2* screenPoint, const std::function<void(Graphic&, Camera&)>& visit) const;

    // Incremented by every change, on any canvas, that may affect hit tests.
    static inline uint32_t hitTestRevision = 0;

private:
    // One step in drawing the canvas. A mask has two entries, since its shape (the graphic on its object) is
    // drawn twice: to start and to end the clipping.
    struct Entry {
        enum class Type { Graphic, MaskStart, MaskEnd, Renderer } type;
        Weak<Graphic> graphic;    // null for renderers
        Weak<Renderer> renderer;  // null for graphics
        int canvasIndex = 0;      // in m_canvasObjects
        int mask = -1;  // index in m_masks: the innermost mask around it, or the one that it starts or ends
        Rectangle bounds;  // for hit tests: in canvas coordinates without scroll offsets, with a margin

        bool IsMaskShape() const { return type == Type::MaskStart || type == Type::MaskEnd; }
    };
    // If a mask has just one child, such as a long list, this child can scroll without changes to the mesh:
    // its vertices don't include its offset, which is added when they are drawn.
    struct ScrollContent {
        const SceneObject* object = nullptr;  // null if the mask has no such child
        Vec2 offset{0};                       // snapped to whole screen pixels
        // Transform (without the offset), alpha and size with which its vertices were last written.
        Matrix toCanvas{1};
        float alpha = 1;
        Rectangle rect;
        Vec2 offsetAtLastBatching{0};  // value of `offset` in the last MakeBatches() or Collect()
        Vec2 roomToScroll{0};          // how far `offset` may differ from that before new batches are needed
    };
    struct MaskState {
        int outer = -1;            // index in m_masks of the mask around this one; -1 if there is none
        int depth = 0;             // number of masks around this one
        bool showsGraphic = true;  // false: its shape clips, but is invisible
        ScrollContent content;
        Rectangle area;  // bounds of what the mask lets through, enlarged by content.roomToScroll
    };
    // Patches that share a draw call, or a renderer, which adds its own draw calls.
    struct Batch {
        Ref<Material> material;
        Ref<Texture> texture;
        Stencil stencil;
        Weak<Renderer> renderer;
        int canvasIndex = 0;       // in m_canvasObjects
        int clippingMask = -1;     // see ClippingMask()
        Weak<SceneObject> object;  // the object of its first graphic
        uint32_t firstIndex = 0, indexCount = 0;
        std::vector<uint32_t> backgroundQuads;  // quads of the mesh that may cover the whole screen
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
        int canvasIndex = 0, mask = -1;
    };

    void CollectAll();                                       // lists all entries again
    void Collect(SceneObject& object, Inherited inherited);  // adds entries for it and all descendants
    void Attach(Graphic& graphic, RenderData::MaskShape maskShape);
    ScrollContent* AsScrollContent(const SceneObject& object);  // null if the object isn't scroll content
    // Splits `toCanvas` into content.offset and content.toCanvas, the matrix for the vertices. Returns
    // whether the vertices must be rewritten.
    bool UpdateScrollContent(ScrollContent& content, const Matrix& toCanvas, float alpha);
    // The innermost mask that clips the entry; -1 if none. A mask doesn't clip its own shape.
    int ClippingMask(const Entry& entry) const;
    // The offset at which everything that a mask clips is drawn: that of its scroll content, plus those of
    // all masks around it.
    Vec2 ScrollOffset(int mask) const;
    // Rewrites the vertices of a graphic if its matrix or alpha has changed.
    void SetTransform(Graphic& graphic, const Matrix& toCanvas, float alpha);
    // Does the same for all graphics on an object and its descendants.
    void SetTreeTransform(SceneObject& object, Matrix toCanvas, float alpha);
    void Build(Graphic& graphic);
    void Write(Graphic& graphic);
    void EnsureCapacity(Patch& patch, bool isText);  // text gets spare capacity, since it often grows
    uint32_t AllocateQuads(uint32_t quads);          // returns the start of a range in the mesh
    void NewMesh();      // starts an empty mesh: all patches must be written again
    void MakeBatches();  // also sets the indices of the mesh
    // Lists the items to batch, back to front. mergeables[i] tells MergeIntoDrawCalls() the area of items[i],
    // and which other items it can share a draw call with.
    void ListItems(std::vector<BatchItem>& items, std::vector<Mergeable>& mergeables);
    void UpdateMaskArea(MaskState& mask, const std::vector<Patch>& shapePatches);
    Batch BatchFor(const BatchItem& firstItem) const;
    static Stencil StencilOf(const Entry& entry, const MaskState& mask);
    static bool IsBackground(const BatchItem& item);
    bool IsSeen(const Batch& batch, const Camera& camera) const;
    bool CoversAll(const Batch& batch, const Camera& camera) const;

    Canvas& m_canvas;
    bool m_treeDirty = true;  // CollectAll() must run
    bool m_batchesDirty = true;
    std::vector<Weak<Graphic>> m_dirtyGraphics;
    std::vector<Entry> m_entries;  // in drawing order
    std::vector<MaskState> m_masks;
    // The objects of this canvas and of those that are drawn as a part of it. The layer of each decides which
    // cameras see the graphics of that canvas.
    std::vector<Weak<SceneObject>> m_canvasObjects;
    std::vector<Weak<Canvas>> m_nested;
    std::vector<Batch> m_batches;
    Ref<Mesh> m_mesh;
    int m_meshNumber = 0;           // identifies m_mesh among the meshes of all canvases
    uint32_t m_allocatedQuads = 0;  // end of the allocated part of the mesh, which includes freed ranges
    std::map<uint32_t, std::vector<uint32_t>> m_freeRanges;  // starts of freed ranges, by size in quads
};

}  // namespace Platform
