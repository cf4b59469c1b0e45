/*
 * Runs a particle effect whose settings come from an XML document or from named properties.
 * start() sets how long to emit; each advanceTime() then moves and ages the living particles,
 * drops the dead and lets emit() add new ones, and paint() draws what is left. A particle draws
 * its random values once, at birth, and afterwards changes at constant rates, so most later
 * changes of the settings reach only particles born after them. When emission is over and the last
 * particle has died, the system stops itself and dispatches COMPLETE.
 */
#include "scene/Particles.h"

#include "scene/Engine.h"
#include "scene/Painter.h"

#include <pugixml.hpp>

namespace dunmire {

namespace {

constexpr float DEGREE = 0.01745329252f;
// Applied in emit(), not while parsing, so the configuration keeps the number it was given.
constexpr int MOST = 5000; ///< limit of particles in one system, whatever its document says
// In seconds. Lifetimes are divisors in born() and emit(), so they must stay above zero.
constexpr double SHORTEST_LIFE = 0.01;

/// Each system has its own seed. The sequence is the same in every run of the program.
uint64_t nextSeed() {
    static uint64_t seed = 0;
    return ++seed;
}

}

// --- the document

Result<ParticleSystem::Config> ParticleSystem::Config::parse(std::string_view xml) {
    // Reads the settings element by element. An element or attribute that is missing leaves the
    // field at its default, so a partial document is accepted; malformed XML, a root without
    // children or an unusable number gives an error instead.
    pugi::xml_document document;
    if (auto parsed = document.load_buffer(xml.data(), xml.size()); !parsed)
        return Error{std::string("particles: ") + parsed.description()};
    pugi::xml_node root = document.document_element();
    if (!root.first_child()) return Error{"particles: the document is empty"};

    // editors write element names in different letter case
    auto lower = [](std::string text) {
        for (char& c : text) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
        return text;
    };
    // If two elements have the same name apart from letter case, emplace() keeps the first.
    // Attribute names are not converted and must match exactly.
    std::unordered_map<std::string, pugi::xml_node> elements;
    for (auto element : root.children()) elements.emplace(lower(element.name()), element);
    // Becomes false at the first unusable number and stays so; parsing goes on, and the result is
    // rejected at the end.
    bool sound = true;
    auto read = [&](const char* element, const char* attribute, auto& field) {
        auto found = elements.find(element);
        auto value = found == elements.end() ? pugi::xml_attribute() : found->second.attribute(attribute);
        if (!value) return;
        float number = value.as_float();
        // The comparison is false for NaN as well. Some fields are integers, and converting a
        // float outside their range is undefined behaviour, so 0 is stored once a number has
        // failed.
        sound = sound && std::fabs(number) < 1e6f;
        field = std::remove_cvref_t<decltype(field)>(sound ? number : 0);
    };
    auto number = [&](const char* element, auto& field) { read(element, "value", field); };
    auto color = [&](const char* element, std::array<float, 4>& field) {
        constexpr const char* channels[] = {"red", "green", "blue", "alpha"};
        for (size_t i = 0; i < 4; ++i) read(element, channels[i], field[i]);
    };

    Config config;
    // These initial values apply when the document names no blend factors. They match none of the
    // cases below, so the blend mode then keeps the default of Config.
    int kind = 0, source = 770, destination = 771;
    number("emittertype", kind);
    config.radial = kind == 1;
    read("sourcepositionvariance", "x", config.emitterVariance.x);
    read("sourcepositionvariance", "y", config.emitterVariance.y);
    number("maxparticles", config.maximum);
    number("particlelifespan", config.lifespan);
    number("particlelifespanvariance", config.lifespanVariance);
    number("startparticlesize", config.startSize);
    number("startparticlesizevariance", config.startSizeVariance);
    number("finishparticlesize", config.endSize);
    number("finishparticlesizevariance", config.endSizeVariance);
    number("angle", config.angle);
    number("anglevariance", config.angleVariance);
    number("rotationstart", config.startRotation);
    number("rotationstartvariance", config.startRotationVariance);
    number("rotationend", config.endRotation);
    number("rotationendvariance", config.endRotationVariance);
    number("speed", config.speed);
    number("speedvariance", config.speedVariance);
    read("gravity", "x", config.gravity.x);
    read("gravity", "y", config.gravity.y);
    number("radialacceleration", config.radialAcceleration);
    number("radialaccelvariance", config.radialAccelerationVariance);
    number("tangentialacceleration", config.tangentialAcceleration);
    number("tangentialaccelvariance", config.tangentialAccelerationVariance);
    number("maxradius", config.maxRadius);
    number("maxradiusvariance", config.maxRadiusVariance);
    number("minradius", config.minRadius);
    number("minradiusvariance", config.minRadiusVariance);
    number("rotatepersecond", config.rotatePerSecond);
    number("rotatepersecondvariance", config.rotatePerSecondVariance);
    color("startcolor", config.startColor);
    color("startcolorvariance", config.startColorVariance);
    color("finishcolor", config.endColor);
    color("finishcolorvariance", config.endColorVariance);

    // the document states the blend mode as OpenGL constants
    number("blendfuncsource", source);
    number("blendfuncdestination", destination);
    constexpr int one = 1, oneMinusSourceColor = 769, destinationColor = 774;
    // The source factor is tested first: 774 means multiply whatever the destination is. Otherwise
    // the destination decides, so 770 with 1 gives add and 1 with 769 gives screen.
    if (source == destinationColor)
        config.blend = BlendMode::multiply;
    else if (destination == one)
        config.blend = BlendMode::add;
    else if (destination == oneMinusSourceColor)
        config.blend = BlendMode::screen;

    if (!sound) return Error{"particles: a number exceeds 1000000"};
    return config;
}

// --- life

ParticleSystem::ParticleSystem(Config config, Ref<Texture> texture)
    : _config(std::move(config)), _texture(std::move(texture)), _random(nextSeed()) {
    // Without a texture, particles are drawn as plain coloured rectangles.
    if (!_texture) _texture = Texture::white();
    setBlendMode(_config.blend);
}

ParticleSystem::~ParticleSystem() { leaveClock(); }

void ParticleSystem::dispose() {
    leaveClock();
    _particles.clear();
    DisplayObject::dispose();
}

void ParticleSystem::leaveClock() {
    // The destructor calls this too, and a particle system may outlive the engine, hence the
    // check.
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

// Starts emitting for the given time. If emission is still going on, only the remaining time is
// replaced, and the rhythm of births continues. Otherwise the time owed from the last run is
// dropped, and the emitter's last position is set to the present one, so that no trail is drawn
// from where it stood before.
void ParticleSystem::start(double seconds) {
    if (_emitting <= 0) {
        _due = 0;
        _lastEmitter = _emitter;
    }
    _emitting = seconds;
    _running = true;
}

// Ends emission but leaves _running set: living particles finish their lives, and a later
// advanceTime() dispatches COMPLETE. With `clear` they vanish at once, and COMPLETE follows at the
// next step.
void ParticleSystem::stop(bool clear) {
    _emitting = 0;
    if (!clear || _particles.empty()) return;
    _particles.clear();
    invalidate();
}

// Creates a particle at age zero. The random numbers are drawn in a fixed order, so reordering
// these lines changes how an effect looks for the same seed.
ParticleSystem::Particle ParticleSystem::born(Point emitter) {
    const Config& c = _config;
    // Spreads a value evenly around its middle: with middle 10, variance 4 and a random number of
    // 0.75 the result is 10 + 4 * 0.5 = 12. A variance of 0 uses up no random number.
    auto draw = [this](auto middle, auto variance) {
        return variance == 0 ? float(middle) : float(middle + variance * (_random.next() * 2 - 1));
    };
    Particle p;
    // Must be set first, because the rates of change below divide by it. At this point it is the
    // whole lifetime: a size going from 10 to 30 in 2 seconds changes by 10 per second.
    p.left = std::max(draw(c.lifespan, c.lifespanVariance), float(SHORTEST_LIFE));
    p.start = {draw(emitter.x, c.emitterVariance.x), draw(emitter.y, c.emitterVariance.y)};
    p.position = p.start;
    p.angle = draw(c.angle, c.angleVariance) * DEGREE;
    float speed = draw(c.speed, c.speedVariance);
    p.velocity = {std::cos(p.angle) * speed, std::sin(p.angle) * speed};
    // The radius runs from the maximum to the minimum during the life. It is used only in radial
    // mode, while velocity and accelerations count only in the other mode; both sets are always
    // drawn.
    p.radius = draw(c.maxRadius, c.maxRadiusVariance);
    p.radiusChange = (draw(c.minRadius, c.minRadiusVariance) - p.radius) / p.left;
    p.angleChange = draw(c.rotatePerSecond, c.rotatePerSecondVariance) * DEGREE;
    p.radialAcceleration = draw(c.radialAcceleration, c.radialAccelerationVariance);
    p.tangentialAcceleration = draw(c.tangentialAcceleration, c.tangentialAccelerationVariance);
    p.size = std::max(0.f, draw(c.startSize, c.startSizeVariance));
    p.sizeChange = (std::max(0.f, draw(c.endSize, c.endSizeVariance)) - p.size) / p.left;
    p.rotation = draw(c.startRotation, c.startRotationVariance) * DEGREE;
    p.rotationChange = (draw(c.endRotation, c.endRotationVariance) * DEGREE - p.rotation) / p.left;
    for (size_t i = 0; i < 4; ++i) {
        p.color[i] = std::clamp(draw(c.startColor[i], c.startColorVariance[i]), 0.f, 1.f);
        float end = std::clamp(draw(c.endColor[i], c.endColorVariance[i]), 0.f, 1.f);
        p.colorChange[i] = (end - p.color[i]) / p.left;
    }
    return p;
}

// Advances one particle. Gravity, the mode and, in radial mode, the emitter's position are read
// live, so changing them affects particles that already exist. In radial mode the whole swarm
// follows the emitter, and the start position has no influence.
void ParticleSystem::move(Particle& p, float seconds) const {
    p.left -= seconds;
    if (_config.radial) {
        p.angle += p.angleChange * seconds;
        p.radius += p.radiusChange * seconds;
        // the angle is the particle's direction towards the emitter, so the particle lies on the opposite side
        p.position = {_emitter.x - std::cos(p.angle) * p.radius, _emitter.y - std::sin(p.angle) * p.radius};
    } else {
        Point acceleration = _config.gravity;
        if (p.radialAcceleration != 0 || p.tangentialAcceleration != 0) {
            Point away = p.position - p.start;
            // The lower limit avoids dividing by zero. A particle exactly at its start has no
            // direction, so both accelerations are zero for that step.
            float distance = std::max(away.length(), 0.01f);
            away = away * (1 / distance);
            // Radial acceleration points away from the particle's own start, not from the
            // emitter's present place. Tangential acceleration is that direction turned by a
            // quarter: (1, 0) becomes (0, 1).
            acceleration =
                acceleration + away * p.radialAcceleration + Point{-away.y, away.x} * p.tangentialAcceleration;
        }
        p.velocity = p.velocity + acceleration * seconds;
        p.position = p.position + p.velocity * seconds;
    }
    p.size += p.sizeChange * seconds;
    p.rotation += p.rotationChange * seconds;
    for (size_t i = 0; i < 4; ++i) p.color[i] += p.colorChange[i] * seconds;
}

// Turns elapsed time into births at an even rate that would fill the system within one lifespan:
// 100 particles living 2 seconds give one birth every 0.02 seconds. Time that is not enough for a
// birth stays in _due for the next step.
void ParticleSystem::emit(double seconds) {
    size_t most = size_t(std::clamp(_config.maximum, 0, MOST));
    double interval = std::max(_config.lifespan, SHORTEST_LIFE) / double(std::max(most, size_t(1)));
    double passed = std::min(seconds, _emitting);
    _emitting -= passed;
    // Limits one call to as many births as the system can hold, however long the step was. With a
    // maximum of 0 this makes _due 0, so the loop never runs.
    _due = std::min(_due + passed, interval * double(most));
    while (_due >= interval) {
        _due -= interval;
        // The birth is skipped but its time is spent; otherwise a full system would save up births
        // and release them in a burst.
        if (_particles.size() >= most) continue;
        // spreads the new particles along the emitter's way, so that a moving emitter leaves an even trail
        float share = float(std::clamp(_due / std::max(passed, 1e-9), 0., 1.));
        // After the subtraction, _due is the time since this birth. If 0.1 seconds passed at an
        // interval of 0.02, the first particle has 0.08 left: it starts 80% of the way back to the
        // emitter's last position and is then moved by 0.08 seconds.
        Particle particle = born(_emitter + (_lastEmitter - _emitter) * share);
        move(particle, float(std::min(_due, seconds)));
        if (particle.left > 0) _particles.push_back(particle);
    }
}

void ParticleSystem::advanceTime(double seconds) {
    // Written as a negation so that NaN is rejected too.
    if (!_running || !(seconds > 0)) return;
    // Moves the survivors to the front in their old order, which is also the drawing order: newer
    // particles stay on top.
    size_t alive = 0;
    for (Particle& particle : _particles) {
        move(particle, float(seconds));
        if (particle.left > 0) _particles[alive++] = particle;
    }
    // Must come before the resize: when the last particles die in this step, the picture still has
    // to be redrawn without them.
    if (!_particles.empty()) invalidate();
    _particles.resize(alive);
    // Runs after the loop above because emit() already moves new particles to the end of this
    // step; they would age twice otherwise. The last emitter position may only be updated
    // afterwards.
    if (_emitting > 0) emit(seconds);
    _lastEmitter = _emitter;
    if (!_particles.empty()) invalidate();
    if (_emitting > 0 || !_particles.empty()) return;
    // Cleared before the dispatch, so that a listener can call start() again without having it
    // undone.
    _running = false;
    // a listener may release the particle system
    Ref<ParticleSystem> kept(this);
    dispatch(SceneEvent::COMPLETE);
}

// --- looks

Rect ParticleSystem::ownBounds() const {
    // Without particles the bounds are an empty rectangle at the emitter.
    if (_particles.empty()) return {_emitter.x, _emitter.y, 0, 0};
    Point least = _particles[0].position, most = least;
    float size = 0;
    for (const Particle& p : _particles) {
        least = {std::min(least.x, p.position.x), std::min(least.y, p.position.y)};
        most = {std::max(most.x, p.position.x), std::max(most.y, p.position.y)};
        size = std::max(size, p.size);
    }
    // rotated particles, and textures higher than wide, reach further than their size
    float reach = size * 0.75f * std::max(1.f, _texture->height() / std::max(1.f, _texture->width()));
    // A rotated square reaches at most 0.71 of its side from its centre, which 0.75 covers. For
    // the largest size 20 and a texture of 32 x 64 the margin is 20 * 0.75 * 2 = 30 on every side.
    return {least.x - reach, least.y - reach, most.x - least.x + 2 * reach, most.y - least.y + 2 * reach};
}

// A particle's size is its width; the height follows from the texture's proportions. The early
// return protects the divisions by the width.
void ParticleSystem::paint(Painter& painter) {
    if (_texture->width() <= 0) return;
    float shape = _texture->height() / _texture->width();
    // the visible part of a trimmed texture, relative to the centre and in shares of the whole texture
    const Rect& placed = _texture->placed();
    // For a texture 100 wide whose visible part starts at 10 and is 50 wide, left is -0.4 and
    // right 0.1. Particles thus turn about the centre of the whole texture, not of the visible
    // part.
    const float left = placed.x / _texture->width() - 0.5f, top = placed.y / _texture->height() - 0.5f;
    const float right = left + placed.width / _texture->width(),
                bottom = top + placed.height / _texture->height();
    for (const Particle& p : _particles) {
        // Adding 0.5 rounds to the nearest step. The clamp keeps a channel that drifted past 1 by
        // rounding from spilling into its neighbour in the packed colour.
        auto channel = [&](size_t i) { return Color(std::clamp(p.color[i], 0.f, 1.f) * 255 + 0.5f); };
        Color color = channel(0) << 16 | channel(1) << 8 | channel(2);
        float width = p.size, height = p.size * shape;
        // Unrotated particles take the painter's fastest way, which needs no corners.
        if (p.rotation == 0) {
            painter.picture(*_texture, {p.position.x - width / 2, p.position.y - height / 2, width, height},
                            color, p.color[3]);
            continue;
        }
        const float cosine = std::cos(p.rotation), sine = std::sin(p.rotation);
        auto corner = [&](float x, float y, Point texture) {
            x *= width;
            y *= height;
            return Painter::Vertex{p.position + Point{cosine * x - sine * y, sine * x + cosine * y}, texture,
                                   color, p.color[3]};
        };
        painter.quad(*_texture, {corner(left, top, {0, 0}), corner(right, top, {1, 0}),
                                 corner(left, bottom, {0, 1}), corner(right, bottom, {1, 1})});
    }
}

// --- named properties

namespace {

/// A field of Config as a named property; with RADIANS the property is in radians and the field in degrees.
template <auto FIELD, bool RADIANS = false>
Property rule(const char* name) {
    // Degrees per radian, about 57.3: a field of 180 reads as 3.14, and setting 1.57 stores about
    // 90.
    static constexpr double unit = RADIANS ? 1 / double(DEGREE) : 1;
    // One accessor serves reading and writing, hence the const_cast; the getter changes nothing.
    // The cast is unchecked, so the object must be a ParticleSystem.
    static constexpr auto config = [](const Object& object) -> ParticleSystem::Config& {
        return const_cast<ParticleSystem&>(static_cast<const ParticleSystem&>(object)).config();
    };
    static constexpr auto get = [](const Object& object) { return double(config(object).*FIELD) / unit; };
    static constexpr auto set = [](Object& object, double value) {
        auto& field = config(object).*FIELD;
        // NaN and infinity leave the field as it was. The clamp keeps the conversion to integer
        // fields defined; these lose the fraction, so 2.7 becomes 2.
        if (std::isfinite(value))
            field = std::remove_cvref_t<decltype(field)>(std::clamp(value * unit, -1e6, 1e6));
    };
    return {.name = name,
            .get = [](const Object& object) { return Value(get(object)); },
            .set = [](Object& object, const Value& value) { set(object, detail::propertyNumber(value)); },
            .getNumber = get,
            .setNumber = set};
}

}

// Describes the class for access by name; the description is built once, at the first call. Angles
// are exposed in radians although Config holds degrees. Gravity, colours and the choice of radial
// mode are not registered here.
const Class& ParticleSystem::staticType() {
    using C = Config;
    static const Class type =
        Class("scene.extensions.PDParticleSystem", &DisplayObject::staticType())
            .property<&ParticleSystem::emitterX, &ParticleSystem::setEmitterX>("emitterX")
            .property<&ParticleSystem::emitterY, &ParticleSystem::setEmitterY>("emitterY")
            .property<&ParticleSystem::emitterXVariance, &ParticleSystem::setEmitterXVariance>(
                "emitterXVariance")
            .property<&ParticleSystem::emitterYVariance, &ParticleSystem::setEmitterYVariance>(
                "emitterYVariance")
            .property(rule<&C::maximum>("maxNumParticles"))
            .property(rule<&C::lifespan>("lifespan"))
            .property(rule<&C::lifespanVariance>("lifespanVariance"))
            .property(rule<&C::startSize>("startSize"))
            .property(rule<&C::startSizeVariance>("startSizeVariance"))
            .property(rule<&C::endSize>("endSize"))
            .property(rule<&C::endSizeVariance>("endSizeVariance"))
            .property(rule<&C::angle, true>("emitAngle"))
            .property(rule<&C::angleVariance, true>("emitAngleVariance"))
            .property(rule<&C::startRotation, true>("startRotation"))
            .property(rule<&C::startRotationVariance, true>("startRotationVariance"))
            .property(rule<&C::endRotation, true>("endRotation"))
            .property(rule<&C::endRotationVariance, true>("endRotationVariance"))
            .property(rule<&C::speed>("speed"))
            .property(rule<&C::speedVariance>("speedVariance"))
            .property(rule<&C::radialAcceleration>("radialAcceleration"))
            .property(rule<&C::radialAccelerationVariance>("radialAccelerationVariance"))
            .property(rule<&C::tangentialAcceleration>("tangentialAcceleration"))
            .property(rule<&C::tangentialAccelerationVariance>("tangentialAccelerationVariance"))
            .property(rule<&C::maxRadius>("maxRadius"))
            .property(rule<&C::maxRadiusVariance>("maxRadiusVariance"))
            .property(rule<&C::minRadius>("minRadius"))
            .property(rule<&C::minRadiusVariance>("minRadiusVariance"))
            .property(rule<&C::rotatePerSecond, true>("rotatePerSecond"))
            .property(rule<&C::rotatePerSecondVariance, true>("rotatePerSecondVariance"));
    return type;
}

}
