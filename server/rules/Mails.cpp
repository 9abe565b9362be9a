#include "server/rules/Mails.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr std::size_t kMostMails = 100;

bool Has(const std::vector<std::string>& ids, const Mail& mail) {
    return std::ranges::find(ids, mail.uuid) != ids.end();
}

std::vector<Mail>& MyMails(Visit& visit) {
    auto& mails = visit.Mine<Mailbox>().mails;
    std::erase_if(mails, [&](const Mail& mail) { return mail.expireTime <= visit.now; });
    return mails;
}

ServerMsg<std::vector<Mail>> List(Visit& visit, const RequestPlayer&) { return {.data = MyMails(visit)}; }

ServerMsg<EmptyResponse> Read(Visit& visit, const ReadMailRequest& request) {
    for (Mail& mail : MyMails(visit))
        if (mail.status == EMailStatus::Unread && Has(request.readMails, mail))
            mail.status = EMailStatus::Read;
    return {.data = EmptyResponse{}};
}

ServerMsg<EmptyResponse> Delete(Visit& visit, const DeleteMailRequest& request) {
    std::erase_if(MyMails(visit), [&](const Mail& mail) { return Has(request.deleteMails, mail); });
    return {.data = EmptyResponse{}};
}

ServerMsg<MailRewardResponse> TakeRewards(Visit& visit, const GetMailRewardRequest& request) {
    MailRewardResponse taken;
    for (Mail& mail : MyMails(visit)) {
        if (!mail.CanGetReward() || !Has(request.rewardMails, mail)) continue;
        for (const Item& item : mail.reward)
            if (auto reward = Give(visit, item.type, item.id, item.num)) taken.rewardItem.push_back(*reward);
        mail.status = EMailStatus::Reward;
        taken.rewardMail.push_back(mail);
    }
    return {.data = std::move(taken)};
}

}

void SendMail(Visit& visit, PlayerId player, Mail mail) {
    Mailbox& mailbox = visit.Of<Mailbox>(player);
    mail.uuid = std::to_string(++mailbox.lastId);
    mail.sendTime = visit.now;
    mail.expireTime = visit.now + 30 * kDay;
    if (mailbox.mails.size() == kMostMails) mailbox.mails.erase(mailbox.mails.begin());
    mailbox.mails.push_back(std::move(mail));
}

Routes MailRoutes() {
    static constexpr Route routes[] = {
        {"InboxList", Kind::Asks, Follow<List>},
        {"InboxReadEmail", Kind::Changes, Follow<Read>},
        {"InboxDeleteEmail", Kind::Changes, Follow<Delete>},
        {"InboxReceiveEmail", Kind::Changes, Follow<TakeRewards>},
    };
    return routes;
}

}
