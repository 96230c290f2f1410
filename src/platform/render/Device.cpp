#include "platform/render/Device.h"

#include <set>

#include "platform/Log.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

namespace {

std::unique_ptr<Device> device;

// Draws nothing, and remembers what it was asked to draw.
class CountingDevice final : public Device {
public:
    void SetTarget(RenderTexture*) override {}
    void SetView(const Matrix&, const Matrix&) override {}
    void Clear(bool, bool, const Colour&) override {}
    void Draw(const DrawCall& call) override {
        auto& material = MaterialOf(call);
        for (auto& [name, standard] : material.GetShader()->defaults)
            if (std::holds_alternative<Ref<Texture>>(standard))
                if (auto texture = material.GetTexture(name)) Upload(*texture);
        if (call.texture) Upload(*call.texture);
        auto changes = TakeChanges(*call.mesh);
        if (changes.vertexCount || changes.indices) {
            ++frame.uploads;
            frame.uploadedBytes += changes.vertexCount * sizeof(Vertex);
        }
        ++frame.draws;
        drawn.push_back(call);
    }
    Pixels Read() override { return {}; }

private:
    void Upload(const Texture& texture) {
        auto changed = TakeChanges(texture);
        if (changed.width <= 0) return;
        ++frame.uploads;
        frame.uploadedTexels += static_cast<size_t>(changed.width * changed.height);
    }
    void Forget(Texture&) override {}
    void Forget(Mesh&) override {}
};

}  // namespace

std::unique_ptr<Device> MakeGlDevice();  // GlDevice.cpp

void Device::Create(Kind kind) {
    device = kind == Kind::OpenGL ? MakeGlDevice() : std::make_unique<CountingDevice>();
}
void Device::Destroy() { device.reset(); }
bool Device::Exists() { return device != nullptr; }
Device& Device::Get() {
    if (!device) Create(Kind::Counting);
    return *device;
}

void Device::BeginFrame() {
    frame = {};
    drawn.clear();
}

Rectangle Device::TakeChanges(const Texture& texture) {
    return std::exchange(const_cast<Texture&>(texture).m_changed, Rectangle{});
}
Device::MeshChanges Device::TakeChanges(const Mesh& constMesh) {
    auto& mesh = const_cast<Mesh&>(constMesh);
    MeshChanges changes{mesh.m_firstMarked, mesh.m_endMarked - mesh.m_firstMarked, mesh.m_indicesMarked};
    mesh.m_firstMarked = mesh.m_endMarked = 0;
    mesh.m_indicesMarked = false;
    return changes;
}

const Material& Device::MaterialOf(const DrawCall& call) {
    static const auto standard = Make<Material>(Shader::Find("UI/Default"));
    if (!call.material) return *standard;
    if (call.material->GetShader()) return *call.material;
    static std::set<std::string> named;
    if (named.insert(call.material->name).second)
        Log::Error("a material without a shader: ", call.material->name);
    return *standard;
}

RenderTexture::RenderTexture(int width, int height, bool withDepth) : m_withDepth(withDepth) {
    m_width = width;
    m_height = height;
}

static std::vector<Ref<RenderTexture>> waiting;

Ref<RenderTexture> RenderTexture::Take(int width, int height, bool withDepth) {
    for (auto& texture : waiting)
        if (texture->Width() == width && texture->Height() == height && texture->HasDepth() == withDepth) {
            auto taken = texture;
            waiting.erase(waiting.begin() + (&texture - waiting.data()));
            return taken;
        }
    return Make<RenderTexture>(width, height, withDepth);
}
void RenderTexture::GiveBack(const Ref<RenderTexture>& texture) {
    constexpr size_t most = 8;
    if (!texture) return;
    if (waiting.size() == most) waiting.erase(waiting.begin());
    waiting.push_back(texture);
}

}  // namespace Platform
