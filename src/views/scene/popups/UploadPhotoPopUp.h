#pragma once
#include "orvo/scene/ui/PopUpCommand.h"

#include <string>

namespace dunmire {

/// Shows a picture of the screen before it is sent.
class UploadPhotoPopUp : public PopUpCommand {
public:
    UploadPhotoPopUp() : PopUpCommand("ui_pop_common", "upload_photo") {}
    void setPhoto(std::string jpeg) { _photo = std::move(jpeg); }
    const std::string& photo() const { return _photo; }

private:
    std::string _photo;
};

}
