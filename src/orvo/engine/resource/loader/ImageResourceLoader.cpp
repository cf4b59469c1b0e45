/*
 * Decodes a downloaded picture on another thread and stores it, unless the name already has data.
 * That is checked before decoding, to save the work, and again afterwards, because another load
 * may have stored something in the meantime.
 */
#include "orvo/engine/resource/loader/ImageResourceLoader.h"

#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

void ImageResourceLoader::source_load_onComplete(const Bytes& data) {
    if (resourceManager->hasData(name)) return onLoaded();
    beside([data] { return Picture::decode(*data, [data] { return data; }); },
           [this](Result<Ref<Picture>> picture) {
               if (!picture) return failDamaged();
               Picture::expect(*picture);
               if (!resourceManager->hasData(name)) resourceManager->setData(name, *picture);
               onLoaded();
           });
}

void ImageResourceLoader::unload() {
    // The picture is unloaded explicitly, since other holders may keep the object after its name
    // is cleared.
    if (auto* picture = resourceManager->getData(name).handle<Picture>()) picture->unload();
    resourceManager->setData(name, {});
}

}
