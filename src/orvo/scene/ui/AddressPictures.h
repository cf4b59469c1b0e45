#pragma once
#include "kit/controls/ImageLoader.h"

#include <map>
#include <string>

namespace dunmire {

/// Loads pictures by URL for the image loaders. Each URL is loaded once, and forgotten when no image loader
/// uses its picture any more.
class AddressPictures : public kit::PictureSource {
public:
    Ref<Object> load(const std::string& address, std::function<void(Ref<Texture>)> onDone) override;

private:
    class Download;
    std::map<std::string, WeakRef<Download>> _downloads;
};

}
