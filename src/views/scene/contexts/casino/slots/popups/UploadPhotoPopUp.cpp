/*
 * Shows the JPEG given to setPhoto() and hands it to the external API if the player agrees.
 * Decoding and the binding of the buttons wait until the frame after onOpen(). Both buttons lead
 * to complete(), and onClose() then frees the picture and announces COMPLETE on the event bus.
 */
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "definition/CommandName.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/Picture.h"
#include "scene/Shapes.h"

namespace dunmire {

UploadPhotoPopUp::UploadPhotoPopUp() : PopUpCommand("ui_pop_common", "up_photo_pop_ui") {}

void UploadPhotoPopUp::onOpen() {
    PopUpCommand::onOpen();
    // in the next frame, because decoding takes a moment and the popup should be visible by then
    shown.after(0, [this] {
        showPhoto();
        Qel::addNativeMouseEvent(&part("uploadButton"), [this] { upload(); });
        shown.on(part("closeButton"), SceneEvent::TRIGGERED, [this](Event&) {
            Qel::soundManager().play(SoundName::CLICK);
            complete();
        });
    });
}

void UploadPhotoPopUp::showPhoto() {
    constexpr float HEIGHT = 290, MIDDLE = 480, TOP = 175;
    auto picture = Picture::decode(_photoBytes);
    // The popup stays open without a picture, and its buttons are still bound.
    if (!picture) return logError("The photo could not be read: " + picture.error());
    _photo = make<Image>((*picture)->texture());
    _photo->setTouchable(false);
    // Scales to a fixed height and keeps the proportions: 580 pixels get a scale of 0.5.
    _photo->setScale(HEIGHT / _photo->height());
    const auto top = float(Qel::getData("ui_pop_common")["uploadphoto"].get<double>("y"));
    // A y of 0 in the layout data counts as not set and gives way to TOP.
    _photo->setPosition(MIDDLE - _photo->width() / 2, top != 0 ? top : TOP);
    root()->add(_photo);
}

void UploadPhotoPopUp::upload() {
    Qel::externalAPI().uploadPhoto(_photoBytes);
    complete();
}

void UploadPhotoPopUp::offer(DisplayObject& button) {
    Qel::addNativeMouseEvent(&button, [button = WeakRef<DisplayObject>(&button)] {
        if (!button) return;
        // Removed first, so that one press takes one screenshot.
        Qel::removeNativeMouseEvent(button.get());
        button->setVisible(false);
        Console::callCommand(CommandName::UPLOAD_PHOTO);
    });
}

void UploadPhotoPopUp::complete() {
    Qel::removeNativeMouseEvent(&part("uploadButton"));
    // Also cancels the step deferred by onOpen(), which would otherwise bind the upload button
    // again after its removal.
    shown.end();
    PopUpCommand::complete();
}

void UploadPhotoPopUp::onClose() {
    Qel::removeNativeMouseEvent(&part("uploadButton"));
    if (auto photo = std::exchange(_photo, {})) {
        // The texture was made for this popup from the decoded photo, so it is released along with
        // the image.
        photo->texture()->dispose();
        photo->dispose();
    }
    _photoBytes.clear();
    // Comes last, when the photo has been released.
    Qel::eventBus().dispatch(COMPLETE);
}

}
