#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <string>

namespace dunmire {

class Image;

/// Shows a screenshot before it is uploaded.
class UploadPhotoPopUp : public PopUpCommand {
public:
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
