#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <unordered_map>

#include "platform/Log.h"
#include "platform/Window.h"
#include "platform/render/Device.h"
#include "platform/render/Lightmap.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

namespace {

// The start of all shaders. Without these precisions, some drivers compute with 16 bits.
constexpr const char* commonHead = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
)";
// The start of all vertex shaders, before their own code. DeclareProperties() declares _MainTex_ST.
constexpr const char* vertexHead = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 colour;
layout(location = 2) in vec2 uv0;
layout(location = 3) in vec2 uv1;
uniform mat4 toWorld, toClip;
uniform float alpha;
uniform vec4 lightmapScaleOffset;
out vec4 tint;
out vec2 uv, lightUv;
out vec3 local, world;
invariant gl_Position;  // A shader can draw over what another one has drawn: both get the same depth.
void main() {
    vec4 worldPosition = toWorld * vec4(position, 1.0);
    gl_Position = toClip * worldPosition;
    tint = vec4(colour.rgb, colour.a * alpha);
    uv = uv0 * _MainTex_ST.xy + _MainTex_ST.zw;
    lightUv = uv1 * lightmapScaleOffset.xy + lightmapScaleOffset.zw;
    local = position;
    world = worldPosition.xyz;
)";
// Variables and functions that the passes of all shaders can use.
constexpr const char* fragmentHead = R"(
in vec4 tint;          // vertex colour, with its alpha multiplied by that of the draw call
in vec2 uv, lightUv;   // texture and lightmap coordinates, 0 to 1 from the bottom left
in vec3 local, world;  // position of the pixel in the mesh's local space and in world space
out vec4 O;            // colour of the pixel

uniform mat4 toSpriteMask;  // from world space to a rectangle that clips particles, from -0.5 to 0.5
bool IsClipped() {
    vec2 p = abs((toSpriteMask * vec4(world, 1.0)).xy);
    return max(p.x, p.y) > 0.5;
}
vec4 M(vec2 p) { return texture(_MainTex, p); }
float Lum(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }  // luminance
vec4 Mean() {  // average of the surrounding texels, to scale a picture down to a half or a quarter
    vec2 d = _MainTex_TexelSize.xy, e = vec2(d.x, -d.y);
    return 0.25 * (M(uv + d) + M(uv - d) + M(uv + e) + M(uv - e));
}
vec4 Gauss(vec2 d) {  // Gaussian blur in one direction: seven samples, d texels apart
    d *= _MainTex_TexelSize.xy;
    return (20.0 * M(uv) + 15.0 * (M(uv + d) + M(uv - d)) + 6.0 * (M(uv + 2.0 * d) + M(uv - 2.0 * d)) +
            M(uv + 3.0 * d) + M(uv - 3.0 * d)) / 64.0;
}
float Hash(float a, float b) {  // pseudo-random, 0 to 1; a and b must be whole numbers
    uint n = uint(int(a)) * 0x9E3779B1u ^ uint(int(b)) * 0x85EBCA77u;
    n = (n ^ (n >> 15)) * 0x2C1B3C6Du;
    return float((n ^ (n >> 12)) >> 8) / 16777216.0;
}
float Noise(float x) {  // smooth noise, -1 to 1
    return mix(Hash(floor(x), 0.0), Hash(floor(x) + 1.0, 0.0), smoothstep(0.0, 1.0, fract(x))) * 2.0 - 1.0;
}
)";

// Declares the properties as uniforms. Each texture also gets _TexelSize (1 / width, 1 / height, width,
// height) and _ST (tiling and offset).
std::string DeclareProperties(const Shader& shader) {
    std::string lines;
    for (auto& [name, value] : shader.defaults) {
        constexpr std::array<const char*, 4> types{"float ", "int ", "vec4 ", "sampler2D "};
        lines += std::string("uniform ") + types[value.index()] + name + ";\n";
        if (std::holds_alternative<Ref<Texture>>(value))
            lines += "uniform vec4 " + name + "_TexelSize, " + name + "_ST;\n";
    }
    return lines;
}

struct TextureSlot {
    std::string name;
    GLint texelSizeLocation, tilingLocation;  // of the uniforms _TexelSize and _ST
    const Texture* texture = nullptr;         // set by the material; a draw call can replace it
};
struct Uniform {
    std::string name;
    GLint location;
    bool isInteger;
};
// The compiled program for one pass of a shader, with one set of enabled keywords.
struct Program {
    GLuint handle = 0;
    bool isUsable = false;  // false: has errors or too many textures
    GLint toWorldLocation, toClipLocation, alphaLocation, lightmapLocation, toSpriteMaskLocation;
    std::vector<TextureSlot> textures;  // one for each texture unit, including _MainTex
    std::vector<Uniform> uniforms;      // the properties that aren't textures

    // The values that were uploaded last.
    uint32_t materialRevision = 0;  // also differs between materials
    uint32_t toClipRevision = 0;
    Matrix toWorld{0};
    float alpha = -1;
    Vec4 lightmapScaleOffset{0};
    std::vector<Vec2> textureSizes;
};
struct MeshBuffers {
    GLuint vertices = 0, indices = 0;
};

void SetEnabled(GLenum capability, bool enabled) { enabled ? glEnable(capability) : glDisable(capability); }

}  // namespace

// Draws with OpenGL ES 3.
class GlDevice final : public Device {
public:
    GlDevice() {
        glDisable(GL_DITHER);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glDepthFunc(GL_LEQUAL);
    }

    Pixels Read() override {
        Pixels pixels{m_width, m_height, std::vector<uint8_t>(static_cast<size_t>(m_width) * m_height * 4)};
        glReadPixels(m_left, m_bottom, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.bytes.data());
        return pixels;
    }

    void Finish() override { glFinish(); }

    bool Supports(const Shader& shader) override {
        for (size_t pass = 0; pass < shader.passes.size(); ++pass)
            if (!ProgramFor(shader, static_cast<int>(pass), /*keywordBits=*/0).isUsable) return false;
        return !shader.passes.empty();
    }

private:
    void ClearWindow() override {
        UseTarget(nullptr);
        ClearTarget(/*colour=*/true, /*depth=*/true, {0, 0, 0, 1}, /*onlyGameArea=*/false);
    }

    void UseTarget(RenderTexture* target) override {
        if (target) {
            UploadAndGetHandle(*target);
            if (!target->m_frameBuffer) MakeFrameBuffer(*target);
            glBindFramebuffer(GL_FRAMEBUFFER, target->m_frameBuffer);
            m_left = m_bottom = 0;
            m_width = target->Width();
            m_height = target->Height();
        } else {
            glBindFramebuffer(GL_FRAMEBUFFER, 0);
            auto area = Window::GameArea();
            m_left = static_cast<int>(area.x);
            m_bottom = static_cast<int>(area.y);
            m_width = static_cast<int>(area.width);
            m_height = static_cast<int>(area.height);
        }
        glViewport(m_left, m_bottom, m_width, m_height);
    }

    void UseView(const Matrix& toClip) override {
        m_toClip = toClip;
        ++m_toClipRevision;
    }

    void ClearTarget(bool colour, bool depth, const Colour& newColour) override {
        ClearTarget(colour, depth, newColour, /*onlyGameArea=*/true);
    }
    void ClearTarget(bool colour, bool depth, const Colour& newColour, bool onlyGameArea) {
        // glClear() ignores the viewport: only the scissor test protects the borders around the game.
        SetEnabled(GL_SCISSOR_TEST, onlyGameArea);
        glScissor(m_left, m_bottom, m_width, m_height);
        glColorMask(true, true, true, true);
        glDepthMask(true);
        glStencilMask(0xFF);
        m_state = {};  // unknown, so that UseState() sets everything again
        glClearColor(newColour.r, newColour.g, newColour.b, newColour.a);
        glClear((colour ? GL_COLOR_BUFFER_BIT : 0) |
                (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
        glDisable(GL_SCISSOR_TEST);
    }

    void Submit(const DrawCall& call, const Material& material, bool ignoresBlendAndDepth) override {
        auto& shader = *material.GetShader();
        int first = std::max(call.pass, 0),  // -1 means all passes
            end = call.pass < 0 ? static_cast<int>(shader.passes.size()) : first + 1;
        for (int pass = first; pass < std::min<int>(end, shader.passes.size()); ++pass) {
            auto* program = &ProgramFor(shader, pass, material.KeywordBits());
            auto* used = &material;
            if (!program->isUsable) {
                static const auto fallback = Make<Material>(Shader::Find("UI/Default"));
                used = fallback.Get();
                program = &ProgramFor(*fallback->GetShader(), /*pass=*/0, /*keywordBits=*/0);
            }
            UseState({shader.passes[pass].blend, shader.passes[pass].cull, shader.passes[pass].depthTest,
                      shader.passes[pass].depthWrite, call.stencil, ignoresBlendAndDepth, /*isKnown=*/true});
            UseProgram(*program, *used, call);
            auto mesh = UploadAndGetHandle(*call.mesh);
            if (m_boundMesh != mesh) glBindVertexArray(m_boundMesh = mesh);
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(call.indexCount), GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(call.firstIndex * sizeof(uint32_t)));
        }
    }

    struct State {
        Shader::Blend blend;
        Shader::Cull cull;
        bool depthTest, depthWrite;
        Stencil stencil;
        bool ignoresBlendAndDepth;
        bool isKnown;  // false after ClearTarget(), which changes the OpenGL state itself
        friend bool operator==(const State&, const State&) = default;
    };
    void UseState(const State& to) {
        if (to == m_state) return;
        m_state = to;
        using Blend = Shader::Blend;
        SetEnabled(GL_BLEND, to.blend != Blend::Off && !to.ignoresBlendAndDepth);
        GLenum source = to.blend == Blend::PremultipliedAlpha ? GL_ONE
                        : to.blend == Blend::Multiply         ? GL_DST_COLOR
                                                              : GL_SRC_ALPHA;
        GLenum destination = to.blend == Blend::Add        ? GL_ONE
                             : to.blend == Blend::Multiply ? GL_ZERO
                                                           : GL_ONE_MINUS_SRC_ALPHA;
        // The target's alpha is its opacity, so that a render texture can be drawn over other pictures.
        // Adding and multiplying colours doesn't change the opacity.
        if (to.blend == Blend::Add || to.blend == Blend::Multiply)
            glBlendFuncSeparate(source, destination, GL_ZERO, GL_ONE);
        else
            glBlendFuncSeparate(source, destination, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

        SetEnabled(GL_DEPTH_TEST, to.depthTest && !to.ignoresBlendAndDepth);
        glDepthMask(to.depthWrite && !to.ignoresBlendAndDepth);
        SetEnabled(GL_CULL_FACE, to.cull != Shader::Cull::Off);
        glCullFace(to.cull == Shader::Cull::Front ? GL_FRONT : GL_BACK);

        // A mask is a shape that clips later draw calls. Nested masks have a bit each in the stencil buffer.
        auto& stencil = to.stencil;
        bool writes = stencil.addsMask || stencil.removesMask;
        SetEnabled(GL_STENCIL_TEST, stencil.readBits || writes);
        // GL_REPLACE sets the writeBits to those of the reference value: 1 adds the mask, 0 removes it.
        glStencilFunc(GL_EQUAL, stencil.reference | (stencil.addsMask ? stencil.writeBits : 0),
                      stencil.readBits);
        glStencilMask(writes ? stencil.writeBits : 0);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
        GLboolean colour = stencil.writesColour;
        glColorMask(colour, colour, colour, colour);
    }

    Program& ProgramFor(const Shader& shader, int pass, uint32_t keywordBits) {
        auto& program =
            m_programs[uint64_t{shader.id} << 32 | static_cast<uint64_t>(pass) << 24 | keywordBits];
        if (!program) {
            program = std::make_unique<Program>();
            Link(*program, shader, shader.passes[pass], keywordBits);
        }
        return *program;
    }

    void Link(Program& program, const Shader& shader, const Shader::Pass& pass, uint32_t keywordBits) {
        std::string head = commonHead;
        for (size_t i = 0; i < shader.keywords.size(); ++i)
            if (keywordBits >> i & 1) head += "#define " + shader.keywords[i] + "\n";
        head += DeclareProperties(shader);
        GLuint vertex = Compile(GL_VERTEX_SHADER, shader.name, head + vertexHead + shader.vertexCode + "}\n");
        // With #line, the compiler's errors refer to the lines of the shader file.
        GLuint fragment = Compile(GL_FRAGMENT_SHADER, shader.name,
                                  head + fragmentHead + shader.sharedFragmentCode + "void main() {\n#line " +
                                      std::to_string(pass.line) + "\n" + pass.fragmentCode + "}\n");
        GLuint handle = program.handle = glCreateProgram();
        glAttachShader(handle, vertex);
        glAttachShader(handle, fragment);
        glLinkProgram(handle);
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        GLint isLinked = 0;
        glGetProgramiv(handle, GL_LINK_STATUS, &isLinked);
        auto isTexture = [](auto& p) { return std::holds_alternative<Ref<Texture>>(p.second); };
        auto textures = std::count_if(shader.defaults.begin(), shader.defaults.end(), isTexture);
        program.isUsable = isLinked && textures <= static_cast<ptrdiff_t>(m_boundTextures.size());
        if (!program.isUsable) {
            DebugUtil::LogError("shader ", shader.name, ": can't be used; using UI/Default");
            return;
        }
        glUseProgram(handle);
        m_program = &program;
        auto location = [&](const std::string& name) { return glGetUniformLocation(handle, name.c_str()); };
        program.toWorldLocation = location("toWorld");
        program.toClipLocation = location("toClip");
        program.alphaLocation = location("alpha");
        program.lightmapLocation = location("lightmapScaleOffset");
        program.toSpriteMaskLocation = location("toSpriteMask");
        for (auto& [name, value] : shader.defaults) {
            if (std::holds_alternative<Ref<Texture>>(value)) {
                glUniform1i(location(name), static_cast<GLint>(program.textures.size()));
                program.textures.push_back({name, location(name + "_TexelSize"), location(name + "_ST")});
            } else if (GLint at = location(name); at >= 0) {
                program.uniforms.push_back({name, at, std::holds_alternative<int>(value)});
            }
        }
        program.textureSizes.resize(program.textures.size());
    }

    static GLuint Compile(GLenum kind, const std::string& name, const std::string& text) {
        GLuint shader = glCreateShader(kind);
        const char* source = text.c_str();
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        GLint isCompiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
        if (!isCompiled) {
            char log[1024] = "";
            glGetShaderInfoLog(shader, sizeof log, nullptr, log);
            DebugUtil::LogError("shader ", name, ": ", std::string_view(log));
        }
        return shader;
    }

    void UseProgram(Program& program, const Material& material, const DrawCall& call) {
        if (m_program != &program) glUseProgram((m_program = &program)->handle);
        if (program.toClipRevision != m_toClipRevision) {
            program.toClipRevision = m_toClipRevision;
            glUniformMatrix4fv(program.toClipLocation, 1, false, &m_toClip[0][0]);
        }
        if (program.toWorld != call.toWorld) {
            program.toWorld = call.toWorld;
            glUniformMatrix4fv(program.toWorldLocation, 1, false, &call.toWorld[0][0]);
        }
        if (program.alpha != call.alpha) glUniform1f(program.alphaLocation, program.alpha = call.alpha);
        if (program.lightmapScaleOffset != call.lightmapScaleOffset) {
            program.lightmapScaleOffset = call.lightmapScaleOffset;
            glUniform4fv(program.lightmapLocation, 1, &call.lightmapScaleOffset.x);
        }
        if (program.toSpriteMaskLocation >= 0) {
            // With a zero matrix, IsClipped() is always false.
            Matrix toSpriteMask = call.toSpriteMask ? *call.toSpriteMask : Matrix(0);
            glUniformMatrix4fv(program.toSpriteMaskLocation, 1, false, &toSpriteMask[0][0]);
        }
        if (program.materialRevision != material.Revision()) {
            program.materialRevision = material.Revision();
            UploadMaterial(program, material);
        }
        UseTextures(program, call);
    }

    void UseTextures(Program& program, const DrawCall& call) {
        // Uploading a texture changes the bindings. So upload all of them first, then bind them.
        std::array<const Texture*, 16> textures;
        for (size_t unit = 0; unit < program.textures.size(); ++unit) {
            auto& slot = program.textures[unit];
            bool replaced = call.texture && slot.name == "_MainTex";
            // Resolve() replaces the lightmap's placeholder with the scene's lightmap.
            textures[unit] = replaced ? call.texture : &Lightmap::Resolve(*slot.texture);
            Upload(*textures[unit]);
        }
        for (size_t unit = 0; unit < program.textures.size(); ++unit) {
            GLuint handle = UploadAndGetHandle(*textures[unit]);  // only returns the handle now
            if (m_boundTextures[unit] != handle) Bind(static_cast<int>(unit), handle);
            Vec2 size(textures[unit]->Width(), textures[unit]->Height());
            if (program.textureSizes[unit] == size) continue;
            program.textureSizes[unit] = size;
            glUniform4f(program.textures[unit].texelSizeLocation, 1 / size.x, 1 / size.y, size.x, size.y);
        }
    }

    void UploadMaterial(Program& program, const Material& material) {
        for (auto& slot : program.textures) {
            slot.texture = material.GetTexture(slot.name).Get();
            if (!slot.texture) slot.texture = Texture::White().Get();
            Vec2 tiling = material.TextureTiling(slot.name), offset = material.TextureOffset(slot.name);
            glUniform4f(slot.tilingLocation, tiling.x, tiling.y, offset.x, offset.y);
        }
        // A material may have set an integer property as a float, or the other way round.
        for (auto& uniform : program.uniforms)
            std::visit(
                [&](auto& v) {
                    using V = std::decay_t<decltype(v)>;
                    if constexpr (std::is_same_v<V, Vec4>)
                        glUniform4fv(uniform.location, 1, &v.x);
                    else if constexpr (std::is_arithmetic_v<V>)
                        uniform.isInteger ? glUniform1i(uniform.location, static_cast<int>(v))
                                          : glUniform1f(uniform.location, static_cast<float>(v));
                },
                *material.Find(uniform.name));
    }

    void Bind(int unit, GLuint texture) {
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, texture);
        m_boundTextures[unit] = texture;
    }

    uint32_t NewTexture(const Texture& texture, const Pixels& pixels) override {
        GLuint handle = 0;
        glGenTextures(1, &handle);
        Bind(0, handle);
        GLint filter = texture.smooth ? GL_LINEAR : GL_NEAREST,
              wrap = texture.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        pixels.mipmaps.empty() ? filter : GL_LINEAR_MIPMAP_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        glTexStorage2D(GL_TEXTURE_2D, static_cast<GLsizei>(1 + pixels.mipmaps.size()),
                       texture.m_holdsDepth ? GL_DEPTH24_STENCIL8 : GL_RGBA8, texture.Width(),
                       texture.Height());
        if (!pixels.bytes.empty()) {
            Write(handle, 0, 0, pixels);
            for (size_t i = 0; i < pixels.mipmaps.size(); ++i) {
                auto& part = pixels.mipmaps[i];
                glTexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(i + 1), 0, 0, part.width, part.height,
                                GL_RGBA, GL_UNSIGNED_BYTE, part.bytes.data());
            }
        } else if (!texture.m_holdsDepth) {  // make it transparent
            size_t size = static_cast<size_t>(texture.Width()) * texture.Height() * 4;
            Write(handle, 0, 0, {texture.Width(), texture.Height(), std::vector<uint8_t>(size)});
        }
        return handle;
    }
    void Write(uint32_t texture, int x, int y, const Pixels& part) override {
        Bind(0, texture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        part.bytes.data());
    }
    void DeleteTexture(uint32_t texture) override {
        glDeleteTextures(1, &texture);
        for (auto& bound : m_boundTextures)
            if (bound == texture) bound = 0;
    }

    void MakeFrameBuffer(RenderTexture& target) {
        glGenFramebuffers(1, &target.m_frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, target.m_frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                               UploadAndGetHandle(target), 0);
        if (target.m_depth)
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D,
                                   UploadAndGetHandle(*target.m_depth), 0);
    }
    void DeleteFrameBuffer(uint32_t frameBuffer) override { glDeleteFramebuffers(1, &frameBuffer); }

    uint32_t NewMesh() override {
        GLuint handle = 0;
        glGenVertexArrays(1, &handle);
        auto& buffers = m_meshes[handle];
        glGenBuffers(1, &buffers.vertices);
        glGenBuffers(1, &buffers.indices);
        glBindVertexArray(m_boundMesh = handle);
        glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
        auto attribute = [](GLuint location, GLint count, GLenum kind, size_t offset) {
            glEnableVertexAttribArray(location);
            glVertexAttribPointer(location, count, kind, /*normalized=*/kind == GL_UNSIGNED_BYTE,
                                  sizeof(Vertex), reinterpret_cast<const void*>(offset));
        };
        // The locations are those in vertexHead.
        attribute(0, 3, GL_FLOAT, offsetof(Vertex, position));
        attribute(1, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, colour));
        attribute(2, 2, GL_FLOAT, offsetof(Vertex, uv0));
        attribute(3, 2, GL_FLOAT, offsetof(Vertex, uv1));
        return handle;
    }
    void Write(uint32_t mesh, std::span<const Vertex> vertices, size_t first, bool resize) override {
        glBindBuffer(GL_ARRAY_BUFFER, m_meshes[mesh].vertices);
        if (resize)
            glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size_bytes()), vertices.data(),
                         GL_DYNAMIC_DRAW);
        else
            glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(first * sizeof(Vertex)),
                            static_cast<GLsizeiptr>(vertices.size_bytes()), vertices.data());
    }
    void Write(uint32_t mesh, std::span<const uint32_t> indices) override {
        if (m_boundMesh != mesh) glBindVertexArray(m_boundMesh = mesh);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size_bytes()), indices.data(),
                     GL_DYNAMIC_DRAW);
    }
    void DeleteMesh(uint32_t mesh) override {
        auto& buffers = m_meshes[mesh];
        glDeleteVertexArrays(1, &mesh);
        glDeleteBuffers(1, &buffers.vertices);
        glDeleteBuffers(1, &buffers.indices);
        m_meshes.erase(mesh);
        if (m_boundMesh == mesh) m_boundMesh = 0;
    }

    int m_left = 0, m_bottom = 0, m_width = 0, m_height = 0;  // drawn area of the target, in pixels
    Matrix m_toClip{1};
    std::unordered_map<uint64_t, std::unique_ptr<Program>> m_programs;  // by shader, pass and keywords
    std::unordered_map<uint32_t, MeshBuffers> m_meshes;                 // by vertex array

    // The current OpenGL state.
    State m_state{};
    uint32_t m_toClipRevision = 0;  // incremented by each change of m_toClip
    Program* m_program = nullptr;
    GLuint m_boundMesh = 0;                    // its vertex array
    std::array<GLuint, 16> m_boundTextures{};  // for each texture unit; OpenGL ES 3 has at least 16
};

Device* MakeGlDevice() { return new GlDevice; }

}  // namespace Platform
