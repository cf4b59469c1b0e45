#pragma once
#include "base/Random.h"
#include "base/Scheduler.h"
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

#include <array>
#include <vector>

namespace dunmire {

/// Many small pictures that fly by the rules of a Config. It moves only while it is on the display's clock.
/// Dispatches "complete" when it has stopped and the last particle has vanished.
///
/// Layouts and animation components set the rules by name: "emitterX", "emitterXVariance", "emitAngle",
/// "speed", "lifespan", "maxRadius" and so on. Angles of these properties are in radians.
class ParticleSystem : public DisplayObject, public Animatable {
public:
    /// How particles are created, move and vanish. A field with "Variance" is the largest random deviation.
    /// Read from a particle document ("pex").
    struct Config {
        /// Particles circle the emitter, from maxRadius to minRadius, instead of flying freely
        bool radial = false;
        Point emitterVariance;
        int maximum = 100; ///< largest number of particles at a time; this many are created per lifespan
        double lifespan = 1, lifespanVariance = 0;
        float startSize = 20, startSizeVariance = 0, endSize = 20, endSizeVariance = 0;
        float angle = 0, angleVariance = 0; ///< degrees, like all angles of Config
        float startRotation = 0, startRotationVariance = 0, endRotation = 0, endRotationVariance = 0;
        float speed = 0, speedVariance = 0;
        Point gravity;
        float radialAcceleration = 0, radialAccelerationVariance = 0;
        float tangentialAcceleration = 0, tangentialAccelerationVariance = 0;
        float maxRadius = 0, maxRadiusVariance = 0, minRadius = 0, minRadiusVariance = 0;
        float rotatePerSecond = 0, rotatePerSecondVariance = 0;
        std::array<float, 4> startColor{1, 1, 1, 1}, startColorVariance{}, endColor{1, 1, 1, 0},
            endColorVariance{};
        BlendMode blend = BlendMode::normal;
        static Result<Config> parse(std::string_view xml);
    };
    ParticleSystem(Config config, Ref<Texture> texture);
    ~ParticleSystem() override;
    void dispose() override;

    /// Creates particles for some seconds; by default until stop().
    void start(double seconds = 1e300);
    void stop(bool clear = false); ///< existing particles fly on unless `clear` is set
    bool emitting() const { return _emitting > 0; }
    size_t particleCount() const { return _particles.size(); }

    Config& config() { return _config; }
    float emitterX() const { return _emitter.x; }
    float emitterY() const { return _emitter.y; }
    void setEmitterX(float value) { _emitter.x = value; }
    void setEmitterY(float value) { _emitter.y = value; }
    float emitterXVariance() const { return _config.emitterVariance.x; }
    float emitterYVariance() const { return _config.emitterVariance.y; }
    void setEmitterXVariance(float value) { _config.emitterVariance.x = value; }
    void setEmitterYVariance(float value) { _config.emitterVariance.y = value; }

    void advanceTime(double seconds) override;
    Rect ownBounds() const override;
    DisplayObject* hitTest(Point) override { return nullptr; }
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    struct Particle {
        Point position, start, velocity;
        std::array<float, 4> color{}, colorChange{}; ///< changes are per second
        float size = 0, sizeChange = 0, rotation = 0, rotationChange = 0;
        float radius = 0, radiusChange = 0, angle = 0, angleChange = 0;
        float radialAcceleration = 0, tangentialAcceleration = 0;
        float left = 0; ///< seconds of life that are left
    };
    Particle born(Point emitter);
    void move(Particle& particle, float seconds) const;
    void emit(double seconds);
    void leaveClock();

    Config _config;
    Ref<Texture> _texture;
    Point _emitter, _lastEmitter; ///< position at present, and at the last advanceTime()
    std::vector<Particle> _particles;
    /// Seconds for which particles will still be created, and seconds since the last one
    double _emitting = 0, _due = 0;
    bool _running = false; ///< true from start() until "complete"
    Random _random;
};

}
