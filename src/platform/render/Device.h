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
    const Material* material = nullptr;  // none: "UI/Default"
    const Texture* texture = nullptr;    // in place of the material's _MainTex
    Matrix toWorld{1};
    Stencil stencil;
    float alpha = 1;
    const SceneObject* source = nullptr;  // whose picture this is, for tests
    int pass = -1;                        // of the shader; -1: each in turn
    Vec4 lightPlace{1, 1, 0, 0};          // on the lightmap: scale, then offset
    bool merges = false;                  // a small mesh, which may become one draw with its neighbours
    const std::vector<DrawCall>* shows = nullptr;  // of which this one was made
    const Matrix* window = nullptr;                // shows only what it moves to between -0.5 and 0.5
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

    void BeginFrame();  // with a black window

    void SetTarget(RenderTexture* target);  // none: the window
    void SetView(const Matrix& view, const Matrix& projection);
    void Clear(bool colour, bool depth, const Colour& to);
    void Draw(const DrawCall& call);
    // Fills the target with a picture, drawn by the material's passes; with none it is a copy. Neither what
    // was there nor depth counts.
    void Blit(const Texture& picture, RenderTexture* target, const Material* material = nullptr,
              int pass = -1);
    virtual Pixels Read() { return {}; }  // the target's picture; empty where nothing is drawn
    virtual void Finish() {}              // waits until the hardware has done all that it was told

    // Sends what the hardware lacks of it now, and not when it is first drawn. For whoever spreads the work
    // over frames.
    void Send(const Texture& texture) { HandleOf(texture); }
    // Whether the hardware understands it.
    virtual bool Supports(const Shader&) { return true; }

    struct Counts {
        int draws = 0, uploads = 0;
        size_t uploadedBytes = 0, uploadedTexels = 0;
    };
    Counts frame;                 // of the frame under way, or the last one
    std::vector<DrawCall> drawn;  // the same, call by call; kept only by the counting device

protected:
    friend class Texture;
    friend class RenderTexture;
    friend class Mesh;

    // The hardware's name for it, which has all its changes by then.
    uint32_t HandleOf(const Texture& texture);
    uint32_t HandleOf(const Mesh& mesh);

    virtual void WipeWindow() {}
    virtual void UseTarget(RenderTexture* target) {}
    virtual void UseView(const Matrix& toClip) {}
    virtual void Wipe(bool colour, bool depth, const Colour& to) {}
    virtual void Submit(const DrawCall& call, const Material& material, bool covers) = 0;

    // Pixels without bytes: transparent.
    virtual uint32_t NewTexture(const Texture& texture, const Pixels& pixels) { return ++m_handles; }
    virtual void Write(uint32_t texture, int x, int y, const Pixels& part) {}
    virtual uint32_t NewMesh() { return ++m_handles; }
    // The whole of it makes room for so many.
    virtual void Write(uint32_t mesh, std::span<const Vertex> vertices, size_t first, bool whole) {}
    virtual void Write(uint32_t mesh, std::span<const uint32_t> indices) {}
    virtual void ForgetTexture(uint32_t texture) {}
    virtual void ForgetMesh(uint32_t mesh) {}
    virtual void ForgetTarget(uint32_t frameBuffer) {}

private:
    void DrawWith(const DrawCall& call, const Material& material, bool covers);
    uint32_t m_handles = 0;
};

}  // namespace Platform
