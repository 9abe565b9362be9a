#include "game/data/keepers/MailDataKeeper.h"

#include "common/Find.h"
#include "engine/base/Clock.h"
#include "game/api/MailRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"

namespace game {

void MailDataKeeper::CheckSyncMailList() {
    constexpr double kSecondsAfterFailure = 10;
    if (engine::Clock::RealTime() < nextAt) return;
    nextAt = engine::Clock::RealTime() + kSecondsAfterFailure; // OnGetMailList puts it off after a success
    NetworkManager::GetMailRequest(engine::Guarded(this, &MailDataKeeper::OnGetMailList));
}

void MailDataKeeper::OnGetMailList(EErrorCode code, const std::string&) {
    constexpr double kSecondsKept = 180;
    if (code == EErrorCode::None)
        nextAt = engine::Clock::RealTime() + kSecondsKept;
    else
        GameLog::LogError("sync mail list error: " + NameOf(code));
}

void MailDataKeeper::SetMailData(const std::vector<Mail>& mails) {
    isKnown = true;
    mailbox.clear();
    for (const Mail& mail : mails) {
        Mail& kept = mailbox[mail.uuid];
        kept = mail;
        const bool wasRead = std::ranges::count(readMails, mail.uuid) > 0; // the server may not know it
        if (wasRead && kept.status == EMailStatus::Unread) kept.status = EMailStatus::Read;
    }
    SignalMgr::Raise<EGameEvent::SyncMailList>();
}

void MailDataKeeper::UpdateMail(const std::vector<Mail>& mails) {
    changes++;
    for (const Mail& mail : mails)
        if (Mail* known = FindIn(mailbox, mail.uuid)) *known = mail;
}

void MailDataKeeper::MarkMailsRewarded(const std::vector<std::string>& uuids) {
    changes++;
    for (const std::string& uuid : uuids)
        if (Mail* mail = FindIn(mailbox, uuid); mail && mail->CanGetReward())
            mail->status = EMailStatus::Reward;
}

void MailDataKeeper::DeleteMail(const std::vector<std::string>& uuids) {
    changes++;
    for (const std::string& uuid : uuids) mailbox.erase(uuid);
}

std::vector<Mail> MailDataKeeper::GetAllMail() const {
    std::vector<Mail> mails;
    for (auto& [uuid, mail] : mailbox) mails.push_back(mail);
    std::ranges::stable_sort(mails, std::greater(), &Mail::sendTime);
    return mails;
}

const Mail* MailDataKeeper::GetMail(const std::string& uuid) const { return FindIn(mailbox, uuid); }

bool MailDataKeeper::HasUnreadOrReward() const {
    return std::ranges::any_of(mailbox, [](auto& entry) { return entry.second.IsWaiting(); });
}

void MailDataKeeper::MarkMailRead(const std::string& uuid) {
    Mail* mail = FindIn(mailbox, uuid);
    if (!mail || mail->status != EMailStatus::Unread) return;
    mail->status = EMailStatus::Read;
    readMails.push_back(uuid);
}

void MailDataKeeper::ForgetReadMails(const std::vector<std::string>& told) {
    changes++;
    std::erase_if(readMails, [&](const std::string& uuid) { return std::ranges::count(told, uuid) > 0; });
}

}
