#pragma once

namespace dunmire {

class ClassRegistry;

/// Makes the animation components known to layouts, by their full names. A new one gets a line there.
void registerActions(ClassRegistry& registry);

}
