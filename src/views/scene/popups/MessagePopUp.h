#pragma once
#include "orvo/scene/ui/PopUpCommand.h"
#include "scene/Text.h"

#include <functional>
#include <string>

namespace dunmire {

namespace kit {
class Button;
}

/// A message with an OK button, and a picture if there is one. Its argument is the text.
class MessagePopUp : public PopUpCommand {
public:
    /// "1" for short texts, "2" for long ones, "3" for a picture with a text.
    explicit MessagePopUp(const std::string& type = "1");
    /// Whether the layouts of messages are loaded.
    static bool exists(int type = 1);

    bool isOK() const { return _isOK; } ///< true if the popup was closed with the OK button
    void setButtonText(std::string label) { _label = std::move(label); }
    void setImage(Ref<DisplayObject> image) { _image = std::move(image); }
    void setVAlign(const std::string& value = "top") { _vAlign = value; }
    void setHAlign(const std::string& value = "left") { _hAlign = value; }

    kit::Button* okButton() const;
    DisplayObject* closeButton() const { return find<DisplayObject>("closeButton"); }
    TextField* msgText() const { return find<TextField>("msgText"); }

protected:
    void onOpen() override;
    void dispose() override;

private:
    void okButton_onTriggered();
    void close();

    std::string _label, _vAlign = "top", _hAlign = "left";
    Ref<DisplayObject> _image;
    bool _isOK = false;
};

/// A message about an error after which the game can't go on: the caller must end the program when the popup is
/// completed. Automatic play never closes it.
class RefreshMessagePopUp : public MessagePopUp {
public:
    explicit RefreshMessagePopUp(const std::string& type = "1");
    void test(std::function<void()>) override {}
};

/// A question with yes and no. Its argument is the text.
class QuestionMessagePopUp : public PopUpCommand {
public:
    QuestionMessagePopUp();
    void setYesFunction(std::function<void()> yes) { _yes = std::move(yes); }
    void setNoFunction(std::function<void()> no) { _no = std::move(no); }

    kit::Button* yesButton() const;
    DisplayObject* noButton() const { return find<DisplayObject>("noButton"); }
    TextField* msgText() const { return find<TextField>("msgText"); }
    void complete() override;

protected:
    void onOpen() override;

private:
    void yesButton_onTriggered();
    void noButton_onTriggered();
    std::function<void()> _yes, _no;
};

}
