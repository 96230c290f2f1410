#pragma once
#include <memory>
#include <span>
#include <vector>

#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

class RenderTexture;
class SceneObject;

// Stencil settings of a draw call, for masks. The call only draws to pixels whose stencil value equals
// `reference` in the readBits.
struct Stencil {
    uint8_t reference = 0, readBits = 0, writeBits = 0;
    bool addsMask = false;     // sets the writeBits where it draws
    bool removesMask = false;  // clears these bits
    bool writesColour = true;
    friend bool operator==(const Stencil&, const Stencil&) = default;
};

// Draws some triangles of a mesh.
struct DrawCall {
    const Mesh* mesh = nullptr;
    uint32_t firstIndex = 0, indexCount = 0;
    const Material* material = nullptr;  // null: "UI/Default"
    const Texture* texture = nullptr;    // if not null, replaces the material's _MainTex
    Matrix toWorld{1};
    Stencil stencil;
    float alpha = 1;
    const SceneObject* object = nullptr;   // the object that is drawn, for tests
    int pass = -1;                         // of the shader; -1: all passes
    Vec4 lightmapScaleOffset{1, 1, 0, 0};  // the mesh's part of the lightmap: scale, then offset
    bool canMerge = false;  // with similar calls: true if the mesh is small and the shader allows it
    const std::vector<DrawCall>* mergedFrom = nullptr;  // the calls that were merged into this one
    // If not null, shaders with IsClipped() draw only inside a rectangle. The matrix maps world positions to
    // its space, where its corners are at -0.5 and 0.5.
    const Matrix* toSpriteMask = nullptr;
};

// The graphics hardware, or a substitute that only counts draw calls and uploads. Create it once, before the
// first frame.
class Device {
public:
    enum class Kind { OpenGL, Counting };
    // OpenGL needs an open Window.
    static void Create(Kind kind);
    static void Destroy();
    static Device& Get();  // creates a counting device if there is none
    static bool Exists();
    virtual ~Device() = default;

    void BeginFrame();  // clears the window to black

    void SetTarget(RenderTexture* target);  // null: the window
    void SetView(const Matrix& view, const Matrix& projection);
    void Clear(bool colour, bool depth, const Colour& newColour);  // depth also clears the stencil
    void Draw(const DrawCall& call);
    // Fills the target with a picture, using the passes of the material; without a material the picture is
    // copied. The old content of the target and its depth are ignored.
    void Blit(const Texture& picture, RenderTexture* target, const Material* material = nullptr,
              int pass = -1);
    virtual Pixels Read() { return {}; }  // the target's pixels; empty if the device draws nothing
    virtual void Finish() {}              // waits until the hardware has run all commands

    // Uploads the texture's changes now instead of when it is next drawn, for code that spreads uploads over
    // several frames.
    void Upload(const Texture& texture) { UploadAndGetHandle(texture); }
    // False if the shader can't be compiled.
    virtual bool Supports(const Shader&) { return true; }

    struct Counts {
        int draws = 0, uploads = 0;
        size_t uploadedBytes = 0, uploadedTexels = 0;
    };
    Counts frame;                 // counts of the current frame; between frames, of the last one
    std::vector<DrawCall> drawn;  // the calls of that frame before merging; only with the counting device

protected:
    friend class Texture;
    friend class RenderTexture;
    friend class Mesh;

    // Uploads all changes. Returns the number by which the device knows the texture or mesh.
    uint32_t UploadAndGetHandle(const Texture& texture);
    uint32_t UploadAndGetHandle(const Mesh& mesh);

    // The work of a real device. The counting device keeps the defaults.

    virtual void ClearWindow() {}                     // to black, with the borders around the game
    virtual void UseTarget(RenderTexture* target) {}  // null: the window
    virtual void UseView(const Matrix& toClip) {}     // from world space to clip space
    virtual void ClearTarget(bool colour, bool depth, const Colour& newColour) {}
    virtual void Submit(const DrawCall& call, const Material& material, bool ignoresBlendAndDepth) = 0;

    // Returns the handle of a new texture, which is transparent if pixels is empty.
    virtual uint32_t NewTexture(const Texture& texture, const Pixels& pixels) { return ++m_lastHandle; }
    virtual void Write(uint32_t texture, int x, int y, const Pixels& part) {}
    virtual uint32_t NewMesh() { return ++m_lastHandle; }
    // Replaces the vertices from `first` on. If resize is true, the buffer gets the size of these vertices.
    virtual void Write(uint32_t mesh, std::span<const Vertex> vertices, size_t first, bool resize) {}
    virtual void Write(uint32_t mesh, std::span<const uint32_t> indices) {}
    virtual void DeleteTexture(uint32_t texture) {}
    virtual void DeleteMesh(uint32_t mesh) {}
    virtual void DeleteFrameBuffer(uint32_t frameBuffer) {}  // made by UseTarget()

private:
    void DrawWith(const DrawCall& call, const Material& material, bool ignoresBlendAndDepth);
    uint32_t m_lastHandle = 0;
};

}  // namespace Platform
