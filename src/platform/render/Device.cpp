#include "platform/render/Device.h"

#include <set>

#include "platform/Log.h"
#include "platform/render/Lightmap.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

namespace {

// Not a smart pointer: that would destroy the device at exit, while static objects may still hold textures.
Device* device = nullptr;

// Draws nothing, but records the draw calls and counts the uploads that a real device would need.
class CountingDevice final : public Device {
    void Submit(const DrawCall& call, const Material& material, bool /*ignoresBlendAndDepth*/) override {
        // Revisions are unique across all materials: the same one means the same, unchanged material.
        if (material.Revision() != m_lastMaterialRevision) {
            m_lastMaterialRevision = material.Revision();
            for (auto& [name, value] : material.GetShader()->defaults)
                if (std::holds_alternative<Ref<Texture>>(value))
                    if (auto texture = material.GetTexture(name))
                        // Resolve() replaces the lightmap's placeholder with the scene's lightmap.
                        UploadAndGetHandle(Lightmap::Resolve(*texture));
        }
        if (call.texture) UploadAndGetHandle(*call.texture);
        if (call.mergedFrom)
            drawn.insert(drawn.end(), call.mergedFrom->begin(), call.mergedFrom->end());
        else
            drawn.push_back(call);
    }

    uint32_t m_lastMaterialRevision = 0;
};

const Material& MaterialOrDefault(const Material& material) {
    static const auto defaultMaterial = Make<Material>(Shader::Find("UI/Default"));
    if (material.GetShader()) return material;
    static std::set<std::string> logged;
    if (logged.insert(material.name).second)
        DebugUtil::LogError("material ", material.name, ": no shader; using UI/Default");
    return *defaultMaterial;
}

const Mesh& FullScreenQuad() {
    static const auto mesh = [] {
        auto quad = Make<Mesh>();
        for (auto corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)})
            quad->vertices.push_back({Vec3(corner * 2.0f - 1.0f, 0), {255, 255, 255, 255}, corner});
        quad->indices = {0, 1, 2, 2, 3, 0};
        quad->MarkAllDirty();
        return quad;
    }();
    return *mesh;
}

}  // namespace

Device* MakeGlDevice();  // GlDevice.cpp

// Some drivers compile a shader again for each type of texture: with a power-of-two size or another one, with
// or without mipmaps. This draws each type once at the start, so that no later frame has to wait.
static void WarmUp() {
    device->BeginFrame();
    device->SetTarget(nullptr);
    device->SetView(Matrix(1), Matrix(1));
    for (int size : {2, 3})
        for (bool hasMipmaps : {false, true}) {
            Pixels pixels{size, size, std::vector<uint8_t>(static_cast<size_t>(size * size * 4))};
            if (hasMipmaps) CreateMipmaps(pixels);
            auto picture = Make<Texture>(std::move(pixels));
            DrawCall call{&FullScreenQuad(), /*firstIndex=*/0, /*indexCount=*/6};
            call.texture = picture.Get();
            device->Draw(call);
        }
    device->Finish();
}

void Device::Create(Kind kind) {
    Destroy();
    device = kind == Kind::OpenGL ? MakeGlDevice() : new CountingDevice;
    if (kind == Kind::OpenGL) WarmUp();
}
void Device::Destroy() { delete std::exchange(device, nullptr); }
bool Device::Exists() { return device != nullptr; }
Device& Device::Get() {
    if (!device) Create(Kind::Counting);
    return *device;
}

void Device::BeginFrame() {
    frame = {};  // starts to count draw calls and uploads from 0
    drawn.clear();
    RenderTexture::FreeUnused();
    ClearWindow();
}

// The OpenGL device overrides UseTarget(), UseView() and ClearTarget(). By default they do nothing.
void Device::SetTarget(RenderTexture* target) {
    if (target) target->MarkChanged();
    UseTarget(target);
}
void Device::SetView(const Matrix& view, const Matrix& projection) { UseView(projection * view); }
void Device::Clear(bool colour, bool depth, const Colour& newColour) {
    ClearTarget(colour, depth, newColour);
}

void Device::Draw(const DrawCall& call) {
    static const auto defaultMaterial = Make<Material>(Shader::Find("UI/Default"));
    DrawWith(call, call.material ? MaterialOrDefault(*call.material) : *defaultMaterial,
             /*ignoresBlendAndDepth=*/false);
}
void Device::Blit(const Texture& picture, RenderTexture* target, const Material* material, int pass) {
    static const auto copy = Make<Material>(Shader::Find("Hidden/Copy"));
    SetTarget(target);
    UseView(Matrix(1));
    DrawCall call{&FullScreenQuad(), /*firstIndex=*/0, /*indexCount=*/6, material, &picture};
    call.pass = pass;
    DrawWith(call, material && material->GetShader() ? *material : *copy, /*ignoresBlendAndDepth=*/true);
}
void Device::DrawWith(const DrawCall& call, const Material& material, bool ignoresBlendAndDepth) {
    if (!call.mesh || !call.indexCount) return;
    UploadAndGetHandle(*call.mesh);
    ++frame.draws;
    Submit(call, material, ignoresBlendAndDepth);
}

// Textures and meshes are const for callers, since uploading changes neither pictures nor shapes.
uint32_t Device::UploadAndGetHandle(const Texture& constTexture) {
    auto& texture = const_cast<Texture&>(constTexture);
    if (!texture.m_handle) {
        texture.m_handle = NewTexture(texture, texture.m_pixels);
        if (texture.m_pixels.width) {  // 0 if it starts transparent
            ++frame.uploads;
            frame.uploadedTexels += static_cast<size_t>(texture.m_width) * texture.m_height;
        }
        texture.m_pixels = {};  // frees the memory: the device has a copy
    }
    for (auto& [x, y, part] : texture.m_pendingChanges) {
        Write(texture.m_handle, x, y, part);
        ++frame.uploads;
        frame.uploadedTexels += static_cast<size_t>(part.width) * part.height;
    }
    texture.m_pendingChanges.clear();
    return texture.m_handle;
}

uint32_t Device::UploadAndGetHandle(const Mesh& constMesh) {
    auto& mesh = const_cast<Mesh&>(constMesh);
    if (!mesh.m_handle) mesh.m_handle = NewMesh();
    size_t size = mesh.vertices.size();
    bool resize = size > mesh.m_capacity;  // then all vertices are uploaded
    size_t first = resize ? 0 : mesh.m_firstDirty, end = resize ? size : std::min(mesh.m_endDirty, size);
    if (first < end) {
        if (resize) mesh.m_capacity = size;
        Write(mesh.m_handle, std::span(mesh.vertices).subspan(first, end - first), first, resize);
        ++frame.uploads;
        frame.uploadedBytes += (end - first) * sizeof(Vertex);
    }
    if (mesh.m_indicesDirty) {
        Write(mesh.m_handle, mesh.indices);
        ++frame.uploads;
        frame.uploadedBytes += mesh.indices.size() * sizeof(uint32_t);
    }
    mesh.m_firstDirty = mesh.m_endDirty = 0;
    mesh.m_indicesDirty = false;
    return mesh.m_handle;
}

}  // namespace Platform
