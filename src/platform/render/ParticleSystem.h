#pragma once
#include "platform/Curve.h"
#include "platform/render/Renderer.h"

namespace Platform {

// Emits particles: small pictures that move, and can change their size and colour, until they expire.
// Deactivating the object stops the system and removes its particles.
class ParticleSystem final : public Renderer {
public:
    enum class Shape { Point, Cone, Sphere, Box };
    struct Burst {       // emits `count` particles at once
        float time = 0;  // in seconds since the start of the system or of its current loop
        int count = 10;
        void VisitFields(FieldVisitor& fields);
    };

    // A negative order means: on a canvas, drawn in the order of the canvas's objects.
    ParticleSystem() { sortingOrder = -1; }

    float duration = 5;         // seconds for which new particles are emitted
    bool loop = true;           // true: starts again after the duration, with its bursts
    bool playOnAwake = true;    // true: starts each time the object becomes active
    bool emits = true;          // false: no new particles appear
    bool unscaledTime = false;  // true: ignores Clock::scale
    // For new particles: life in seconds, speed in units per second, size in units, rotation in degrees.
    float startLife = 5, startSpeed = 5, startSize = 1, startRotation = 0;
    float spin = 0;     // in degrees per second
    float variety = 0;  // 0 to 1: random variation of life, speed, size and rotation
    Colour startColour;
    Curve sizeOverLife;                  // a factor; without keys it is 1
    std::vector<Colour> colourOverLife;  // factors, evenly spaced over the life; empty: white
    float rate = 10;                     // particles per second
    std::vector<Burst> bursts;
    Shape shape = Shape::Cone;
    // Sphere: x is the radius. Box: length of the sides. Cone, which opens upwards: x is the radius at its
    // base, y the angle between its axis and its side, in degrees.
    Vec3 shapeSize{1};
    float gravity = 0;        // downward acceleration, in units per second squared
    int maxParticles = 200;   // at the same time
    bool worldSpace = false;  // true: particles don't follow the object
    Ref<Texture> texture;     // null: that of the material

    // With children, these functions also affect the particle systems of all descendants of the object.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);  // existing particles stay until they expire
    void ClearAll(bool withChildren = true);
    // Advances the particles by this time at once. If `restart` is true, existing ones are removed first.
    // Afterwards the particles stand still until the next call of Simulate or Play.
    void Simulate(float seconds, bool withChildren = true, bool restart = true);
    bool IsPlaying() const { return m_playing; }
    size_t Count() const { return m_particles.size(); }

    Box LocalBounds() const override { return {}; }  // not used: WorldBounds() is computed directly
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
    void StartPlaying();          // from the beginning, but keeps existing particles
    void Advance(float seconds);  // calls Step() for short parts of this time
    void Step(float delta);
    void Emit(int count);

    std::vector<Particle> m_particles;
    Ref<Mesh> m_mesh;
    float m_time = 0;              // seconds since the start of the system or of its current loop
    float m_pendingParticles = 0;  // fraction of a particle that is left over for the next step
    bool m_playing = false;        // from Play() to Stop(), or to the end of the duration without loop
    bool m_ignoresClock = false;   // true: only Simulate() advances the particles
};
// The names of the values in prefabs.
constexpr std::array<const char*, 4> NamesOf(ParticleSystem::Shape) {
    return {"point", "cone", "sphere", "box"};
}

}  // namespace Platform
