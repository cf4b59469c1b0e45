#pragma once

namespace dunmire {

class ClassRegistry;

/// Makes the widgets of the bars known to layouts.
void registerTopBanner(ClassRegistry& registry);

}
