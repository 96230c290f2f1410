#pragma once
#include <memory>
#include <span>
#include <vector>

#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

class RenderTexture;
class SceneObject;

// Which pixels a draw touches, for masks: those whose value equals the reference in the bits of the read
// mask.
struct Stencil {
    uint8_t reference = 0, readMask = 0, writeMask = 0;
    bool increments = false;  // draws a mask's shape: those pixels get the bits of the write mask
    bool decrements = false;  // takes them away again
    bool writesColour = true;
    friend bool operator==(const Stencil&, const Stencil&) = default;
};

struct DrawCall {
    const Mesh* mesh = nullptr;
    uint32_t firstIndex = 0, indexCount = 0;
    const Material* material = nullptr;
    const Texture* texture = nullptr;  // in place of the material's _MainTex
    Matrix toWorld{1};
    Stencil stencil;
    float alpha = 1;
    int pass = -1;                        // of the shader; -1: each in turn
    const SceneObject* source = nullptr;  // whose picture this is, for tests
};

// The graphics hardware, or a stand-in that only counts. Made once, before the first frame.
class Device {
public:
    enum class Kind { OpenGL, Counting };
    // OpenGL needs an open Window.
    static void Create(Kind kind);
    static void Destroy();
    static Device& Get();  // counts, unless another one was made
    static bool Exists();
    virtual ~Device() = default;

    void BeginFrame();

    virtual void SetTarget(RenderTexture* target) = 0;  // none: the window
    virtual void SetView(const Matrix& view, const Matrix& projection) = 0;
    virtual void Clear(bool colour, bool depth, const Colour& to) = 0;
    virtual void Draw(const DrawCall& call) = 0;
    virtual Pixels Read() = 0;  // the target's picture; empty where nothing is drawn

    struct Counts {
        int draws = 0, uploads = 0;
        size_t uploadedBytes = 0, uploadedTexels = 0;
    };
    Counts frame;                 // of the frame under way, or the last one
    std::vector<DrawCall> drawn;  // the same, call by call; kept only by the counting device

protected:
    friend class Texture;
    friend class Mesh;
    virtual void Forget(Texture& texture) = 0;
    virtual void Forget(Mesh& mesh) = 0;

    // What a texture or a mesh has to send; asking clears the marks.
    static Rectangle TakeChanges(const Texture& texture);
    struct MeshChanges {
        size_t firstVertex = 0, vertexCount = 0;
        bool indices = false;
    };
    static MeshChanges TakeChanges(const Mesh& mesh);
    static const Pixels& PixelsOf(const Texture& texture) { return texture.m_pixels; }
    static uint32_t& HandleOf(const Texture& texture) { return const_cast<Texture&>(texture).m_handle; }
    static uint32_t& HandleOf(const Mesh& mesh) { return const_cast<Mesh&>(mesh).m_handle; }
    // The call's material, or the usual one; a shader that is missing is named once.
    static const Material& MaterialOf(const DrawCall& call);
};

}  // namespace Platform
