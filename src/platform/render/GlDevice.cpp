#include <GLES3/gl3.h>

#include <array>
#include <map>
#include <unordered_map>

#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/Window.h"
#include "platform/render/Device.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

namespace {

// What every shader may use.
constexpr const char* vertexHead = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 colour;
layout(location = 2) in vec2 uv0;
layout(location = 3) in vec2 uv1;
uniform mat4 toWorld, toClip;
uniform vec4 _MainTex_ST, time;
out vec4 tint;
out vec2 uv, uvSecond;
out vec3 local, world;
)";
constexpr const char* usualVertex = R"(
void main() {
    vec4 place = toWorld * vec4(position, 1.0);
    gl_Position = toClip * place;
    tint = colour;
    uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
    uvSecond = uv1;
    local = position;
    world = place.xyz;
}
)";
constexpr const char* fragmentHead = R"(
uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize, time;  // texel: 1 / width, 1 / height, width, height
uniform float alpha;
in vec4 tint;
in vec2 uv, uvSecond;
in vec3 local, world;
out vec4 result;
)";

struct Uniform {
    std::string name;
    GLint place, texelSize, tiling;
    int unit;  // of a texture; -1 for another kind
};
struct Program {
    GLuint handle = 0;
    GLint toWorld, toClip, alpha, time;
    std::vector<Uniform> uniforms;
    uint32_t materialChanges = 0;  // of the material whose values it holds
};
struct Buffers {
    GLuint array = 0, vertices = 0, indices = 0;
    size_t vertexRoom = 0, indexRoom = 0;
};

GLuint Compile(GLenum kind, const std::string& name, const std::string& head, const std::string& body) {
    GLuint shader = glCreateShader(kind);
    std::string text =
        "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2D;\n" + head +
        body;
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (!done) {
        char why[1024] = "";
        glGetShaderInfoLog(shader, sizeof why, nullptr, why);
        Log::Error("shader ", name, ": ", why);
    }
    return shader;
}

}  // namespace

class GlDevice final : public Device {
public:
    GlDevice() {
        glDisable(GL_DITHER);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glActiveTexture(GL_TEXTURE0);
    }

    void SetTarget(RenderTexture* target) override {
        if (!target) {
            glBindFramebuffer(GL_FRAMEBUFFER, 0);
            m_area = Window::GameArea();
        } else {
            Bind(*target, 0);
            if (!target->m_frameBuffer) MakeFrameBuffer(*target);
            glBindFramebuffer(GL_FRAMEBUFFER, target->m_frameBuffer);
            m_area = {0, 0, static_cast<float>(target->Width()), static_cast<float>(target->Height())};
        }
        glViewport(Left(), Bottom(), Width(), Height());
    }

    void SetView(const Matrix& view, const Matrix& projection) override { m_toClip = projection * view; }

    void Clear(bool colour, bool depth, const Colour& to) override {
        glEnable(GL_SCISSOR_TEST);
        glScissor(Left(), Bottom(), Width(), Height());
        glColorMask(true, true, true, true);
        glDepthMask(true);
        glStencilMask(0xFF);
        glClearColor(to.r, to.g, to.b, to.a);
        glClear((colour ? GL_COLOR_BUFFER_BIT : 0) |
                (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
        glDisable(GL_SCISSOR_TEST);
    }

    void Draw(const DrawCall& call) override {
        if (!call.mesh || call.indexCount == 0) return;
        auto& material = MaterialOf(call);
        auto& shader = *material.GetShader();
        for (int pass = 0; pass < static_cast<int>(shader.passes.size()); ++pass) {
            if (call.pass >= 0 && call.pass != pass) continue;
            UseState(shader.passes[pass], call.stencil);
            UseProgram(ProgramFor(material, pass), material, call);
            UseMesh(*call.mesh);
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(call.indexCount), GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(call.firstIndex * sizeof(uint32_t)));
            ++frame.draws;
        }
    }

    Pixels Read() override {
        Pixels pixels{Width(), Height(), std::vector<uint8_t>(static_cast<size_t>(Width()) * Height() * 4)};
        glReadPixels(Left(), Bottom(), Width(), Height(), GL_RGBA, GL_UNSIGNED_BYTE, pixels.bytes.data());
        return pixels;
    }

private:
    int Left() const { return static_cast<int>(m_area.x); }
    int Bottom() const { return static_cast<int>(m_area.y); }
    int Width() const { return static_cast<int>(m_area.width); }
    int Height() const { return static_cast<int>(m_area.height); }

    void UseState(const Shader::Pass& pass, const Stencil& stencil) {
        using Blend = Shader::Blend;
        if (pass.blend == Blend::Off) {
            glDisable(GL_BLEND);
        } else {
            glEnable(GL_BLEND);
            GLenum from = pass.blend == Blend::PremultipliedAlpha ? GL_ONE
                          : pass.blend == Blend::Multiply         ? GL_DST_COLOR
                                                                  : GL_SRC_ALPHA;
            GLenum to = pass.blend == Blend::Add        ? GL_ONE
                        : pass.blend == Blend::Multiply ? GL_ZERO
                                                        : GL_ONE_MINUS_SRC_ALPHA;
            // The target's own alpha counts as coverage, so that a drawn texture can be laid over others.
            glBlendFuncSeparate(from, to, pass.blend == Blend::Multiply ? GL_ZERO : GL_ONE,
                                pass.blend == Blend::Multiply ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
        }
        if (pass.depthTest)
            glEnable(GL_DEPTH_TEST);
        else
            glDisable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        glDepthMask(pass.depthWrite);
        if (pass.cull == Shader::Cull::Off) {
            glDisable(GL_CULL_FACE);
        } else {
            glEnable(GL_CULL_FACE);
            glFrontFace(GL_CW);
            glCullFace(pass.cull == Shader::Cull::Back ? GL_BACK : GL_FRONT);
        }
        bool writes = stencil.increments || stencil.decrements;
        if (stencil.readMask || writes) {
            glEnable(GL_STENCIL_TEST);
            // What is written is the reference, under the write mask.
            glStencilFunc(GL_EQUAL, stencil.reference | (stencil.increments ? stencil.writeMask : 0),
                          stencil.readMask);
            glStencilMask(stencil.writeMask);
            glStencilOp(GL_KEEP, GL_KEEP, writes ? GL_REPLACE : GL_KEEP);
        } else {
            glDisable(GL_STENCIL_TEST);
        }
        GLboolean colour = stencil.writesColour;
        glColorMask(colour, colour, colour, colour);
    }

    Program& ProgramFor(const Material& material, int pass) {
        auto& shader = *material.GetShader();
        std::string switches;
        for (auto& keyword : shader.keywords)
            if (material.HasKeyword(keyword)) switches += "#define " + keyword + "\n";
        auto& program = m_programs[{&shader, pass, switches}];
        if (!program) program = Link(shader, shader.passes[pass], switches);
        return *program;
    }

    std::unique_ptr<Program> Link(const Shader& shader, const Shader::Pass& pass,
                                  const std::string& switches) {
        auto program = std::make_unique<Program>();
        GLuint handle = program->handle = glCreateProgram();
        GLuint vertex = Compile(GL_VERTEX_SHADER, shader.name, switches + vertexHead,
                                pass.vertex.empty() ? usualVertex : pass.vertex);
        GLuint fragment = Compile(GL_FRAGMENT_SHADER, shader.name, switches + fragmentHead, pass.fragment);
        glAttachShader(handle, vertex);
        glAttachShader(handle, fragment);
        glLinkProgram(handle);
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        GLint done = 0;
        glGetProgramiv(handle, GL_LINK_STATUS, &done);
        if (!done) {
            static const auto plain = Shader::Find("UI/Default");
            if (&shader != plain.Get()) {
                Log::Error("shader ", shader.name, " is drawn plain");
                glDeleteProgram(handle);
                return Link(*plain, plain->passes[0], "");
            }
        }
        auto place = [&](const std::string& name) { return glGetUniformLocation(handle, name.c_str()); };
        program->toWorld = place("toWorld");
        program->toClip = place("toClip");
        program->alpha = place("alpha");
        program->time = place("time");
        int unit = 0;
        for (auto& [name, standard] : shader.defaults) {
            bool texture = std::holds_alternative<Ref<Texture>>(standard);
            Uniform uniform{name, place(name), -1, -1, texture ? unit++ : -1};
            if (texture) {
                uniform.texelSize = place(name + "_TexelSize");
                uniform.tiling = place(name + "_ST");
            }
            program->uniforms.push_back(uniform);
        }
        return program;
    }

    void UseProgram(Program& program, const Material& material, const DrawCall& call) {
        glUseProgram(program.handle);
        glUniformMatrix4fv(program.toWorld, 1, false, &call.toWorld[0][0]);
        glUniformMatrix4fv(program.toClip, 1, false, &m_toClip[0][0]);
        glUniform1f(program.alpha, call.alpha);
        auto now = static_cast<float>(Clock::Time());
        glUniform4f(program.time, now / 20, now, now * 2, now * 3);
        bool same = program.materialChanges == material.Changes();
        for (auto& uniform : program.uniforms) {
            auto* value = material.Find(uniform.name);
            if (uniform.unit >= 0) {
                auto* texture = std::get_if<Ref<Texture>>(value);
                const Texture* shown = texture ? texture->Get() : nullptr;
                if (call.texture && uniform.name == "_MainTex") shown = call.texture;
                if (!shown) shown = Texture::White().Get();
                Bind(*shown, uniform.unit);
                glUniform1i(uniform.place, uniform.unit);
                glUniform4f(uniform.texelSize, 1.0f / shown->Width(), 1.0f / shown->Height(), shown->Width(),
                            shown->Height());
                if (!same) {
                    Vec2 tiling = material.TextureTiling(uniform.name),
                         offset = material.TextureOffset(uniform.name);
                    glUniform4f(uniform.tiling, tiling.x, tiling.y, offset.x, offset.y);
                }
            } else if (!same) {
                if (auto* number = std::get_if<float>(value))
                    glUniform1f(uniform.place, *number);
                else if (auto* integer = std::get_if<int>(value))
                    glUniform1i(uniform.place, *integer);
                else if (auto* vector = std::get_if<Vec4>(value))
                    glUniform4fv(uniform.place, 1, &vector->x);
            }
        }
        program.materialChanges = material.Changes();
    }

    // Sends what it lacks first.
    void Bind(const Texture& texture, int unit) {
        glActiveTexture(GL_TEXTURE0 + unit);
        auto& handle = HandleOf(texture);
        auto changed = TakeChanges(texture);
        auto& pixels = PixelsOf(texture);
        if (handle) {
            glBindTexture(GL_TEXTURE_2D, handle);
        } else {
            glGenTextures(1, &handle);
            glBindTexture(GL_TEXTURE_2D, handle);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture.Width(), texture.Height(), 0, GL_RGBA,
                         GL_UNSIGNED_BYTE, pixels.bytes.empty() ? nullptr : pixels.bytes.data());
            GLint filter = texture.smooth ? GL_LINEAR : GL_NEAREST;
            GLint wrap = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
            Count(texture.Width() * texture.Height());
            return;
        }
        if (changed.width <= 0) return;
        int x = static_cast<int>(changed.x), y = static_cast<int>(changed.y);
        int width = static_cast<int>(changed.width), height = static_cast<int>(changed.height);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, texture.Width());
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE,
                        &pixels.bytes[(static_cast<size_t>(y) * texture.Width() + x) * 4]);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
        Count(width * height);
    }
    void Count(int texels) {
        ++frame.uploads;
        frame.uploadedTexels += texels;
    }

    void MakeFrameBuffer(RenderTexture& target) {
        glGenFramebuffers(1, &target.m_frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, target.m_frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, HandleOf(target), 0);
        if (!target.HasDepth()) return;
        target.m_depth = Make<Texture>(Pixels{target.Width(), target.Height(), {}});
        auto& handle = HandleOf(*target.m_depth);
        TakeChanges(*target.m_depth);
        glGenTextures(1, &handle);
        glBindTexture(GL_TEXTURE_2D, handle);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH24_STENCIL8, target.Width(), target.Height());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, handle, 0);
    }

    void UseMesh(const Mesh& mesh) {
        auto& handle = HandleOf(mesh);
        if (!handle) {
            handle = ++m_lastMesh;
            auto& fresh = m_meshes[handle];
            glGenVertexArrays(1, &fresh.array);
            glGenBuffers(1, &fresh.vertices);
            glGenBuffers(1, &fresh.indices);
        }
        auto& buffers = m_meshes[handle];
        glBindVertexArray(buffers.array);
        auto changes = TakeChanges(mesh);
        if (mesh.vertices.size() > buffers.vertexRoom) {
            buffers.vertexRoom = mesh.vertices.size();
            glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
            glBufferData(GL_ARRAY_BUFFER, buffers.vertexRoom * sizeof(Vertex), mesh.vertices.data(),
                         GL_DYNAMIC_DRAW);
            auto field = [](GLuint place, GLint count, GLenum kind, GLboolean normalised, size_t offset) {
                glEnableVertexAttribArray(place);
                glVertexAttribPointer(place, count, kind, normalised, sizeof(Vertex),
                                      reinterpret_cast<const void*>(offset));
            };
            field(0, 3, GL_FLOAT, false, offsetof(Vertex, position));
            field(1, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, colour));
            field(2, 2, GL_FLOAT, false, offsetof(Vertex, uv0));
            field(3, 2, GL_FLOAT, false, offsetof(Vertex, uv1));
            CountMesh(buffers.vertexRoom * sizeof(Vertex));
        } else if (changes.vertexCount) {
            glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
            glBufferSubData(GL_ARRAY_BUFFER, changes.firstVertex * sizeof(Vertex),
                            changes.vertexCount * sizeof(Vertex), &mesh.vertices[changes.firstVertex]);
            CountMesh(changes.vertexCount * sizeof(Vertex));
        }
        if (mesh.indices.size() > buffers.indexRoom || changes.indices) {
            glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
            size_t bytes = mesh.indices.size() * sizeof(uint32_t);
            if (mesh.indices.size() > buffers.indexRoom) {
                buffers.indexRoom = mesh.indices.size();
                glBufferData(GL_ELEMENT_ARRAY_BUFFER, bytes, mesh.indices.data(), GL_DYNAMIC_DRAW);
            } else {
                glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, 0, bytes, mesh.indices.data());
            }
            CountMesh(bytes);
        }
    }
    void CountMesh(size_t bytes) {
        ++frame.uploads;
        frame.uploadedBytes += bytes;
    }

    void Forget(Texture& texture) override {
        if (auto* target = dynamic_cast<RenderTexture*>(&texture); target && target->m_frameBuffer)
            glDeleteFramebuffers(1, &target->m_frameBuffer);
        glDeleteTextures(1, &HandleOf(texture));
    }
    void Forget(Mesh& mesh) override {
        auto& buffers = m_meshes[HandleOf(mesh)];
        glDeleteVertexArrays(1, &buffers.array);
        glDeleteBuffers(1, &buffers.vertices);
        glDeleteBuffers(1, &buffers.indices);
        m_meshes.erase(HandleOf(mesh));
    }

    Rectangle m_area;
    Matrix m_toClip{1};
    uint32_t m_lastMesh = 0;
    std::map<std::tuple<const Shader*, int, std::string>, std::unique_ptr<Program>> m_programs;
    std::unordered_map<uint32_t, Buffers> m_meshes;
};

std::unique_ptr<Device> MakeGlDevice() { return std::make_unique<GlDevice>(); }

}  // namespace Platform
