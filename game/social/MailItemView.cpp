#include "game/social/MailItemView.h"

#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/Times.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_COMPONENT(MailItemView)

void MailItemView::SetData(const Mail& mail) {
    uuid = mail.uuid;
    isUnread = mail.status == EMailStatus::Unread;
    engine::ApplyStyle(Owner(), isUnread ? "mail-unread" : "mail-read");
    title->SetText(mail.title);
    // What another server sends is its word and not the makers': it lacks their seal, and the row names the
    // server.
    const std::string sent = Util::GetUnixDateString(mail.sendTime), stranger = Session::Stranger();
    if (isUnread && !stranger.empty()) envelope->SetSprite("mail-unsealed");
    date->SetText(stranger.empty() ? sent : engine::Concat(sent, "\u00a0· ", stranger));
    dot->SetActive(mail.IsWaiting());
    gift->SetActive(mail.CanGetReward());
    more->SetActive(!mail.CanGetReward());
}

void MailItemView::OnClickMail() {
    if (isUnread) Module<MailDataKeeper>::Instance()->MarkMailRead(uuid);
    UIManager::Instance().ShowPopupWindow(EWindow::MailInfo, ShowOption::Data(uuid));
}

}
