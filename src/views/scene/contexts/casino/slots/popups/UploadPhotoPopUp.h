#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <string>

namespace dunmire {

class Image;

/// Shows a screenshot before it is uploaded.
class UploadPhotoPopUp : public PopUpCommand {
public:
    /// Dispatched on the application's bus when the popup has closed, or the screenshot has failed.
    static constexpr const char* COMPLETE = "uploadPhoto_onComplete";
    /// Lets a press on the button take a screenshot, on which the button is not visible.
    static void offer(DisplayObject& button);

    UploadPhotoPopUp();
    void setPhoto(std::string jpeg) { _photoBytes = std::move(jpeg); }
    const std::string& photo() const { return _photoBytes; }
    DisplayObject* closeButton() const { return find<DisplayObject>("closeButton"); }
    void complete() override;

protected:
    void onOpen() override;
    void onClose() override;

private:
    void showPhoto();
    void upload();

    std::string _photoBytes; ///< as JPEG
    Ref<Image> _photo;
};

}
