#pragma once
#include "platform/Component.h"
#include "platform/Curve.h"
#include "platform/render/Camera.h"
#include "platform/render/Material.h"

namespace Platform {

// Small pictures that fly and fade. They play whenever their object becomes active, and are gone when it
// sleeps.
class ParticleSystem final : public Component {
public:
    enum class Shape { Point, Cone, Sphere, Box };
    struct Burst {
        float time = 0;
        int count = 10;
        void VisitFields(FieldVisitor& fields);
    };

    float duration = 5;
    bool loop = true, playOnAwake = true, emits = true, unscaledTime = false;
    float startLife = 5, startSpeed = 5, startSize = 1, startRotation = 0;
    Colour startColour;
    Curve sizeOverLife;                  // a factor; none: 1
    std::vector<Colour> colourOverLife;  // evenly spaced factors; none: white
    float rate = 10;                     // a second
    std::vector<Burst> bursts;
    Shape shape = Shape::Cone;
    Vec3 shapeSize{1};  // radius and angle in x and y, or the box's sides
    float gravity = 0;
    int mostParticles = 200;
    bool worldSpace = false;
    Ref<Texture> texture;
    Ref<Material> material;  // none: "Particles/Alpha"
    int sortingLayer = 0;
    int sortingOrder = -1;  // below 0: at its own place in the canvas's tree

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);
    void ClearAll(bool withChildren = true);
    void Simulate(float seconds, bool withChildren = true, bool restart = true);
    bool IsPlaying() const { return m_playing; }
    size_t Count() const { return m_particles.size(); }

    // Its picture, as it is now; no call while there is none.
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls);

    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    struct Particle {
        Vec3 position, velocity;
        float age, life, rotation;
    };
    template <class Call>
    void Each(bool withChildren, Call call);
    void Advance(float seconds);
    void Emit(int count);

    std::vector<Particle> m_particles;
    Ref<Mesh> m_mesh;
    float m_time = 0, m_due = 0;
    bool m_playing = false;
};
constexpr std::array<const char*, 4> NamesOf(ParticleSystem::Shape) {
    return {"point", "cone", "sphere", "box"};
}

}  // namespace Platform
