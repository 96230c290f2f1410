#pragma once
#include "platform/Curve.h"
#include "platform/render/Renderer.h"

namespace Platform {

// Emits small pictures that move and fade. It starts whenever its object becomes active, and its particles
// are removed when the object is deactivated.
class ParticleSystem final : public Renderer {
public:
    enum class Shape { Point, Cone, Sphere, Box };
    struct Burst {
        float time = 0;
        int count = 10;
        void VisitFields(FieldVisitor& fields);
    };

    ParticleSystem() { sortingOrder = -1; }

    float duration = 5;  // in seconds; a loop then restarts, with its bursts
    bool loop = true, playOnAwake = true;
    bool emits = true;          // false: no new particles appear
    bool unscaledTime = false;  // true: ignores Clock::scale
    float startLife = 5, startSpeed = 5, startSize = 1, startRotation = 0;
    float spin = 0;     // in degrees per second
    float variety = 0;  // 0 to 1: random variation of life, speed, size and rotation
    Colour startColour;
    Curve sizeOverLife;                  // a factor; without keys it is 1
    std::vector<Colour> colourOverLife;  // factors, evenly spaced over the life; empty: white
    float rate = 10;                     // particles per second
    std::vector<Burst> bursts;
    Shape shape = Shape::Cone;
    // Cone, which opens upwards: radius, then half its angle in degrees. Sphere: radius. Box: its sides.
    Vec3 shapeSize{1};
    float gravity = 0;  // in units per second squared
    int mostParticles = 200;
    bool worldSpace = false;  // true: particles don't follow the object
    Ref<Texture> texture;     // null: that of the material

    // With children, these functions also affect the particle systems of all descendants of the object.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);  // existing particles stay until they expire
    void ClearAll(bool withChildren = true);
    // Advances the particles by this time, after removing existing ones if `restart` is true. Afterwards
    // they don't move by themselves until the next Play.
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
    void ForEachSystem(bool withChildren, Call call);
    void Restart();
    void Advance(float seconds);
    void Step(float seconds);
    void Emit(int count);

    std::vector<Particle> m_particles;
    Ref<Mesh> m_mesh;
    float m_time = 0;
    float m_pendingParticles = 0;  // the fraction of a particle that is left to emit in later steps
    bool m_playing = false;
    bool m_isManual = false;  // only Simulate() advances the particles
};
constexpr std::array<const char*, 4> NamesOf(ParticleSystem::Shape) {
    return {"point", "cone", "sphere", "box"};
}

}  // namespace Platform
