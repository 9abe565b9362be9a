/*
 * Fetches, reads, collects and deletes mail, and has MailDataKeeper follow each answer. The
 * keeper's change counter guards the list: GetMailRequest remembers it at sending and drops an
 * answer that a change has overtaken.
 */
#include "game/api/MailRoutes.h"

#include "common/records/MailRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* GetMailRequest(Callback<> callback) {
    return SendRequest<std::vector<Mail>>(
        Casual("InboxList"), RequestPlayer{},
        [before = Module<MailDataKeeper>::Instance()->changes](const std::vector<Mail>& mails) {
            MailDataKeeper& keeper = *Module<MailDataKeeper>::Instance();
            // Say the counter was 7 at sending and is 8 now: the list may still contain a letter
            // deleted since, and storing it would bring that back.
            if (keeper.changes == before)
                keeper.SetMailData(mails);
            else
                GetMailRequest({}); // something was taken or deleted meanwhile; windows hear of SyncMailList
        },
        callback);
}

IRequest* ReadMailRequest(const std::vector<std::string>& uuids, Callback<> callback) {
    // The uuids are copied into the handler, because the caller's list may be gone when the answer
    // comes.
    return SendRequest<EmptyResponse>(
        Told("InboxReadEmail"), game::ReadMailRequest{.readMails = uuids},
        [uuids] { Module<MailDataKeeper>::Instance()->ForgetReadMails(uuids); }, callback);
}

IRequest* GetMailRewardRequest(const std::vector<std::string>& uuids,
                               Callback<std::vector<RewardItem>> callback) {
    return SendRequest<MailRewardResponse>(
        "InboxReceiveEmail", game::GetMailRewardRequest{.rewardMails = uuids},
        [](const MailRewardResponse& reply) {
            // The letters are updated along with the reward, so that they no longer offer what the
            // player has received.
            Module<MailDataKeeper>::Instance()->UpdateMail(reply.rewardMail);
            Player().GetRewardItem(reply.rewardItem);
        },
        callback, &MailRewardResponse::rewardItem);
}

IRequest* DeleteMailRequest(const std::vector<std::string>& uuids, Callback<> callback) {
    return SendRequest<EmptyResponse>(
        Casual("InboxDeleteEmail"), game::DeleteMailRequest{.deleteMails = uuids},
        [uuids] { Module<MailDataKeeper>::Instance()->DeleteMail(uuids); }, callback);
}

}
