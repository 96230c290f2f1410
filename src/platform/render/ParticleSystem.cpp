#include "platform/render/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/SceneObject.h"
#include "platform/render/Device.h"
#include "platform/render/SpriteMask.h"
#include "platform/system/Random.h"

namespace Platform {

// While a system plays, it emits particles: `rate` per second, and bursts at set times. After `duration` it
// stops or starts again. Existing particles stay until they expire. Normally each frame advances the system
// by the time that has passed. After Simulate(), only further calls of it do so, until the next Play().

void ParticleSystem::Burst::VisitFields(FieldVisitor& fields) {
    fields("time", time);
    fields("count", count);
}

void ParticleSystem::VisitFields(FieldVisitor& fields) {
    fields("duration", duration);
    fields("loop", loop);
    fields("playOnAwake", playOnAwake);
    fields("emits", emits);
    fields("unscaledTime", unscaledTime);
    fields("startLife", startLife);
    fields("startSpeed", startSpeed);
    fields("startSize", startSize);
    fields("startRotation", startRotation);
    fields("spin", spin);
    fields("variety", variety);
    fields("startColour", startColour);
    fields("sizeOverLife", sizeOverLife);
    fields("colourOverLife", colourOverLife);
    fields("rate", rate);
    fields("bursts", bursts);
    fields("shape", shape);
    fields("shapeSize", shapeSize);
    fields("gravity", gravity);
    fields("mostParticles", maxParticles);  // named like this in stored prefabs
    fields("worldSpace", worldSpace);
    fields("texture", texture);
    VisitMaterial(fields);
    VisitSorting(fields);
}
REGISTER_COMPONENT(ParticleSystem)

template <class Call>
void ParticleSystem::ForEachSystem(bool withChildren, Call call) {
    if (!withChildren) return call(*this);
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>()) call(*system);  // including this one
}

void ParticleSystem::StartPlaying() {
    m_time = m_pendingParticles = 0;
    m_playing = true;
}

void ParticleSystem::Play(bool withChildren) {
    ForEachSystem(withChildren, [](ParticleSystem& s) {
        s.m_ignoresClock = false;
        if (!s.m_playing) s.StartPlaying();  // otherwise it continues, for example after Simulate()
    });
}
void ParticleSystem::Stop(bool withChildren) {
    ForEachSystem(withChildren, [](ParticleSystem& s) { s.m_playing = false; });
}
void ParticleSystem::ClearAll(bool withChildren) {
    ForEachSystem(withChildren, [](ParticleSystem& s) { s.m_particles.clear(); });
}
void ParticleSystem::Simulate(float seconds, bool withChildren, bool restart) {
    ForEachSystem(withChildren, [=](ParticleSystem& s) {
        s.m_ignoresClock = true;
        if (restart) s.m_particles.clear(), s.StartPlaying();
        s.Advance(seconds);
    });
}

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    if (playOnAwake) Play(/*withChildren=*/false);
}
void ParticleSystem::OnDisable() {
    Renderer::OnDisable();
    m_playing = false;
    m_particles.clear();
}
void ParticleSystem::Update() {
    if (!m_ignoresClock) Advance(unscaledTime ? Clock::UnscaledDelta() : Clock::Delta());
}

void ParticleSystem::Advance(float seconds) {
    // Enough for all existing particles to expire: more time would only replace the new ones, too.
    seconds = std::min(seconds, duration + startLife * (1 + variety));
    constexpr float step = 0.05f;  // short, since all new particles of a step start at the same time
    for (; seconds > step; seconds -= step) Step(step);
    Step(seconds);
}

void ParticleSystem::Step(float delta) {
    Vec3 velocityChange(0, -gravity * delta, 0);
    if (!worldSpace) velocityChange = glm::inverse(GetTransform()->Rotation()) * velocityChange;
    for (auto& p : m_particles) {
        p.age += delta;
        p.velocity += velocityChange;
        p.position += p.velocity * delta;
        p.rotation += spin * delta;
    }
    std::erase_if(m_particles, [](auto& p) { return p.age >= p.life; });
    if (!m_playing) return;
    float previousTime = m_time;
    m_time += delta;
    for (auto& burst : bursts)
        if (burst.time >= previousTime && burst.time < m_time) Emit(burst.count);
    m_pendingParticles += rate * delta;
    Emit(static_cast<int>(m_pendingParticles));
    m_pendingParticles -= std::floor(m_pendingParticles);
    if (m_time < duration) return;
    if (loop)
        m_time = 0;
    else
        m_playing = false;
}

void ParticleSystem::Emit(int count) {
    if (!emits) return;
    auto vary = [this](float value) { return value * (1 + variety * Random::Float(-1, 1)); };
    count = std::min(count, maxParticles - static_cast<int>(m_particles.size()));
    while (count-- > 0) {
        Particle p{.position = Vec3(0),
                   .velocity = Vec3(0),
                   .age = 0,
                   .life = std::max(vary(startLife), 0.01f),
                   .size = vary(startSize),
                   .rotation = startRotation + variety * Random::Float(-180, 180)};
        Vec3 direction = Random::Rotation() * Vec3(0, 1, 0);
        switch (shape) {
            case Shape::Point:
                break;
            case Shape::Sphere:
                p.position = direction * shapeSize.x * Random::Float(0, 1);
                break;
            case Shape::Box:
                for (int i = 0; i < 3; ++i) p.position[i] = shapeSize[i] * Random::Float(-0.5f, 0.5f);
                direction = {0, 1, 0};
                break;
            case Shape::Cone: {  // the farther from its axis, the more a particle flies outwards
                Vec2 side = Random::Direction() * Random::Float(0, 1);
                p.position = Vec3(side.x, 0, side.y) * shapeSize.x;
                float coneAngle = std::min(shapeSize.y, 89.0f);  // y: degrees between the axis and the side
                side *= std::tan(glm::radians(coneAngle));
                direction = glm::normalize(Vec3(side.x, 1, side.y));
                break;
            }
        }
        p.velocity = direction * vary(startSpeed);
        if (worldSpace) {
            auto& toWorld = GetTransform()->LocalToWorld();
            p.position = Vec3(toWorld * Vec4(p.position, 1));
            p.velocity = Vec3(toWorld * Vec4(p.velocity, 0));
        }
        m_particles.push_back(p);
    }
}

// Interpolates between evenly spaced colours. Progress is 0 at the first and 1 at the last one.
static Colour ColourAt(const std::vector<Colour>& colours, float progress) {
    if (colours.empty()) return {};
    float position = progress * static_cast<float>(colours.size() - 1);
    size_t index = std::min(static_cast<size_t>(position), colours.size() - 1);
    return Mix(colours[index], colours[std::min(index + 1, colours.size() - 1)],
               position - static_cast<float>(index));
}

Box ParticleSystem::WorldBounds() const {
    auto& toWorld = GetTransform()->LocalToWorld();
    if (m_particles.empty()) return {Vec3(toWorld[3]), Vec3(toWorld[3])};
    Box box{m_particles[0].position, m_particles[0].position};
    float largest = 0;
    for (auto& p : m_particles) {
        box.Grow(p.position);
        largest = std::max(largest, p.size);
    }
    // More than half the size, since the corners of a rotated particle reach farther.
    box = {box.min - largest, box.max + largest};
    return worldSpace ? box : TransformedBox(box, toWorld);
}

void ParticleSystem::AddCalls(const Camera& camera, std::vector<DrawCall>& calls) {
    if (m_particles.empty()) return;
    if (!m_mesh) m_mesh = Make<Mesh>();
    auto& toWorld = GetTransform()->LocalToWorld();
    float scale = glm::length(Vec3(toWorld[0]));
    Vec3 right = camera.GetTransform()->Right(), up = camera.GetTransform()->Up();

    auto& vertices = m_mesh->vertices;
    auto& indices = m_mesh->indices;
    vertices.clear();
    for (auto& p : m_particles) {
        float progress = p.age / p.life;
        float halfSize = p.size * scale * (sizeOverLife.IsNone() ? 1 : sizeOverLife.At(progress)) / 2;
        float angle = glm::radians(p.rotation);
        float cosine = std::cos(angle) * halfSize, sine = std::sin(angle) * halfSize;
        Vec3 centre = worldSpace ? p.position : Vec3(toWorld * Vec4(p.position, 1));
        auto colour = (startColour * ColourAt(colourOverLife, progress)).Bytes();
        // A square that faces the camera, turned by the angle.
        for (auto corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
            Vec2 c = corner * 2.0f - 1.0f;  // seen from the centre: -1 to 1
            vertices.push_back(
                {centre + right * (c.x * cosine - c.y * sine) + up * (c.x * sine + c.y * cosine), colour,
                 corner});
        }
    }
    m_mesh->MarkVerticesDirty(0, vertices.size());
    // Each particle has 4 vertices and 6 indices. Existing indices never change: only add missing ones.
    for (auto first = static_cast<uint32_t>(indices.size() / 6 * 4); first < vertices.size(); first += 4) {
        for (uint32_t i : {0, 1, 2, 2, 3, 0}) indices.push_back(first + i);
        m_mesh->MarkIndicesDirty();
    }

    static const auto defaultMaterial = Make<Material>(Shader::Find("Particles/Alpha"));
    auto material = SharedMaterial();
    // The mesh keeps the indices of expired particles, so its number of indices can't be used.
    // The vertices are in world space already, so the call's toWorld keeps its default.
    DrawCall call{.mesh = m_mesh.Get(),
                  .indexCount = static_cast<uint32_t>(vertices.size() / 4 * 6),
                  .material = material ? material.Get() : defaultMaterial.Get(),
                  .texture = texture.Get()};
    call.object = Owner().Get();
    call.toSpriteMask = SpriteMask::ClipMatrixOf(*Owner());
    calls.push_back(call);
}

}  // namespace Platform
