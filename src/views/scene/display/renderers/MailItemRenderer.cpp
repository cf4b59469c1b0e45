/*
 * Fills a mailbox row from the letter that its item holds: commitData gives the picture to
 * showPortrait and takes the words from textOf. An item without a letter leaves the row as it is.
 * Letters of the system set a source on the layout's loader, while a sender's picture takes the
 * loader's place.
 */
#include "views/scene/display/renderers/MailItemRenderer.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "datas/MailData.h"
#include "datas/VipData.h"
#include "definition/MailType.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/scene/Assets.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"

namespace dunmire {

MailData* MailItemRenderer::mail() const { return data().handle<MailData>(); }

std::string MailItemRenderer::textOf(const MailData& mail) {
    // A NaN reward compares as unequal to 0, so it must be ruled out separately.
    const bool hasReward = !std::isnan(mail.reward) && mail.reward != 0;
    if (hasReward && mail.type == MailType::SENT_COINS) {
        // The letter's reward only tells that there is a gift; the amount is the row's reward
        // times the VIP factor, so 1000 and 1.5 give 1500.
        const double gift = Qel::getDataRow("sns", "201").get<double>("reward") * Qel::vipData().snsGift();
        return Qel::getStringAndCombine(9, {NumberUtil::toCurrency(gift)});
    }
    if (hasReward && mail.type == MailType::BACK_COINS) return Qel::getString(10);
    return mail.msg;
}

void MailItemRenderer::commitData() {
    const MailData* mail = this->mail();
    if (!mail) return;
    showPortrait(*mail);
    if (auto* text = child<TextField>("msgText")) {
        text->setText(textOf(*mail));
        Qel::setTextFieldHtmlString(*text);
    }
}

void MailItemRenderer::showPortrait(const MailData& mail) {
    Ref<kit::ImageLoader> portrait(child<kit::ImageLoader>("portrait"));
    if (!portrait) return;
    if (mail.from == MailType::SYSTEM) {
        Ref<Texture> picture = Assets::findTexture("mail_ui::gift");
        if (!picture) picture = Assets::findTexture("mail_ui::icon");
        if (picture) portrait->setSource(picture);
        return;
    }
    Ref<DisplayObject> face = Qel::externalAPI().queryUserPicture(mail.fromUID, int(portrait->width()));
    face->setPosition(portrait->x(), portrait->y());
    face->setName(portrait->name());
    // The loader is disposed of only afterwards, since its index gives the new picture its depth.
    insert(size_t(indexOf(portrait.get())), face);
    portrait->dispose();
}

const Class& MailItemRenderer::staticType() {
    static const Class type("views.scene.display.renderers.MailItemRenderer",
                            &DefaultListItemRenderer::staticType());
    return type;
}

}
