#include "base/Object.h"

#include "base/Class.h"

namespace dunmire {

const Class& Object::type() const {
    static const Class type("Object", nullptr);
    return type;
}

void Object::end() const {
    // one holder during ending(), so that a Ref which ending() creates and drops doesn't delete the object
    // twice
    _holders = 1;
    const_cast<Object*>(this)->ending();
    if (--_holders == 0) delete this;
}

/// The shared link of all objects that have expired. Its count starts at 1, so that it is never deleted.
Object::Link* Object::noLink() {
    static Link ended{nullptr, 1};
    return &ended;
}

Object::Link* Object::link() {
    if (!_link) _link = new Link{this, 0};
    return _link;
}

void Object::expire() {
    if (_link == noLink()) return;
    if (_link) {
        _link->object = nullptr;
        if (_link->pointers == 0) delete _link;
    }
    _link = noLink();
}

}
