#pragma once
#include "orvo/scene/ILoadingContext.h"
#include "orvo/scene/contexts/Context.h"

#include <string>

namespace dunmire {

class TextField;

/// What is shown while a screen loads: for the time being how far it is.
class LoadingContext : public Context, public ILoadingContext {
public:
    void setBackground(const std::string&) {}
    double progressValue() const override { return _progress; }
    void setProgressValue(double value) override;
    void closeLoadingContext() override {}

protected:
    void onCreated() override;

private:
    double _progress = 0;
    Ref<TextField> _text;
};

}
