#pragma once
// Many small pictures or meshes that are born, fly and fade: an effect. It simulates on the processor, once a
// frame, and draws itself; without a material with the built-in shader "Particle". Angles are radians here.
// Switching its object off ends all particles, switching it on begins anew. Changes of the fields count for
// particles that are born later, those of the values over life from the next Play on.

#include <array>
#include <memory>
#include <vector>

#include "engine/gfx/renderer.h"
#include "engine/particles/particle_values.h"
#include "engine/reflect/enum.h"

namespace engine {

// Of what has none: the built-in shader "Particle".
const Material* DefaultParticleMaterial();

struct ParticleBurst {
    float time = 0;  // seconds after the begin
    int minCount = 10, maxCount = 10;
    int cycleCount = 1;  // 0: for ever
    float repeatInterval = 0.01f;
    static void Describe(TypeBuilder<ParticleBurst>& type);
};

struct ParticleCustomData {
    TARN_CLASS_ENUM(Mode, uint8_t, Off, Vector, Color)
    Mode mode = Mode::Off;
    int componentCount = 4;
    std::array<ParticleCurve, 4> curves;
    Gradient color;
    static void Describe(TypeBuilder<ParticleCustomData>& type);
};

class ParticleSystem : public Renderer {
    TARN_TYPE(ParticleSystem, Renderer, "ParticleSystem")
  public:
    static void Describe(TypeBuilder<ParticleSystem>& type);

    TARN_CLASS_ENUM(Space, uint8_t, Local, World)
    // They leave it outwards.
    TARN_CLASS_ENUM(EmitterShape, uint8_t, Point, Sphere, Hemisphere, Cone, Circle, Box)
    TARN_CLASS_ENUM(RenderMode, uint8_t, Billboard, Stretch, HorizontalBillboard, VerticalBillboard, Mesh)

    ParticleSystem();
    ~ParticleSystem() override;

    // The whole
    float duration = 5;
    bool looping = true, playOnEnable = true;
    float startDelay = 0, simulationSpeed = 1;
    int maxParticles = 1000;
    Space simulationSpace = Space::Local;
    float gravity = 0;  // times that of the earth

    // A new particle
    ParticleCurve startLifetime = 5, startSpeed = 5, startSize = 1, startRotation = 0;
    bool startSize3D = false, startRotation3D = false;
    ParticleCurve startSizeY = 1, startSizeZ = 1, startRotationX = 0, startRotationY = 0;
    Color startColor, startColorMin;  // chance decides between them
    Gradient startColorOverTime;      // of the system; it multiplies

    // How many, and where
    ParticleCurve rateOverTime = 10, rateOverDistance = 0;
    std::vector<ParticleBurst> bursts;
    EmitterShape shape = EmitterShape::Cone;
    float shapeRadius = 1, shapeAngle = 0.44f;
    Vec3 shapeSize{1, 1, 1};
    bool fromSurface = false;

    // Over its life
    ParticleCurve velocityX, velocityY, velocityZ;  // added to its own, in the space of the simulation
    ParticleCurve drag;                             // share of the speed that is lost in a second
    ParticleCurve rotationSpeed;
    ParticleCurve sizeOverLife = 1;
    Gradient colorOverLife;
    int tilesX = 1, tilesY = 1;                   // pictures in the texture, row by row from the top
    float tileCycles = 1;                         // how often they pass
    ParticleCustomData customData1, customData2;  // for whoever hands them to the material

    RenderMode renderMode = RenderMode::Billboard;
    std::shared_ptr<engine::Mesh> mesh;
    float stretch = 0.1f;  // seconds of flight that a stretched one is longer

    // Those below it play, stop and clear along.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);  // what lives goes on
    void Clear(bool withChildren = true);
    bool IsPlaying() const { return playing_; }
    bool IsAlive(bool withChildren = true) const;  // something is there or will come
    int ParticleCount() const { return static_cast<int>(count_); }

    struct Particle {
        Vec3 position{0, 0, 0};
        float remainingLifetime = 0, startLifetime = 0;
    };
    void GetParticles(std::vector<Particle>& particles) const;  // the list keeps its memory

    void Simulate(float seconds);
    static void UpdateAll(float seconds);  // the frame's step

    Bounds WorldBounds() const override;
    void Collect(DrawList& list) override;
    void Enabled() override;
    void Disabled() override;

  private:
    using Lanes = float __attribute__((vector_size(16)));
    // One array for each value; four particles lie in each entry.
    enum Value { X, Y, Z, SpeedX, SpeedY, SpeedZ, Age, InverseLife, Size, Rotation, Chance, ValueCount };
    struct Tables;

    float& At(Value value, size_t particle) {
        return reinterpret_cast<float*>(values_[value].data())[particle];
    }
    float At(Value value, size_t particle) const {
        return reinterpret_cast<const float*>(values_[value].data())[particle];
    }
    float NextChance();
    void MakeRoom();
    void Emit(float seconds);
    void Emit(int particles);
    void Place(Vec3& position, Vec3& direction);
    void Move(float seconds);
    void RemoveDead();
    void FindBounds();
    void DrawQuads(DrawList& list);
    void DrawMeshes(DrawList& list);
    template <class F>
    void ForChildren(bool withChildren, F&& call) const;

    std::array<std::vector<Lanes>, ValueCount> values_;
    std::vector<uint32_t> colors_;
    std::vector<Vec3> turns_, sizes_;  // of particles with three of each
    std::unique_ptr<Tables> tables_;
    size_t count_ = 0;
    uint32_t random_ = 1;
    double time_ = 0;   // since Play
    float toEmit_ = 0;  // parts of particles
    Vec3 lastPosition_{0, 0, 0};
    Bounds bounds_;  // in the space of the simulation
    bool playing_ = false, isPrepared_ = false;
    DrawEntry entry_;
    std::vector<DrawEntry> meshEntries_;
    std::vector<Matrix> meshPlaces_;
};

}  // namespace engine
