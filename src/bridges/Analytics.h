#pragma once
#include "base/Event.h"

#include <string>

namespace dunmire {

class AnalyticsEvent;
class CloudAnalytics;

/// Translates AnalyticsEvents into records of the social network and of the analytics service. No other code
/// calls these services: to record something, dispatch an AnalyticsEvent.
class Analytics : public Object {
public:
    static constexpr const char* SLOT_SPIN = "Spin";
    explicit Analytics(CloudAnalytics& cloud);

private:
    void bus_onAnalytics(AnalyticsEvent& event);
    void bus_onError(AnalyticsEvent& event);
    void bus_onComplete(AnalyticsEvent& event);
    void bus_onFail(AnalyticsEvent& event);
    void bus_onUserId(Event& event);
    void user_onLevel(Event& event);
    void bus_onSpin(Event& event);
    void bus_onPurchase(Event& event);
    /// `detail` may be none.
    void log(const std::string& type, const Value& detail);

    CloudAnalytics& _cloud;
};

}
