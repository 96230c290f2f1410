#include "platform/render/ParticleSystem.h"

#include <algorithm>

#include "platform/Clock.h"
#include "platform/Scene.h"
#include "platform/canvas/Canvas.h"
#include "platform/system/Random.h"

namespace Platform {

void ParticleSystem::Burst::VisitFields(FieldVisitor& fields) {
    fields("time", time);
    fields("count", count);
}

void ParticleSystem::VisitFields(FieldVisitor& fields) {
    fields("duration", duration);
    fields("loop", loop);
    fields("playOnAwake", playOnAwake);
    fields("emits", emits);
    fields("startLife", startLife);
    fields("startSpeed", startSpeed);
    fields("startSize", startSize);
    fields("startRotation", startRotation);
    fields("startColour", startColour);
    fields("sizeOverLife", sizeOverLife);
    fields("colourOverLife", colourOverLife);
    fields("rate", rate);
    fields("bursts", bursts);
    fields("shape", shape);
    fields("shapeSize", shapeSize);
    fields("gravity", gravity);
    fields("mostParticles", mostParticles);
    fields("worldSpace", worldSpace);
    fields("texture", texture);
    fields("material", material);
    fields("sortingLayer", sortingLayer);
    fields("sortingOrder", sortingOrder);
}
REGISTER_COMPONENT(ParticleSystem)

template <class Call>
void ParticleSystem::Each(bool withChildren, Call call) {
    if (!withChildren) return call(*this);
    for (auto& system : Owner()->GetAllBelow<ParticleSystem>()) call(*system);
}

void ParticleSystem::Play(bool withChildren) {
    Each(withChildren, [](ParticleSystem& s) {
        if (s.m_playing) return;
        s.m_playing = true;
        s.m_time = s.m_due = 0;
    });
}
void ParticleSystem::Stop(bool withChildren) {
    Each(withChildren, [](ParticleSystem& s) { s.m_playing = false; });
}
void ParticleSystem::ClearAll(bool withChildren) {
    Each(withChildren, [](ParticleSystem& s) { s.m_particles.clear(); });
}
void ParticleSystem::Simulate(float seconds, bool withChildren, bool restart) {
    Each(withChildren, [=](ParticleSystem& s) {
        if (restart) {
            s.m_particles.clear();
            s.m_time = s.m_due = 0;
            s.m_playing = true;
        }
        s.Advance(seconds);
    });
}

static std::vector<Weak<ParticleSystem>> active;  // every frame asks for them

void ParticleSystem::OnEnable() {
    active.emplace_back(this);
    if (playOnAwake) Play(false);
}
void ParticleSystem::OnDisable() {
    std::erase_if(active, [this](auto& system) { return !system || system == this; });
    m_playing = false;
    m_particles.clear();
}
void ParticleSystem::Update() { Advance(unscaledTime ? Clock::UnscaledDelta() : Clock::Delta()); }

void ParticleSystem::Advance(float delta) {
    for (auto& p : m_particles) {
        p.age += delta;
        p.velocity.y -= gravity * 9.81f * delta;
        p.position += p.velocity * delta;
    }
    std::erase_if(m_particles, [](auto& p) { return p.age >= p.life; });
    if (!m_playing) return;
    float before = m_time;
    m_time += delta;
    for (auto& burst : bursts)
        if (burst.time >= before && burst.time < m_time) Emit(burst.count);
    if (m_time >= duration) {
        if (loop)
            m_time = std::fmod(m_time, std::max(duration, 0.01f));
        else
            m_playing = false;
    }
    m_due += rate * delta;
    Emit(static_cast<int>(m_due));
    m_due -= std::floor(m_due);
}

void ParticleSystem::Emit(int count) {
    if (!emits) return;
    count = std::min(count, mostParticles - static_cast<int>(m_particles.size()));
    while (count-- > 0) {
        Particle p{{}, {}, 0, startLife, startRotation};
        Vec3 way = Random::Rotation() * Vec3(0, 0, 1);
        switch (shape) {
            case Shape::Point:
                break;
            case Shape::Sphere:
                p.position = way * shapeSize.x * Random::Float(0, 1);
                break;
            case Shape::Box:
                for (int i = 0; i < 3; ++i) p.position[i] = shapeSize[i] * Random::Float(-0.5f, 0.5f);
                way = {0, 0, 1};
                break;
            case Shape::Cone: {
                Vec2 side = Random::Direction() * Random::Float(0, 1);
                p.position = Vec3(side * shapeSize.x, 0);
                float spread = std::tan(glm::radians(std::min(shapeSize.y, 89.0f)));
                way = glm::normalize(Vec3(side * spread, 1));
                break;
            }
        }
        p.velocity = way * startSpeed;
        if (worldSpace) {
            p.position = GetTransform()->ToWorld(p.position);
            p.velocity = GetTransform()->Rotation() * p.velocity;
        }
        m_particles.push_back(p);
    }
}

static Colour AtShare(const std::vector<Colour>& colours, float share) {
    if (colours.empty()) return {};
    float at = share * static_cast<float>(colours.size() - 1);
    size_t index = std::min(static_cast<size_t>(at), colours.size() - 1);
    return Mix(colours[index], colours[std::min(index + 1, colours.size() - 1)],
               at - static_cast<float>(index));
}

void ParticleSystem::AddCalls(const Camera& camera, std::vector<DrawCall>& calls) {
    if (m_particles.empty()) return;
    if (!m_mesh) m_mesh = Make<Mesh>();
    auto t = GetTransform();
    float scale = glm::length(Vec3(t->LocalToWorld()[0]));
    Vec3 right = camera.GetTransform()->Right(), up = camera.GetTransform()->Up();
    m_mesh->vertices.clear();
    m_mesh->indices.clear();
    for (auto& p : m_particles) {
        float share = p.age / p.life,
              size = startSize * (sizeOverLife.IsNone() ? 1 : sizeOverLife.At(share)) * scale;
        float angle = glm::radians(p.rotation), c = std::cos(angle) * size / 2,
              s = std::sin(angle) * size / 2;
        Vec3 centre = worldSpace ? p.position : t->ToWorld(p.position);
        auto colour = (startColour * AtShare(colourOverLife, share)).Bytes();
        auto first = static_cast<uint32_t>(m_mesh->vertices.size());
        for (int corner = 0; corner < 4; ++corner) {
            float x = corner & 1 ? 1 : -1, y = corner & 2 ? 1 : -1;
            m_mesh->vertices.push_back({centre + right * (x * c - y * s) + up * (x * s + y * c), colour,
                                        Vec2(corner & 1 ? 1 : 0, corner & 2 ? 1 : 0)});
        }
        m_mesh->indices.insert(m_mesh->indices.end(),
                               {first, first + 2, first + 1, first + 1, first + 2, first + 3});
    }
    m_mesh->MarkAll();
    static const auto standard = Make<Material>(Shader::Find("Particles/Alpha"));
    DrawCall call;
    call.mesh = m_mesh.Get();
    call.indexCount = static_cast<uint32_t>(m_mesh->indices.size());
    call.material = material ? material.Get() : standard.Get();
    call.texture = texture.Get();
    call.source = Owner().Get();
    calls.push_back(call);
}

// Those under a canvas that have no order of their own are drawn by it, at their place in its tree.
static void AddParticles(const Camera& camera, std::vector<Sorted>& calls) {
    for (auto& system : active) {
        if (!camera.mask.Has(system->Owner()->Layer())) continue;
        if (system->sortingOrder < 0 && Canvas::Of(*system->Owner())) continue;
        std::vector<DrawCall> own;
        system->AddCalls(camera, own);
        float distance = (camera.View() * Vec4(system->GetTransform()->Position(), 1)).z;
        for (auto& call : own)
            calls.push_back({system->sortingLayer, std::max(system->sortingOrder, 0), distance, call});
    }
}
static const DrawSource particles(AddParticles);

}  // namespace Platform
