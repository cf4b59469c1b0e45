#pragma once
#include "base/Event.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

class DisplayObject;

/// A share in two steps: its picture and token are prepared while the celebration plays, then it is sent.
/// The preparation always ends, whatever the server or the network says: celebrations show their buttons
/// when it does.
class IProcess : public Object {
public:
    virtual void finishPrepareJob(int count = 1) = 0;
    virtual void prepare(std::function<void()> callback, int extraJobs = 0) = 0;
    virtual bool isReady() const = 0;
    virtual bool execute(std::function<void()> callback) = 0;
    virtual void dispose() = 0;
};

/// The device's services for the game: social network, sign-in, store, adverts, sharing; and the names and
/// pictures of other players.
class ExternalAPI : public EventDispatcher {
public:
    ExternalAPI();
    ~ExternalAPI() override;

    void exitApp();

    // --- names and pictures; what is not known yet is put in when it arrives
    using ShowName = std::function<void(const std::string& name)>;
    void queryUserName(const std::string& uid, Object* owner, ShowName show);
    void setUserName(const Value& reply);
    Ref<DisplayObject> queryUserPicture(const std::string& uid, int size = 128);
    Ref<DisplayObject> queryUserPictureByUrl(const std::string& url, int size = 128);
    void setUserIcon(const Value& reply);
    void clearProfileCache(const std::string& uid);

    // --- sharing
    struct SnsShare {
        int snsId = 0;
        std::string winString = {};
        DisplayObject* shareButton = nullptr; ///< both are hidden until the share is prepared
        DisplayObject* collectButton = nullptr;
        std::function<void()> onPrepared = {}, onComplete = {};
        int extraJobs = 0;
    };
    Ref<IProcess> createSnsShare(SnsShare share);
    Ref<IProcess> createShare(int type, const std::string& title, const std::string& picture,
                              const std::string& description, const std::string& number);
    void postDialog(const std::string& title, const std::string& picture, const std::string& description,
                    const std::string& shareGift = {});
    std::string getApplink(const std::string& title, const std::string& picture,
                           const std::string& description = {}, const std::string& shareGift = {});
    void uploadPhoto(const std::string& jpeg);

    // --- social network, sign-in, adverts, store: the bridges of the device
    struct SocialLogin {
        int error = 0; ///< 0, 4 cancelled, 5 failed
    };
    void loginFacebook(std::function<void(SocialLogin)> callback);
    void logoutFacebook();
    std::string accessToken() const;
    struct SocialProfile {
        std::string name, id, picture;
    };
    const SocialProfile& response() const;
    void setUserId(const std::string& uid);
    void queryFriends();
    void showInvite(const std::string& title, const std::string& message);
    void logFBEvent(const std::string& name, double value = 0, const std::string& contentId = {});
    void logFBAppPurchaseEvent(double amount, const std::string& currency, const std::string& contentId);
    void logFBLevelEvent(int level);
    class FirebaseAuthBridge& firebaseAuth();
    class InAppBillingService& inAppPurchase();
    void initAd();
    void showAdReward();

private:
    struct State;
    std::unique_ptr<State> _state;
};

}
