#pragma once
#include "base/Event.h"

#include <string>
#include <vector>

namespace dunmire {

/// The device's store, where coins are bought.
class InAppBillingService : public EventDispatcher {
public:
    virtual bool isInit() const = 0; ///< it is set up, and knows the products
    virtual void init(const std::vector<std::string>& products) = 0;
};

}
