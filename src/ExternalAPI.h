#pragma once
#include "base/Event.h"
#include "bridges/FacebookBridge.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace dunmire {

class AdMobBridge;
class DisplayObject;
class FirebaseAuthBridge;
class InAppBillingService;
struct NativeServices;

namespace kit {
class ImageLoader;
}

/// A share in two steps: prepare() gets picture and gift token while the celebration plays, execute() shares
/// them. The preparation ends in any case, also if the server or the network fails, because the celebration
/// shows its buttons then.
class IProcess : public Object {
public:
    virtual void finishPrepareJob(int count = 1) = 0;
    /// Calls back after its own job and `extraJobs` further jobs, each reported by finishPrepareJob().
    virtual void prepare(std::function<void()> callback, int extraJobs = 0) = 0;
    virtual bool isReady() const = 0; ///< true if there is a picture to share
    virtual bool execute(std::function<void()> callback) = 0;
    virtual void dispose() = 0;
};

/// The game's access to the device's services (social network, sign-in, store, adverts, sharing) and to the
/// names and pictures of other players.
class ExternalAPI : public EventDispatcher {
public:
    explicit ExternalAPI(NativeServices& native);
    ~ExternalAPI() override;

    void exitApp();

    // --- names and pictures; unknown ones are requested, and shown when they arrive
    using ShowName = std::function<void(const std::string& name)>;
    /// Calls `show` with "..." and again with the player's name when it is known, unless the owner has been
    /// disposed. The server is asked once for each player. `syncCall` false sends no request, because the
    /// caller's own request brings the names.
    void queryUserName(const std::string& uid, Object* owner, ShowName show, bool syncCall = true);
    void setUserName(const Value& reply);
    Ref<DisplayObject> queryUserPicture(const std::string& uid, int size = 128);
    Ref<DisplayObject> queryUserPictureByUrl(const std::string& url, int size = 128);
    void setUserIcon(const Value& reply);
    Ref<DisplayObject> getPictureAndSetName(const std::string& uid, Object* owner, ShowName show,
                                            int pictureSize = 128);
    void clearProfileCache(const std::string& uid);
    /// Ends the session. Names that the server has not sent are requested again later.
    void reset();

    // --- sharing
    struct SnsShare {
        int snsId = 0; ///< see SNSId
        std::string winString = {};
        DisplayObject* shareButton = nullptr; ///< both buttons are hidden until the share is prepared
        DisplayObject* collectButton = nullptr;
        std::function<void()> onPrepared = {}, onComplete = {};
        int extraJobs = 0;
    };
    Ref<IProcess> createSnsShare(const SnsShare& share);
    struct Share {
        int type = 0; ///< see SNSId; 0 for a photo alone
        std::string title = {}, picture = {}, description = {}, number = {};
    };
    Ref<IProcess> createShare(const Share& share);
    struct Post {
        std::string title = {}, picture = {}, description = {}, shareGift = {};
        std::function<void()> onShared = {}; ///< not called if the player cancels
    };
    void postDialog(const Post& post); ///< opens the device's share dialog with a link into the game
    std::string getApplink(const std::string& title, const std::string& picture,
                           const std::string& description = {}, const std::string& shareGift = {});
    void uploadPhoto(const std::string& jpeg);

    // --- social network, sign-in, adverts, store: the bridges of the device
    /// The result is 0 on success, 4 if cancelled, 5 if failed.
    void loginFacebook(std::function<void(int error)> callback) {
        _facebook->loginFacebook(std::move(callback));
    }
    void logoutFacebook();
    std::string accessToken() const { return _facebook->accessToken(); }
    const FacebookResponseObject& response() const { return _facebook->response(); }
    void setUserId(const std::string& uid) { _facebook->setUserId(uid); }
    void queryFriends(); ///< dispatches "query_facebook_friends" with their list
    void showInvite() { _facebook->inviteDialog(); }
    static std::string getGraphAPI(const std::string& path) { return FacebookBridge::getGraphAPI(path); }
    void logFBEvent(const std::string& name, double value = 0, const std::string& contentId = {}) {
        _facebook->logEvent(name, value, contentId);
    }
    void logFBAppPurchaseEvent(double amount, const std::string& currency, const std::string& contentId) {
        _facebook->logAppPurchaseEvent(amount, currency, contentId);
    }
    void logFBLevelEvent(int level) { _facebook->logLevelEvent(level); }
    FirebaseAuthBridge& firebaseAuth() { return *_firebaseAuth; }
    InAppBillingService& inAppPurchase() { return *_inAppPurchase; }
    void initAd();
    void showAdReward(); ///< shows a video and credits coins for it

private:
    struct NameWaiter {
        WeakRef<Object> owner;
        ShowName show;
    };
    static void showPicture(kit::ImageLoader& view, const std::string& address);

    NativeServices& _native;
    Ref<FacebookBridge> _facebook;
    Ref<InAppBillingService> _inAppPurchase;
    Ref<FirebaseAuthBridge> _firebaseAuth;
    Ref<AdMobBridge> _adMob;

    std::map<std::string, std::string> _nameCached; ///< by player id; empty while the request is under way
    std::map<std::string, std::vector<NameWaiter>> _nameText;
    std::map<std::string, std::string> _pictureCache; ///< addresses by player id
    std::map<std::string, std::vector<WeakRef<kit::ImageLoader>>> _userImageLoaders;
};

}
