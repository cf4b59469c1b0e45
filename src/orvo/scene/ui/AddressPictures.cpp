/*
 * Downloads pictures and shares each one among the callers that ask for the same address. load()
 * finds or starts a Download and returns it as the handle that keeps it alive, while the map holds
 * just weak references. The body is decoded by the worker, then finish() hands the texture, or
 * null after a failure, to the waiting callbacks.
 */
#include "orvo/scene/ui/AddressPictures.h"

#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"

namespace dunmire {

namespace {
constexpr size_t LARGEST_PICTURE = 32 << 20;
}

/// A download, held by the image loaders that show its picture. Releasing the last reference cancels it.
class AddressPictures::Download : public Object {
public:
    explicit Download(const std::string& url) {
        _job = Runtime::current().engine.platform().http->send(
            {.url = url, .maximum = LARGEST_PICTURE},
            [this](HttpAnswer& answer) { answer ? decode(std::move(answer.body)) : finish({}); });
    }

    void tell(std::function<void(Ref<Texture>)> onDone) {
        // With the texture at hand, the callback runs before load() has returned.
        if (_texture)
            onDone(_texture);
        else
            _waiting.push_back(std::move(onDone));
    }
    bool failed() const { return _failed; }

private:
    void decode(std::string file) {
        auto picture = std::make_shared<Result<Ref<Picture>>>(Error{});
        Runtime::current().worker->add(
            [picture, file = std::move(file)]() mutable { *picture = Picture::decode(std::move(file)); },
            [self = WeakRef<Download>(this), picture] {
                if (self) self->finish(*picture ? (**picture)->texture() : Ref<Texture>());
            });
    }

    void finish(Ref<Texture> texture) {
        // A callback may release the last outside reference, which would destroy this object
        // during the loop.
        Ref<Download> kept(this);
        _texture = std::move(texture);
        _failed = !_texture;
        for (const auto& onDone : std::exchange(_waiting, {})) onDone(_texture);
    }

    Ref<HttpJob> _job;
    Ref<Texture> _texture;
    std::vector<std::function<void(Ref<Texture>)>> _waiting;
    bool _failed = false;
};

Ref<Object> AddressPictures::load(const std::string& address, std::function<void(Ref<Texture>)> onDone) {
    // Dropping failed downloads makes the next request for their address try again.
    std::erase_if(_downloads, [](const auto& known) { return !known.second || known.second->failed(); });
    Ref<Download> download(_downloads[address].get());
    if (!download) {
        download = make<Download>(ORVO::started() ? ORVO::resourceManager().absolute(address) : address);
        _downloads[address] = download;
    }
    download->tell(std::move(onDone));
    return download;
}

}
