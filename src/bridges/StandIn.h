#pragma once
#include "Application.h"
#include "bridges/NativeServices.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

/// Base of the stand-ins: the outcome of a request comes from the settings, or the player chooses it on screen.
class StandIn {
public:
    StandIn(Application& application, std::string service)
        : _application(application), _service(std::move(service)), _timers(application.engine.timers()) {}

protected:
    Value setting(std::string_view name) const { return _application.settings["standIns"][name]; }
    std::string answer() const { return setting(_service).text(); }

    /// The token by which the server recognises a profile. It contains the secret of this installation, because
    /// every installation has the same profiles.
    std::string proofOf(const Value& profile) const {
        const std::string& file = _application.settings["standInSecret"].text();
        const auto secret = _application.engine.platform().files->read(file);
        return fmt::format("stand-in-{}-{}", profile["id"].text(), secret ? *secret : "");
    }

    struct Question {
        std::string title, service, text; ///< service: name in the sentence "There is no real ..."
        std::vector<std::string> answers; ///< outcomes as the settings name them; the first is the default
    };
    void ask(const Question& question, std::function<void(const std::string& answer)> then) {
        if (answer() == "never") return;
        if (answer() != "ask") {
            std::string known = answer().empty() ? question.answers.front() : answer();
            _timers.after(0, [then = std::move(then), known] { then(known); });
            return;
        }
        auto alive = std::weak_ptr(_alive);
        _application.engine.platform().alerts->show(
            {.title = question.title,
             .text = question.text + (question.text.empty() ? "" : "\n\n") + "There is no real " +
                     question.service + " on this computer. Choose what happens:",
             .buttons = labels(question.answers),
             .onButton =
                 [alive, then = std::move(then), answers = question.answers](int button) {
                     if (!alive.expired()) then(answers[size_t(button)]);
                 },
             .back = refusalOf(question.answers)});
    }
    /// Calls the function between this frame and the next.
    void soon(std::function<void()> call) { _timers.after(0, std::move(call)); }
    void later(double milliseconds, std::function<void()> call) {
        _timers.after(milliseconds, std::move(call));
    }

private:
    /// The answer of the back key: the one that refuses, or else the first.
    static int refusalOf(const std::vector<std::string>& answers) {
        for (size_t i = 0; i < answers.size(); ++i)
            if (answers[i] == "cancelled" || answers[i] == "dismissed" || answers[i] == "no") return int(i);
        return 0;
    }

    /// What players read in place of the outcomes that the settings name.
    static std::vector<std::string> labels(std::vector<std::string> answers) {
        static const std::map<std::string, std::string> LABELS{{"bought", "Bought"},
                                                               {"cancelled", "Canceled"},
                                                               {"completed", "Completed"},
                                                               {"dismissed", "Dismissed"},
                                                               {"done", "Done"},
                                                               {"failed", "Failed"},
                                                               {"no", "No"},
                                                               {"pending", "Pending"},
                                                               {"watched", "Watched"},
                                                               {"yes", "Yes"}};
        for (std::string& answer : answers) answer = LABELS.at(answer);
        return answers;
    }

    Application& _application;
    const std::string _service;
    std::shared_ptr<bool> _alive = std::make_shared<bool>();
    TimerScope _timers;
};

std::unique_ptr<BillingService> makeStoreStandIn(Application& application);

}
