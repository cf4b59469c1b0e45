/*
 * Steps particle systems through time by hand and checks how many particles live, where they are
 * and when the end is announced. Expected numbers follow from the configuration: a system sends
 * out its maximum once per lifespan, and an event reports the end after the last particle has
 * gone. One test only parses documents, and the last one leaves the stepping to an engine, so that
 * a system can be disposed while the scheduler is advancing it.
 */
#include "scene/Particles.h"
#include "scene/Engine.h"

namespace dunmire {

class Particles : public testing::Test {
protected:
    using Config = ParticleSystem::Config;

    /// Runs frames at 30 frames a second.
    static void pass(ParticleSystem& system, double seconds) {
        // The small limit absorbs the rounding error of the repeated subtraction; without it, one
        // second could take a 31st step.
        for (; seconds > 1e-6; seconds -= 1.0 / 30) system.advanceTime(1.0 / 30);
    }
    static Point middle(const ParticleSystem& system) { return system.ownBounds().center(); }
};

TEST_F(Particles, ReadsParticleDocuments) {
    auto config = Config::parse(R"(<particleEmitterConfig>
        <sourcePositionVariance x="5" y="7"/><maxParticles value="50"/><particleLifeSpan value="2"/><speed value="100"/>
        <FinishParticleSizeVariance value="3"/><emitterType value="1"/><startColor red="0.5" green="0.25" blue="1" alpha="0.5"/>
        <blendFuncSource value="770"/><blendFuncDestination value="1"/></particleEmitterConfig>)");
    ASSERT_TRUE(config) << config.error();
    EXPECT_EQ(config->emitterVariance, (Point{5, 7}));
    EXPECT_EQ(config->maximum, 50);
    EXPECT_EQ(config->lifespan, 2);
    EXPECT_EQ(config->endSizeVariance, 3);
    EXPECT_TRUE(config->radial);
    EXPECT_EQ(config->startColor, (std::array{0.5f, 0.25f, 1.f, 0.5f}));
    EXPECT_EQ(config->blend, BlendMode::add);

    // A number that is out of range or not a number fails the whole document; it is not replaced
    // by a default.
    for (const char* damaged : {"", "text", "<particleEmitterConfig", "<a/>",
                                R"(<a><maxParticles value="1e30"/></a>)", R"(<a><speed value="nan"/></a>)"})
        EXPECT_FALSE(Config::parse(damaged)) << damaged;
}

TEST_F(Particles, CompletesWhenTheLastParticleIsGone) {
    auto system = make<ParticleSystem>(Config{.maximum = 30, .lifespan = 1}, nullptr);
    int complete = 0;
    system->listen(SceneEvent::COMPLETE, [&](Event&) { ++complete; });
    // Nothing is sent out before start().
    pass(*system, 1);
    EXPECT_EQ(system->particleCount(), 0u);

    // Sends out 30 particles a second for 2 seconds: 15 after half a second, then 30, as older
    // ones die while new ones come. The sending ends at 2 seconds and the last particle dies by 3,
    // so the event falls into the final pass, which ends at 3.2.
    system->start(2);
    pass(*system, 0.5);
    EXPECT_NEAR(double(system->particleCount()), 15, 1);
    pass(*system, 1.4);
    EXPECT_TRUE(system->emitting());
    EXPECT_NEAR(double(system->particleCount()), 30, 1);
    pass(*system, 0.2);
    EXPECT_FALSE(system->emitting());
    EXPECT_EQ(complete, 0) << "the last particles still exist";
    pass(*system, 1.1);
    EXPECT_EQ(complete, 1);
    EXPECT_EQ(system->particleCount(), 0u);

    system->start();
    pass(*system, 1);
    system->stop();
    EXPECT_GT(system->particleCount(), 0u);
    // Removes the living particles at once, but leaves the event to the next advanceTime(). A
    // listener therefore can't run inside the caller of stop().
    system->stop(true);
    EXPECT_EQ(system->particleCount(), 0u);
    EXPECT_EQ(complete, 1) << "\"complete\" must not be dispatched within stop()";
    pass(*system, 1);
    EXPECT_EQ(complete, 2);
}

TEST_F(Particles, MovesFreelyOrAroundTheEmitter) {
    // free flight: 45 degrees downward, accelerated by gravity
    auto flying = make<ParticleSystem>(Config{.maximum = 1, .lifespan = 1, .angle = 45, .speed = 100}, nullptr);
    flying->setEmitterX(10);
    flying->start();
    // One particle a second is sent out. After 1.5 seconds the living one is half a second old and
    // has flown 50 pixels, about 35 to the right and 35 down.
    pass(*flying, 1);
    pass(*flying, 0.5);
    EXPECT_NEAR(middle(*flying).x, 10 + 50 * std::sqrt(0.5f), 3);
    EXPECT_NEAR(middle(*flying).y, 50 * std::sqrt(0.5f), 3);
    flying->config().gravity = {0, 1000};
    // Without gravity, y would only reach about 57 in this time.
    pass(*flying, 0.3);
    EXPECT_GT(middle(*flying).y, 80);

    // radial mode: particles circle the emitter and approach it
    auto circling =
        make<ParticleSystem>(Config{.radial = true, .maximum = 1, .lifespan = 1, .maxRadius = 100}, nullptr);
    // This property is in radians, unlike the angle in the configuration. The radius shrinks from
    // 100 to 0 within the lifespan, so it is 90 after a tenth of it and 10 after nine tenths.
    setProperty(*circling, "emitAngle", 3.14159265 / 2);
    circling->start();
    pass(*circling, 1);
    pass(*circling, 0.1);
    EXPECT_NEAR(middle(*circling).x, 0, 1);
    EXPECT_NEAR(middle(*circling).y, -90, 5);
    pass(*circling, 0.8);
    EXPECT_NEAR(middle(*circling).y, -10, 5);

    // an emitter that jumps from frame to frame leaves a trail without gaps
    auto trail =
        make<ParticleSystem>(Config{.maximum = 300, .lifespan = 1, .startSize = 0, .endSize = 0}, nullptr);
    trail->start();
    trail->setEmitterX(90);
    trail->advanceTime(0.1);
    EXPECT_NEAR(double(trail->particleCount()), 30, 1);
    EXPECT_NEAR(trail->ownBounds().width, 90, 4);
}

TEST_F(Particles, ExtremeSettingsAreLimited) {
    // time and memory are limited, whatever the configuration says
    for (const Config& config :
         {Config{.maximum = 1000000000, .lifespan = 1}, Config{.maximum = 100, .lifespan = 0},
          Config{.maximum = -5, .lifespan = -1}}) {
        auto system = make<ParticleSystem>(config, nullptr);
        system->start();
        // A huge step must return soon, without making up for the particles of the whole time.
        system->advanceTime(1e9);
        pass(*system, 0.2);
        EXPECT_LE(system->particleCount(), 5000u);
    }
}

TEST_F(Particles, CanBeReleasedWhenComplete) {
    auto platform = Platform::silent({.storage = testing::TempDir() + "particles"});
    Engine engine(platform);
    auto& system = engine.stage().add<ParticleSystem>(Config{.maximum = 10, .lifespan = 0.1}, Ref<Texture>());
    engine.scheduler().add(&system);
    // The system is removed from inside its own event, so afterwards only the stage and the
    // scheduler are asked, not the system.
    system.listen(SceneEvent::COMPLETE, [&](Event&) { system.dispose(); });
    system.start(0.2);
    engine.advance(1);
    EXPECT_EQ(engine.stage().childCount(), 0u);
    EXPECT_EQ(engine.scheduler().size(), 0u);
}

}
