#pragma once

namespace dunmire {

class ClassRegistry;

/// Registers the animation components, which layouts use by their full names. New components are added there.
void registerActions(ClassRegistry& registry);

}
