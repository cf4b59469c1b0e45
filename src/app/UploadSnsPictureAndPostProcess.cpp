/*
 * Composes a picture for a share, uploads it and opens the dialog for the post. prepare() requests
 * a gift token, then loads the images, draws them and has a worker encode the result; execute()
 * uploads the picture, sends the gift and disposes of the object a second later. The steps run in
 * callbacks that keep the object alive with a Ref. They share _isPreparing: once it is false,
 * results that come late are dropped. prepare() has to come first, since execute() without a token
 * only calls a console command.
 */
#include "app/UploadSnsPictureAndPostProcess.h"

#include "Application.h"
#include "GameManager.h"
#include "Qel.h"
#include "Settings.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "definition/SNSId.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Worker.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/utils/UploadPostHelper.h"
#include "scene/Engine.h"
#include "scene/RenderTexture.h"
#include "scene/Shapes.h"
#include "utils/textLength.h"
#include "views/scene/contexts/ISlotGame.h"

namespace dunmire {

namespace {
constexpr double PATIENCE = 10; ///< seconds until the celebration's buttons appear without a gift token
constexpr int QUALITY = 95;     ///< JPEG quality of the picture, 0 to 100
constexpr size_t LONGEST_NAME = 12;

/// Backgrounds of the picture, by type of share.
const char* templateOf(int type) {
    return type == SNSId::LEVEL_UP  ? "levelup_share_ui"
           : type == SNSId::JACKPOT ? "jp_share_ui"
                                    : "bonus_share_ui";
}

/// The lobby or the machine.
Context* mainScreen() {
    ISlotGame* machine = Qel::slotGame();
    return machine ? &machine->context() : Qel::contextManager().getContext<Context>(ContextName::LOBBY);
}
}

UploadSnsPictureAndPostProcess::UploadSnsPictureAndPostProcess(ExternalAPI::Share share)
    : _share(std::move(share)), _preparing(Qel::scheduler()) {}

UploadSnsPictureAndPostProcess::~UploadSnsPictureAndPostProcess() = default;

// --- preparing

void UploadSnsPictureAndPostProcess::prepare(std::function<void()> callback, int extraJobs) {
    // The extra jobs belong to the caller, who reports them through finishPrepareJob(). The
    // callback waits for them as well as for this object's own job.
    _prepareJobCount += extraJobs;
    _prepareCallback = std::move(callback);
    _isPreparing = true;
    // In debug mode no gift is requested. The callback still comes through the scheduler, so
    // prepare() has returned by then.
    if (Qel::conn().debugMode()) return finishOwnJob();
    Service& service = Qel::conn().createShareGiftService().send(_share.type);
    _preparing.on(service, ServiceEvent::QUERY_CREATE_SHARE_GIFT,
                  [this](Event& event) { takeGift(event.data().isNone() ? "" : toText(event.data())); });
    // The player waits for the buttons, so the preparation ends after PATIENCE seconds in any case. The timer
    // holds this object until then.
    _preparing.after(PATIENCE, [self = Ref(this)] { self->finishOwnJob(); });
}

void UploadSnsPictureAndPostProcess::takeGift(const std::string& token) {
    // Only the first token counts, and only while the preparation runs. One that arrives after the
    // time limit is dropped, and the share then goes on without a gift.
    if (!_isPreparing || !_snsGift.empty()) return;
    _snsGift = token == "null" ? "" : token;
    if (_snsGift.empty())
        finishOwnJob();
    else
        loadParts();
}

/// Ends the job of this object once, on success and on failure.
void UploadSnsPictureAndPostProcess::finishOwnJob() {
    if (!std::exchange(_isPreparing, false)) return;
    // This method can be running inside a callback that _preparing holds, such as the timer or the
    // service's answer. So the scope ends in a later turn of the scheduler and not beneath its own
    // caller.
    Qel::scheduler().after(0, [self = Ref(this)] { self->_preparing.end(); });
    finishPrepareJob();
}

void UploadSnsPictureAndPostProcess::finishPrepareJob(int count) {
    Qel::scheduler().after(0.001, [self = Ref(this), count] {
        self->_donePrepareJobCount += count;
        // The test is for equality, so the reported jobs must add up to exactly the expected
        // number. With 3 expected, a count of 2 still waits and 3 calls the callback; a step from
        // 2 to 4 would pass it by. The exchange lets the callback run only once.
        if (self->_donePrepareJobCount != self->_prepareJobCount) return;
        if (auto call = std::exchange(self->_prepareCallback, nullptr)) call();
    });
}

// --- the picture

void UploadSnsPictureAndPostProcess::loadParts() {
    const SlotSetting* machine = Qel::gameManager().slotSetting();
    _backgroundUrl = machine ? machine->background() : "";
    if (_backgroundUrl.empty()) _backgroundUrl = ORVO::resourceManager().getResourceUrl("online_lobby_bg");
    if (_backgroundUrl.empty()) return finishOwnJob();
    _partsToLoad = _share.picture.empty() ? 1 : 2;
    const auto onLoaded = [self = Ref(this)] { self->part_onLoaded(); };
    Qel::pureloadImage(_backgroundUrl, onLoaded, [self = Ref(this)] { self->finishOwnJob(); });
    // if the small picture is missing, its place stays white
    if (!_share.picture.empty()) Qel::pureloadImage(_share.picture, onLoaded, onLoaded);
}

void UploadSnsPictureAndPostProcess::part_onLoaded() {
    if (--_partsToLoad == 0 && _isPreparing) loadTemplate();
}

void UploadSnsPictureAndPostProcess::loadTemplate() {
    const std::string name = templateOf(_share.type);
    const std::string url =
        Qel::helperSetting().persistentPath() + ORVO::resourceManager().getResourceUrl(name);
    logInfo(fmt::format("load tempate: {} :{}", name, url));
    Qel::pureloadImage(
        url,
        [self = Ref(this), url] {
            // compose() looks the template up by its address and draws it into a bitmap before it
            // returns, so the texture is unloaded after it. This also happens if the time limit
            // has passed.
            if (self->_isPreparing) self->compose(Assets::findTexture(url));
            Qel::unload(url);
        },
        [self = Ref(this)] { self->finishOwnJob(); });
}

void UploadSnsPictureAndPostProcess::compose(const Ref<Texture>& paper) {
    if (!paper) return finishOwnJob();
    const float width = paper->width(), height = paper->height();
    Sprite canvas;
    if (const Ref<Texture> picture = Assets::findTexture(_backgroundUrl)) {
        auto& background = canvas.add<Image>(picture);
        // The larger factor makes the background cover the whole picture, and the overhang is cut
        // off evenly. For a template of 1200 by 630 and a background of 1000 by 1000 the factor is
        // 1.2; the background becomes 1200 by 1200 and starts at y = -285.
        const float scale = std::max(width / picture->width(), height / picture->height());
        background.setScale(scale);
        background.setPosition((width - scale * picture->width()) / 2,
                               (height - scale * picture->height()) / 2);
    }
    // Children are added from back to front: the background shows only where the template is
    // transparent, and the icon and texts lie on top.
    canvas.add<Image>(paper);
    const Ref<Texture> shared = Assets::findTexture(_share.picture);
    auto& icon = canvas.add<Image>(shared ? shared : Texture::white());
    icon.setPosition(183, 173);
    icon.setWidth(284);
    icon.setHeight(284);

    auto write = [&canvas](const std::string& text, const Rect& box, float size) {
        const TextFormat format{.font = "Arial", .size = size, .color = 0xFFB400, .bold = true};
        auto& field = canvas.add<TextField>(box.width, box.height, text, format);
        field.setAutoScale(true);
        field.setPosition(box.x, box.y);
    };
    write(shortened(Qel::userData().name, LONGEST_NAME), {580, 200, 540, 100}, 52);
    if (_share.type == SNSId::LEVEL_UP)
        write(_share.number, {847, 317, 255, 115}, 100);
    else
        write(_share.number, {580, 316, 540, 100}, 72);

    // encoding takes longer than a frame, so a worker does it while the celebration plays
    auto bitmap = std::make_shared<Bitmap>(drawBitmap(canvas, {0, 0, width, height}));
    // The worker's job touches only the bitmap and this string, not the object. If encoding fails,
    // the string stays empty and the preparation ends all the same.
    auto jpeg = std::make_shared<std::string>();
    Qel::application().runtime.worker->add(
        [bitmap, jpeg] {
            if (auto encoded = encodeJpeg(*bitmap, QUALITY)) *jpeg = *std::move(encoded);
        },
        [jpeg, self = Ref(this)] {
            if (!self->_isPreparing) return;
            self->_photoBytes = std::move(*jpeg);
            self->finishOwnJob();
        });
}

// --- sharing

bool UploadSnsPictureAndPostProcess::execute(std::function<void()> callback) {
    // A second call starts nothing and drops its callback, but still reports true.
    if (std::exchange(_isExecuting, true)) return true;
    if (_snsGift.empty()) {
        Console::callCommand(CommandName::UPLOAD_PHOTO);
    } else {
        // A token can be there without a composed picture, for example if an image failed to load
        // or the time ran out. The screenshot takes its place.
        if (!isReady()) takePhoto();
        uploadPhoto(_photoBytes);
        Qel::conn().shareGiftService().send(_snsGift);
    }
    // The caller's callback runs before _isCompleted is set, so a dispose() from inside it has no
    // effect. The flag must be set before the dispose() below, which would otherwise return at
    // once.
    Qel::scheduler().after(1, [self = Ref(this), callback = std::move(callback)] {
        if (callback) callback();
        self->_isCompleted = true;
        self->dispose();
    });
    return true;
}

/// Takes a screenshot, for shares without a composed picture.
void UploadSnsPictureAndPostProcess::takePhoto() {
    auto photo = encodeJpeg(Engine::current().screenshot(), QUALITY);
    if (!photo) return logError("The screenshot for the share failed: " + photo.error());
    _photoBytes = *std::move(photo);
}

void UploadSnsPictureAndPostProcess::uploadPhoto(const std::string& jpeg) {
    // Without an upload there is no dialog either, because the dialog opens only from the upload's
    // answer.
    if (Qel::conn().debugMode() || jpeg.empty()) return;
    const Value session = Qel::conn().getAuthParam();
    HttpRequest request{.url = Qel::settings().imageUrl(),
                        .method = "POST",
                        .contentType = "multipart/form-data; boundary=" + UploadPostHelper::getBoundary(),
                        .body = UploadPostHelper::getPostData({.fileName = "screenshot.jpg",
                                                               .bytes = jpeg,
                                                               .uploadDataFieldName = "source",
                                                               .parameters = session.clone()})};
    // The share goes on after the celebration, but a window that opens much later, or on another screen, would
    // cover what the player does then.
    constexpr int SECONDS = 15;
    // The bare this is enough here: the callback of the request holds a Ref while the upload runs,
    // and the answer ends this timer first.
    _patience.wait(SECONDS, [this] {
        logWarning("The upload of the shared picture took too long");
        if (const Ref<HttpJob> late = std::exchange(_upload, nullptr)) late->cancel(); // may free this object
    });
    _upload = Engine::current().platform().http->send(
        std::move(request), [self = Ref(this), screen = WeakRef(mainScreen())](HttpAnswer& answer) {
            Ref<HttpJob> done = std::exchange(self->_upload, nullptr);
            self->_patience.end();
            // The screen is the one that was open when the upload began. If it has gone, or there
            // was none, the dialog stays closed.
            if (!screen || screen->isDisposed()) return;
            if (!answer) return logError("The upload of the shared picture failed: " + answer.error);
            auto reply = parseJson(answer.body);
            if (!reply || !reply->has("id")) return logWarning("The answer to a picture upload has no \"id\"");
            Qel::externalAPI().postDialog({.title = self->_share.title,
                                           .picture = Qel::queryImageUrl(toText((*reply)["id"])),
                                           .shareGift = self->_snsGift});
        });
}

// Does nothing in the second between execute() and its end, when execute() calls it again itself.
// Image and worker callbacks that are still under way find _isPreparing false and stop. A running
// upload is not cancelled: its callback needs the title and the gift token, which therefore stay.
void UploadSnsPictureAndPostProcess::dispose() {
    if (_isExecuting && !_isCompleted) return;
    _preparing.end();
    _isPreparing = false;
    _prepareCallback = nullptr;
    _photoBytes.clear();
}

}
