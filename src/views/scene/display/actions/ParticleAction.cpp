/*
 * Builds a particle system from a table row with the layout's changes, then goes on changing its
 * properties by scripts. start() first closes what ran before, reads the configuration, gives the
 * new system to the engine's scheduler and runs one script for each property that changes. Those
 * scripts use _particle in each round, so they must end before it is let go, which is the order
 * close() keeps.
 */
#include "views/scene/display/actions/ParticleAction.h"

#include "Qel.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/scene/Assets.h"
#include "scene/Engine.h"
#include "scene/Particles.h"

namespace dunmire {

namespace {

// Changes reach only the elements directly under the document's root, and only attributes that an
// element already has; other names are passed over. Without changes the row is parsed as it
// stands.
Result<ParticleSystem::Config> configuration(const std::string& name, const Value& changes) {
    const Value table = Qel::getData("particle_config");
    const Value& source = truthy(table[name]) ? table[name] : table["original"];
    if (changes.empty()) return ParticleSystem::Config::parse(source.text());
    auto document = Xml::parse(source.text());
    if (!document) return Error{document.error()};
    for (const Ref<Xml>& element : (*document)->children()) {
        for (const auto& [attribute, value] : changes[element->name()].entries()) {
            if (element->has(attribute.c_str())) element->setAttribute(attribute.c_str(), toText(value));
        }
    }
    return ParticleSystem::Config::parse((*document)->source());
}

// With low 10 and high 30, a draw of 0.25 gives 10 + 0.25 * 20 = 15.
double between(double low, double high) { return low + Qel::random().next() * (high - low); }

}

ParticleAction::ParticleAction() : _redraws(Engine::current().scheduler()) {}
ParticleAction::~ParticleAction() = default;

void ParticleAction::start() {
    close();
    auto config = configuration(baseType, configObject);
    // After a failure _particle stays null and no script runs, because close() has already cleared
    // both.
    if (!config) return logError("particle_config, row " + baseType + ": " + config.error());
    if (!texture) texture = Assets::getTexture("particles::base");
    _particle = make<ParticleSystem>(std::move(*config), texture);
    add(_particle);
    Engine::current().scheduler().add(_particle.get());
    _particle->start();
    for (const Value& name : action.items()) {
        // A name whose range isn't a list gets no script.
        const Value& scope = actionScope[name.text()];
        if (scope.isList()) _redraws.run(redraw(name.text(), toNumber(scope[0]), toNumber(scope[1])));
    }
    for (const Value& rule : randData.items()) _redraws.run(restart(rule));
}

// The parameters are taken by value because the script lives on after the call that made it. The
// first value is set before the first wait.
Script ParticleAction::redraw(std::string name, double low, double high) {
    for (;;) {
        setProperty(*_particle, name, between(low, high));
        co_await seconds(1);
    }
}

Script ParticleAction::restart(Value rule) {
    auto number = [](const Value& rule, const char* key) { return toNumber(rule[key]); };
    for (;;) {
        setProperty(*_particle, rule["id"].text(), between(number(rule, "min"), number(rule, "max")));
        _particle->stop();
        _particle->start();
        // With "time" 2 and "timeRange" 3, a draw of 0.5 waits 3.5 seconds.
        co_await seconds(number(rule, "time") + Qel::random().next() * number(rule, "timeRange"));
    }
}

void ParticleAction::particleStop(bool clearParticles) {
    if (_particle) _particle->stop(clearParticles);
}

void ParticleAction::close() {
    _redraws.end();
    // The member is emptied before dispose(), so particle() is already null while the system goes
    // away, and a second close() finds nothing to dispose.
    if (auto ended = std::exchange(_particle, {})) ended->dispose();
}

const Class& ParticleAction::staticType() {
    static const Class type = Class("views.scene.display.actions.ParticleAction", &BaseAction::staticType())
                                  .field<&ParticleAction::baseType>("_baseType")
                                  .field<&ParticleAction::configObject>("_configObject")
                                  .field<&ParticleAction::action>("_action")
                                  .field<&ParticleAction::actionScope>("_actionScope")
                                  .field<&ParticleAction::randData>("_randData");
    return type;
}

}
