#pragma once
#include "base/Scope.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

class ParticleSystem;

/// Many small pictures that fly as a row of the table "particle_config" describes. Each start() makes a new
/// particle system, which the caller can change by particle(). stop() leaves it alone, close() ends it.
class ParticleAction : public BaseAction {
public:
    ParticleAction();
    ~ParticleAction() override;

    // fields that layouts set, with a "_" in front of the name
    std::string baseType = "original"; ///< the row; "original" also replaces a row that is missing
    Value configObject;                ///< changes to the row: {element: {attribute: value}}
    Value action, actionScope;         ///< properties that change every second, and {name: [low, high]}
    Value randData; ///< properties with intervals of their own: {"id", "min", "max", "time", "timeRange"}

    void start() override;
    void close() override;
    /// Ends the emission. Present particles fly on, unless clearParticles is set.
    void particleStop(bool clearParticles = false);
    ParticleSystem* particle() const { return _particle.get(); } ///< null before the first start

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Script redraw(std::string name, double low, double high);
    Script restart(Value rule);

    Ref<ParticleSystem> _particle;
    Scope _redraws;
};

}
