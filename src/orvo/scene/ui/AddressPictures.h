#pragma once
#include "kit/controls/ImageLoader.h"

#include <map>
#include <string>

namespace dunmire {

/// Loads the pictures that image loaders name by their address. An address is loaded once, and forgotten when
/// nobody shows its picture any more.
class AddressPictures : public kit::PictureSource {
public:
    Ref<Object> load(const std::string& address, std::function<void(Ref<Texture>)> onDone) override;

private:
    class Download;
    std::map<std::string, WeakRef<Download>> _downloads;
};

}
