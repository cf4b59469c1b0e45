/*
 * Builds the event on the stack and dispatches it before send() returns.
 */
#include "app/AnalyticsEvent.h"

#include "Qel.h"

namespace dunmire {

void AnalyticsEvent::send(std::string type, std::string eventName, Value data) {
    AnalyticsEvent event(std::move(type), std::move(eventName), std::move(data));
    Qel::eventBus().dispatch(event);
}

}
