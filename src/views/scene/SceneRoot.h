#pragma once
#include "SNSData.h"
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <functional>
#include <string>

namespace dunmire {

class Celebrations;
class ProgressBar;
class ResourceLoader;
class RootCommands;
class Service;
class ServiceEvent;
struct ProgressEvent;

/// The root of all that is shown. It leads the game from the first frame to the login: may this version play,
/// the first bundle behind a progress bar, then the choice of the login. It lives as long as the game.
class SceneRoot : public Sprite {
public:
    SceneRoot();
    ~SceneRoot() override;
    /// To be called when this object is on the stage.
    void start();

    void fitScreen();
    static Value defaultFonts(); ///< fonts of the first bundle
    void checkServerStatus();

    // These redeem the gifts of one kind that wait in SNSData, and call back when the player has seen them.
    void showFanGift(std::function<void()> onComplete = {});
    void showShareGift(std::function<void()> onComplete = {});
    void showNotificationGift(std::function<void()> onComplete = {});

private:
    void initialize();
    void confirmExitApp();
    void net_onError_Alert();
    void conn_onReplaced();
    bool endWithAlert(const char* title, const char* text);
    void service_onServerStatus(ServiceEvent& event);
    void bus_onUserName(Event& event);
    void bus_onUserIcon(Event& event);

    void preload();
    void preloader_onProgress(ProgressEvent& event);
    void preloader_onError();
    void preloader_onComplete();
    void endPreload();
    void selectLogin();

    template <typename GiftService>
    void redeem(GiftService& service, SNSData::Tokens SNSData::* kind, std::function<void()> onComplete);
    void await(Service& service, std::function<void()> onComplete);
    Script goOnAnyway(std::function<void()> goOn);

    Ref<ResourceLoader> _preloader;
    Ref<ProgressBar> _progress;
    Ref<RootCommands> _commands;
    Ref<Celebrations> _celebrations;
    bool _connectionAlert = false; ///< an alert that ends the game is open
    Scope _alive;
};

}
