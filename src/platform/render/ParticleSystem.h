#pragma once
#include "platform/Curve.h"
#include "platform/render/Renderer.h"

namespace Platform {

// Small pictures that fly and fade. They play whenever their object becomes active, and are gone when it
// sleeps.
class ParticleSystem final : public Renderer {
public:
    enum class Shape { Point, Cone, Sphere, Box };
    struct Burst {
        float time = 0;
        int count = 10;
        void VisitFields(FieldVisitor& fields);
    };

    ParticleSystem() { sortingOrder = -1; }

    float duration = 5;
    bool loop = true, playOnAwake = true, emits = true, unscaledTime = false;
    float startLife = 5, startSpeed = 5, startSize = 1, startRotation = 0,
          spin = 0;     // spin: degrees a second
    float variety = 0;  // 0 to 1: how much life, speed, size and rotation differ
    Colour startColour;
    Curve sizeOverLife;                  // a factor; none: 1
    std::vector<Colour> colourOverLife;  // evenly spaced factors; none: white
    float rate = 10;                     // a second
    std::vector<Burst> bursts;
    Shape shape = Shape::Cone;
    Vec3 shapeSize{
        1};  // of a cone, which opens upwards: radius, then degrees; of a sphere: radius; a box's sides
    float gravity = 0;  // units a second, each second
    int mostParticles = 200;
    bool worldSpace = false;  // they don't follow the object
    Ref<Texture> texture;     // none: the material's

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);  // those under way go on
    void ClearAll(bool withChildren = true);
    // Moves it on by hand; until the next Play it moves only so.
    void Simulate(float seconds, bool withChildren = true, bool restart = true);
    bool IsPlaying() const { return m_playing; }
    size_t Count() const { return m_particles.size(); }

    Box LocalBounds() const override { return {}; }
    Box WorldBounds() const override;
    void AddCalls(const Camera& camera, std::vector<DrawCall>& calls) override;
    void VisitFields(FieldVisitor& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    struct Particle {
        Vec3 position, velocity;
        float age, life, size, rotation;
    };
    template <class Call>
    void Each(bool withChildren, Call call);
    void Restart();
    void Advance(float seconds);
    void Step(float seconds);
    void Emit(int count);

    std::vector<Particle> m_particles;
    Ref<Mesh> m_mesh;
    float m_time = 0, m_due = 0;
    bool m_playing = false, m_byHand = false;
};
constexpr std::array<const char*, 4> NamesOf(ParticleSystem::Shape) {
    return {"point", "cone", "sphere", "box"};
}

}  // namespace Platform
