#pragma once

namespace dunmire {

class ClassRegistry;

/// Registers the widgets of the bars for layouts.
void registerTopBanner(ClassRegistry& registry);

}
