#pragma once
#include "kit/controls/DefaultListItemRenderer.h"

namespace dunmire {

class MailData;

/// A letter in the mailbox. Its layout brings the children "portrait", "msgText" and "okButton".
class MailItemRenderer : public kit::DefaultListItemRenderer {
public:
    kit::Button* okButton() const { return child<kit::Button>("okButton"); }
    MailData* mail() const;
    /// The letter's text; for gifts of friends it includes their value.
    static std::string textOf(const MailData& mail);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void commitData() override;

private:
    void showPortrait(const MailData& mail);
};

}
