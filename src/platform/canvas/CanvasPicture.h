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

// Quads with one texture, and their place in the mesh of the whole picture.
struct Patch {
    Ref<Texture> texture;
    std::vector<Vertex> vertices;  // in the graphic's own space, four a quad
    uint32_t first = 0, room = 0;  // in quads
    // Where on the canvas it may draw without the draws being sorted again.
    Rectangle area;
    bool visible = true;

    uint32_t Quads() const { return static_cast<uint32_t>(vertices.size() / 4); }
};

// What the canvas keeps of a graphic.
struct Drawn {
    class CanvasPicture* picture = nullptr;  // on which it stands; none while it is switched off
    size_t entry = 0;                        // its place among the picture's
    int mesh = 0;                            // the number of the mesh in which its patches have their places
    std::vector<Patch> patches;
    Matrix toCanvas{1};
    float alpha = 1;  // of the groups between it and the canvas
    // Whether it cuts what stands below it, and is itself to be seen.
    enum class Shape { None, Shown, Hidden } shape = Shape::None;
    bool marked = true;       // its mesh must be built
    bool inPlace = false;     // its vertices in the picture's mesh are right
    bool movesAlone = false;  // not with all that is around it
};

// All that one canvas draws: one mesh, and the draws that show it.
class CanvasPicture {
public:
    explicit CanvasPicture(Canvas& canvas);
    ~CanvasPicture();

    // The picture on which an object stands; none outside any canvas.
    static CanvasPicture* Of(const SceneObject& object);

    void MarkOrder() { m_orderMarked = true; }  // graphics came or went, or changed places
    void MarkDraws() { m_drawsMarked = true; }  // materials or textures changed
    void MarkMesh(Graphic& graphic);
    void Leave(Graphic& graphic);

    // Something on it moved, by itself or with its children, or became more transparent.
    void PutInPlace(SceneObject& moved);
    void Update();
    void AddCalls(const Camera& camera, float alpha, std::vector<Sorted>& calls) const;
    bool HidesAll(const Camera& camera) const;  // that was drawn before it

    const std::vector<Weak<Canvas>>& Nested() const { return m_nested; }
    // From the back to the front, each with the camera that sees what its canvas shows. Of a screen point
    // only those that may lie there.
    void EachGraphic(const std::function<Camera*(const SceneObject& canvas)>& seenBy, const Vec2* screen,
                     const std::function<void(Graphic&, Camera&)>& visit) const;

    // Counts what changed on all canvases.
    static inline uint32_t changes = 0;

private:
    // One step on the way through the tree.
    struct Entry {
        enum class Kind { Graphic, MaskStart, MaskEnd, Renderer } kind;
        Weak<Graphic> graphic;
        Weak<Renderer> renderer;
        int layerOwner = 0;  // whose layer decides whether it is seen
        int mask = -1;       // the innermost one around it, or the one that it begins or ends
        // Nothing of its graphic lies beyond that, on the canvas or its sheet. So a pointer asks few of them.
        Rectangle reach;
    };
    // All that a mask cuts, if it stands below one object, as the rows of a list do. It moves by one matrix
    // and in whole pixels: what is on it keeps its vertices.
    struct Sheet {
        const SceneObject* object = nullptr;
        Vec2 slide{0};  // from the middle of the canvas, or of the sheet around it
        // The rest of its place, as what is on it was last put there.
        Matrix toCanvas{1};
        float alpha = 1;
        Rectangle rect;
        // Where it was when the draws were sorted, and how far it may slide from there.
        Vec2 sortedAt{0}, room{0};
    };
    struct MaskArea {
        int outer = -1, depth = 0;
        bool showsGraphic = true;
        Sheet sheet;
        Rectangle area;
    };
    struct Draw {
        Ref<Material> material;
        Ref<Texture> texture;
        Stencil stencil;
        Weak<Renderer> renderer;
        int layerOwner = 0;
        int mask = -1;             // on whose sheet it lies
        Weak<SceneObject> source;  // the first of those that it shows
        uint32_t firstIndex = 0, indexCount = 0;
        std::vector<uint32_t> backgrounds;  // the first vertices of large opaque quads
    };
    // What is drawn of an entry: a patch of its graphic, or its renderer.
    struct Part {
        const Entry* entry;
        const Patch* patch;
        Ref<Material> material;
    };
    struct Place {
        Matrix toCanvas{1};
        float alpha = 1;
        int layerOwner = 0, mask = -1;
    };

    void Collect(SceneObject& object, Place place);
    void TakeIn(Graphic& graphic, Drawn::Shape shape);
    // On the canvas's plane; none where its graphics don't stand yet.
    std::optional<Vec2> PlaceUnder(const Vec2& screen, const Camera& camera) const;
    Sheet* SheetOf(const SceneObject& object);
    // Takes the slide out of its matrix. Whether what is on it must be put in place again.
    bool Slide(Sheet& sheet, Matrix& toCanvas, float alpha);
    // The mask on whose sheet it stands; a mask's own shape isn't cut by it.
    int SheetUnder(const Entry& entry) const {
        return entry.kind == Entry::Kind::Graphic ? entry.mask : m_masks[entry.mask].outer;
    }
    Vec2 SlideWithin(int mask) const;
    void Put(SceneObject& object, Matrix toCanvas, float alpha);
    void Put(Graphic& graphic, const Matrix& toCanvas, float alpha);
    void NewMesh();
    uint32_t RoomFor(uint32_t quads);
    void Build(Graphic& graphic);
    void Write(Graphic& graphic);
    void GiveRoom(Patch& patch, bool isWriting);
    void SortDraws();
    void CollectParts(std::vector<Part>& parts, std::vector<Mergeable>& areas);  // from the back to the front
    void SetArea(MaskArea& mask, const std::vector<Patch>& shape);
    Draw DrawOf(const Part& part) const;
    static Stencil StencilOf(Entry::Kind kind, const MaskArea& mask);
    static bool IsBackground(const Part& part);
    bool IsSeen(const Draw& draw, const Camera& camera) const;
    bool HidesAll(const Draw& draw, const Camera& camera) const;

    Canvas& m_canvas;
    bool m_orderMarked = true, m_drawsMarked = true;
    std::vector<Weak<Graphic>> m_marked;
    std::vector<Entry> m_entries;
    std::vector<MaskArea> m_masks;
    std::vector<Weak<SceneObject>> m_layerOwners;
    std::vector<Weak<Canvas>> m_nested;
    std::vector<Draw> m_draws;
    Ref<Mesh> m_mesh;
    int m_meshNumber = 0;
    uint32_t m_roomGiven = 0;                              // quads of the mesh
    std::map<uint32_t, std::vector<uint32_t>> m_freeRoom;  // places that were given back, by their size
};

}  // namespace Platform
