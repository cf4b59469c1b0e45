#pragma once
#include "Application.h"
#include "bridges/NativeServices.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

/// Chooses between the outcomes of a service, by the settings or by asking.
class StandIn {
public:
    StandIn(Application& application, std::string service)
        : _application(application), _service(std::move(service)), _timers(application.engine.timers()) {}

protected:
    Value setting(std::string_view name) const { return _application.settings["standIns"][name]; }
    std::string answer() const { return setting(_service).text(); }

    /// The token by which the server knows a profile. It carries the secret of this installation, since the
    /// profiles are the same on every machine.
    std::string proofOf(const Value& profile) const {
        const std::string& file = _application.settings["standInSecret"].text();
        const auto secret = _application.engine.platform().files->read(file);
        return fmt::format("stand-in-{}-{}", profile["id"].text(), secret ? *secret : "");
    }

    struct Question {
        std::string title, service, text; ///< service: as in "There is no real store"
        std::vector<std::string> answers; ///< as the settings name them; the first is what happens without one
    };
    void ask(const Question& question, std::function<void(const std::string& answer)> then) {
        if (answer() != "ask") {
            std::string known = answer().empty() ? question.answers.front() : answer();
            _timers.after(0, [then = std::move(then), known] { then(known); });
            return;
        }
        auto alive = std::weak_ptr(_alive);
        _application.engine.platform().alerts->show(
            {.title = question.title,
             .text = "There is no real " + question.service + " on this computer. Choose what happens:\n" +
                     question.text,
             .buttons = question.answers,
             .onButton = [alive, then = std::move(then), answers = question.answers](int button) {
                 if (!alive.expired()) then(answers[size_t(button)]);
             }});
    }
    /// Between this frame and the next.
    void soon(std::function<void()> call) { _timers.after(0, std::move(call)); }
    void later(double milliseconds, std::function<void()> call) {
        _timers.after(milliseconds, std::move(call));
    }

private:
    Application& _application;
    const std::string _service;
    std::shared_ptr<bool> _alive = std::make_shared<bool>();
    TimerScope _timers;
};

std::unique_ptr<BillingService> makeStoreStandIn(Application& application);

}
