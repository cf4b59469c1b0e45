#pragma once
#include "base/Scope.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

class ParticleSystem;

/// Many small pictures that fly by a configuration of the table "particle_config". Each start makes a new
/// particle system, which whoever started it may steer; stop() leaves it alone, close() ends it.
class ParticleAction : public BaseAction {
public:
    ParticleAction();
    ~ParticleAction() override;

    // what layouts set, there with a "_" in front
    std::string baseType = "original"; ///< the row; also taken when that one is missing
    Value configObject;                ///< what is different in it: {element: {attribute: value}}
    Value action, actionScope;         ///< names that get a new value every second, and {name: [low, high]}
    Value randData; ///< the same at times of their own: {"id", "min", "max", "time", "timeRange"}

    void start() override;
    void close() override;
    /// The living ones fly on unless they are cleared.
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
