/*
 * Gives the game one place for player names and pictures, for sharing, and for the device's
 * sign-in, purchase and advert bridges. Names and pictures are answered from a cache if possible;
 * otherwise the caller gets a placeholder at once and joins a waiting list for that uid, and the
 * server's reply, given to setUserName() or setUserIcon(), serves the whole list. Sharing is a job
 * that is prepared first and executed by a click. postDialog() hands a link from getApplink() to
 * the device.
 */
#include "ExternalAPI.h"

#include "Qel.h"
#include "SNSData.h"
#include "app/UploadSnsPictureAndPostProcess.h"
#include "base/Log.h"
#include "base/Url.h"
#include "bridges/AdMobBridge.h"
#include "bridges/FirebaseAuthBridge.h"
#include "bridges/purchase/GooglePlayInAppPurchaseService.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "scene/Engine.h"

namespace dunmire {

// Each bridge is bound to its service here, so a service that is exchanged in NativeServices later
// does not reach it.
ExternalAPI::ExternalAPI(NativeServices& native)
    : _native(native), _facebook(make<FacebookBridge>(*native.social)),
      _inAppPurchase(make<GooglePlayInAppPurchaseService>(*native.billing)),
      _firebaseAuth(make<FirebaseAuthBridge>(*native.identity)), _adMob(make<AdMobBridge>(*native.adverts)) {}

ExternalAPI::~ExternalAPI() = default;

void ExternalAPI::exitApp() { Engine::current().platform().device->exit(); }

// --- names

void ExternalAPI::queryUserName(const std::string& uid, Object* owner, ShowName show, bool syncCall) {
    // A uid has three states in _nameCached: no entry means not asked yet, an empty name means a
    // reply is awaited, and other text is the known name. Only the first state sends a request, so
    // many callers cause one. With syncCall false nothing is sent, and the name must reach
    // setUserName() by another way.
    auto known = _nameCached.find(uid);
    if (known != _nameCached.end() && !known->second.empty()) return show(known->second);
    if (known == _nameCached.end()) {
        _nameCached[uid] = "";
        if (syncCall) Qel::conn().queryUserNameService().send(uid);
    }
    // show is called before the method returns in either case, with the known name or with these
    // dots. It has to happen before the function is moved into the list.
    show("...");
    _nameText[uid].push_back({owner, std::move(show)});
}

void ExternalAPI::setUserName(const Value& reply) {
    const std::string uid = reply["id"].text();
    // A reply with an error or a body carries no name and leaves the cache as it was; the waiters
    // then get what is cached, which may be empty.
    if (!reply.has("error") && !reply.has("body")) _nameCached[uid] = reply["name"].text();
    const std::string name = _nameCached[uid];
    // The list leaves the map before its functions run, so one that asks for the same uid again
    // joins a new list and does not disturb this loop.
    auto waiting = _nameText.extract(uid);
    if (!waiting) return;
    for (const NameWaiter& waiter : waiting.mapped()) {
        if (waiter.owner) waiter.show(name);
    }
}

// --- pictures

void ExternalAPI::showPicture(kit::ImageLoader& view, const std::string& address) {
    const size_t slash = address.rfind('/'), start = slash == address.npos ? 0 : slash + 1;
    // A dot before the last slash belongs to a folder and does not end the file name.
    // "image/head/lion.png" gives "head_portrait::lion", "guest.png" gives "head_portrait::guest",
    // and "a.b/lion" gives "head_portrait::lion".
    const size_t dot = address.rfind('.');
    const size_t length = dot == address.npos || dot < start ? address.npos : dot - start;
    const std::string packaged = "head_portrait::" + address.substr(start, length);
    if (Ref<Texture> texture = Assets::findTexture(packaged))
        view.setSource(texture);
    else
        Qel::loadForeignImage(address, &view);
}

// Returns the view at once, still without a picture if the address is not known; setUserIcon()
// fills it later.
Ref<DisplayObject> ExternalAPI::queryUserPicture(const std::string& uid, int size) {
    auto view = make<kit::ImageLoader>();
    view->setSize(float(size), float(size));
    if (auto known = _pictureCache.find(uid); known != _pictureCache.end()) {
        showPicture(*view, known->second);
        return view;
    }
    auto& waiting = _userImageLoaders[uid];
    waiting.push_back(view);
    // Only the first view in the list sends the request; those that join before the reply share
    // it.
    if (waiting.size() == 1) Qel::conn().queryUserIconService().send(uid);
    return view;
}

Ref<DisplayObject> ExternalAPI::queryUserPictureByUrl(const std::string& url, int size) {
    auto view = make<kit::ImageLoader>();
    view->setSize(float(size), float(size));
    showPicture(*view, url);
    return view;
}

void ExternalAPI::setUserIcon(const Value& reply) {
    const std::string uid = reply["id"].text();
    std::string address = reply["picture"].text();
    if (uid.empty()) return;
    // The guest picture is shown but not cached, so the next query for this player asks the server
    // again.
    if (address.empty())
        address = "guest.png"; // the game contains this picture
    else
        _pictureCache[uid] = address;
    auto waiting = _userImageLoaders.extract(uid);
    if (!waiting) return;
    for (const auto& view : waiting.mapped()) {
        // The screen that held the view may have closed while the request was under way.
        if (view && !view->disposed()) showPicture(*view.get(), address);
    }
}

Ref<DisplayObject> ExternalAPI::getPictureAndSetName(const std::string& uid, Object* owner, ShowName show,
                                                     int pictureSize) {
    queryUserName(uid, owner, std::move(show));
    return queryUserPicture(uid, pictureSize);
}

// The next query for this player goes to the server again. Those already waiting stay in their
// lists.
void ExternalAPI::clearProfileCache(const std::string& uid) {
    _nameCached.erase(uid);
    _pictureCache.erase(uid);
}

void ExternalAPI::reset() {
    // The waiters are dropped below, so entries that still await a reply must go too: an empty one
    // would keep queryUserName() from sending a new request. Known names and pictures stay.
    std::erase_if(_nameCached, [](const auto& known) { return known.second.empty(); });
    _nameText.clear();
    _userImageLoaders.clear();
}

// --- sharing

Ref<IProcess> ExternalAPI::createShare(const Share& share) {
    logLine(LogType::DEBUG, fmt::format("createShare: {}", Qel::snsData().reward()));
    return make<UploadSnsPictureAndPostProcess>(share);
}

Ref<IProcess> ExternalAPI::createSnsShare(const SnsShare& asked) {
    SNSData& data = Qel::snsData();
    // Must come first, because the title, picture and description below are read from the entry
    // chosen here.
    data.setSNS(asked.snsId);
    Ref<IProcess> job = createShare({.type = data.id(),
                                     .title = data.getTitleString(),
                                     .picture = data.picture(),
                                     .description = data.getDescriptionString(asked.winString),
                                     .number = asked.winString});
    // weak, because the screen owns the buttons and may close before the share is prepared
    using Button = WeakRef<DisplayObject>;
    const Button share(asked.shareButton), collect(asked.collectButton);
    // Both buttons must exist at this point; they may be one and the same. They stay hidden until
    // the job is prepared.
    for (const Button& button : {share, collect}) {
        button->setVisible(false);
        button->setAlpha(0);
    }

    // the job keeps this function, so the function holds the job weakly, or neither would ever be freed
    auto onPrepared = [weak = WeakRef<IProcess>(job), share, collect, onComplete = asked.onComplete,
                       tell = asked.onPrepared] {
        const Ref<IProcess> job(weak.get());
        if (!job || !share || !collect) return;
        // finish needs the listener's id, but the id is known only after finish has been handed to
        // listen(). The shared number is filled in afterwards and read when finish runs.
        auto listener = std::make_shared<EventDispatcher::ListenerId>(0);
        // Holds the job strongly, so the job lives on while the buttons can still trigger it.
        auto finish = [job, share, collect, listener, onComplete] {
            if (collect) collect->unlisten(*listener);
            Qel::removeNativeMouseEvent(share.get());
            job->dispose();
            if (onComplete) onComplete();
        };
        if (tell) tell();
        Qel::addNativeMouseEvent(share.get(), [job, finish] {
            // If execute() returns false, the buttons stay as they are and the player can try
            // again.
            if (job->execute({})) finish();
        });
        // if one button both shares and collects, execute() ends the screen
        if (share.get() != collect.get())
            *listener = collect->listen(SceneEvent::TRIGGERED, [finish](Event&) { finish(); });
        for (const Button& button : {share, collect}) {
            button->setVisible(true);
            Qel::scheduler().tween(button.get(), {{"alpha", 1}}, {.seconds = 0.5});
        }
    };
    job->prepare(onPrepared, asked.extraJobs);
    return job;
}

std::string ExternalAPI::getApplink(const std::string& title, const std::string& picture,
                                    const std::string& description, const std::string& shareGift) {
    std::string path = picture;
    const std::string& root = ORVO::resourceManager().rootPath();
    // Cuts the resource root out of the picture's address, so the link carries only the path below
    // it: with the root "res/", "res/share/win.png" becomes "share/win.png".
    if (size_t at = path.find(root); at != path.npos && !root.empty()) path.erase(at, root.size());
    std::string link = Qel::snsData().url + "?previewImage=" + urlEncoded(path) +
                       "&invite_id=" + urlEncoded(Qel::userData().uid());
    if (!title.empty()) link += "&title=" + urlEncoded(title);
    if (!description.empty()) link += "&description=" + urlEncoded(description);
    if (!shareGift.empty()) link += "&share_gift=" + shareGift;
    return link;
}

void ExternalAPI::postDialog(const Post& post) {
    logLine(LogType::DEBUG, "Post Dialog : " + post.title);
    // Without support for sharing, onShared is not called.
    if (!_native.share->supported()) return;
    auto onDone = [onShared = post.onShared](const std::string& outcome) {
        logLine(LogType::DEBUG, "Share " + outcome);
        // Other outcomes are only logged, so whatever depends on a share happens after a completed
        // one.
        if (outcome == "completed" && onShared) onShared();
    };
    _native.share->share("", getApplink(post.title, post.picture, post.description, post.shareGift), onDone);
}

void ExternalAPI::uploadPhoto(const std::string& jpeg) {
    // The job is made only for its upload, so its Share can stay empty.
    make<UploadSnsPictureAndPostProcess>(Share())->uploadPhoto(jpeg);
}

// --- bridges

void ExternalAPI::logoutFacebook() {
    logLine(LogType::DEBUG, "logoutFacebook");
    _facebook->logoutFacebook();
}

void ExternalAPI::queryFriends() {
    // the device stays signed in to the social network if another player signs in to the game
    if (!Qel::isFacebookUser()) return;
    // The reply may come after this object is gone, hence the weak reference. Friends are passed
    // on as an event; a reply without "data" raises none.
    _facebook->api("/me/friends", "GET", {}, [weak = WeakRef<ExternalAPI>(this)](const Value& reply) {
        if (weak && reply.has("data")) weak->dispatch(ServiceEvent::QUERY_FACEBOOK_FRIENDS, reply["data"]);
    });
}

void ExternalAPI::initAd() { _adMob->initAd(); }
void ExternalAPI::showAdReward() { _adMob->showAdReward(); }

}
