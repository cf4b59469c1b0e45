/*
 * Prepares and runs the sharing of a screenshot. prepare asks for a gift token and calls back once
 * its own job and the extra jobs are done; execute then takes and uploads the picture if there is
 * a token, or runs a console command if not. The answer to the upload opens the post dialog.
 * Delayed steps hold a reference to the object, so it lives until they have run.
 */
#include "utils/UploadSnsPictureAndPostProcess.h"

#include "Qel.h"
#include "Settings.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "net/SlotConnection.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/utils/UploadPostHelper.h"
#include "scene/Engine.h"
#include "scene/Texture.h"
#include "views/scene/events/ServiceEvent.h"

namespace dunmire {

namespace {
constexpr double GIFT_PATIENCE = 10; ///< seconds
}

UploadSnsPictureAndPostProcess::UploadSnsPictureAndPostProcess(ExternalAPI::Share share)
    : _share(std::move(share)), _preparing(Qel::scheduler()) {}

UploadSnsPictureAndPostProcess::~UploadSnsPictureAndPostProcess() = default;

// --- preparing

void UploadSnsPictureAndPostProcess::prepare(std::function<void()> callback, int extraJobs) {
    // The count starts at 1 for the gift request. Each extra job must be reported through
    // finishPrepareJob, or the callback does not come.
    _prepareJobCount += extraJobs;
    _prepareCallback = std::move(callback);
    _asked = true;
    if (Qel::conn().debugMode()) return takeGift("");
    Service& service = Qel::conn().createShareGiftService().send(_share.type);
    _preparing.on(service, ServiceEvent::QUERY_CREATE_SHARE_GIFT,
                  [this](Event& event) { takeGift(event.data().isNone() ? "" : toText(event.data())); });
    // refused, late or lost: the player is waiting for the buttons
    _preparing.after(GIFT_PATIENCE, [this] { takeGift(""); });
}

/// The own job ends here, whatever came.
void UploadSnsPictureAndPostProcess::takeGift(const std::string& token) {
    // The answer and the timeout both lead here, and the first one clears _asked. A later one must
    // not count the job twice.
    if (!std::exchange(_asked, false)) return;
    _snsGift = token == "null" ? "" : token;
    // The scope ends in a later scheduler call, because this method can be running inside one of
    // the scope's own callbacks.
    Qel::scheduler().after(0, [self = Ref(this)] { self->_preparing.end(); });
    finishPrepareJob();
}

void UploadSnsPictureAndPostProcess::finishPrepareJob(int count) {
    Qel::scheduler().after(0.001, [self = Ref(this), count] {
        self->_donePrepareJobCount += count;
        // With one extra job the count must reach 2. The callback is taken out before the call, so
        // it runs once for each prepare.
        if (self->_donePrepareJobCount != self->_prepareJobCount) return;
        if (auto call = std::exchange(self->_prepareCallback, nullptr)) call();
    });
}

// --- sharing

bool UploadSnsPictureAndPostProcess::execute(std::function<void()> callback) {
    // A repeated call also returns true, but its callback is dropped.
    if (std::exchange(_isExecuting, true)) return true;
    if (_snsGift.empty()) {
        Console::callCommand("uploadPhoto");
    } else {
        takePhoto();
        uploadPhoto(_photoBytes);
        Qel::conn().shareGiftService().send(_snsGift);
    }
    // The callback comes after one second and does not wait for the upload.
    Qel::scheduler().after(1, [self = Ref(this), callback = std::move(callback)] {
        if (callback) callback();
        // This must be set before dispose, which returns early while a share is running.
        self->_isCompleted = true;
        self->dispose();
    });
    return true;
}

/// The moment itself, as it stands on the screen.
void UploadSnsPictureAndPostProcess::takePhoto() {
    constexpr int QUALITY = 95;
    auto photo = encodeJpeg(Engine::current().screenshot(), QUALITY);
    // After a failure _photoBytes stays as it was; if it is empty, uploadPhoto sends nothing.
    if (!photo) return logError("no picture of the screen: " + photo.error());
    _photoBytes = *std::move(photo);
}

void UploadSnsPictureAndPostProcess::uploadPhoto(const std::string& jpeg) {
    if (Qel::conn().debugMode() || jpeg.empty()) return;
    const Value session = Qel::conn().getAuthParam();
    HttpRequest request{.url = Qel::settings().imageUrl(),
                        .method = "POST",
                        .contentType = "multipart/form-data; boundary=" + UploadPostHelper::getBoundary(),
                        .body = UploadPostHelper::getPostData({.fileName = "screenshot.jpg",
                                                               .bytes = jpeg,
                                                               .uploadDataFieldName = "source",
                                                               .parameters = session.clone()})};
    // it goes on without the screen that asked for it
    _upload =
        Engine::current().platform().http->send(std::move(request), [self = Ref(this)](HttpAnswer& answer) {
            // The local reference keeps the job until the handler returns, while the member is
            // already free for another upload.
            Ref<HttpJob> done = std::exchange(self->_upload, nullptr);
            if (!answer) return logError("upload failed: " + answer.error);
            auto reply = parseJson(answer.body);
            if (!reply || !reply->has("id")) return logWarning("upload: no picture id in the answer");
            Qel::externalAPI().postDialog(self->_share.title, Qel::queryImageUrl(toText((*reply)["id"])), "",
                                          self->_snsGift);
        });
}

void UploadSnsPictureAndPostProcess::dispose() {
    // A call from outside during the share changes nothing; execute cleans up itself when its
    // second is over. Before a share, dispose drops the callback and clears _asked, so a late gift
    // answer has no effect.
    if (_isExecuting && !_isCompleted) return;
    _preparing.end();
    _asked = false;
    _prepareCallback = nullptr;
    _photoBytes.clear();
}

}
