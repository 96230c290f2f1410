#pragma once
#include <memory>
#include <span>
#include <vector>

#include "platform/render/Material.h"
#include "platform/render/Mesh.h"

namespace Platform {

class RenderTexture;
class SceneObject;

// Which pixels a draw touches, for masks: those whose value under the mask equals the reference.
struct Stencil {
    uint8_t reference = 0, readMask = 0, writeMask = 0;
    bool increments = false;  // draws a mask's shape: those pixels get the reference's next bit
    bool decrements = false;  // takes it away again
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
    const SceneObject* source = nullptr;  // whose picture this is, for tests
};

// The graphics hardware, or a stand-in that only counts. Made once, before the first frame.
class Device {
public:
    enum class Kind { OpenGL, Counting };
    // OpenGL needs an open Window. False, with one error line, when the machine can't.
    static bool Create(Kind kind);
    static void Destroy();
    static Device& Get();
    static bool Exists();
    virtual ~Device() = default;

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
};

}  // namespace Platform
