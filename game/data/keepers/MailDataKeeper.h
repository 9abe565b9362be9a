// The player's mail.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MailRecords.h"

namespace game {

class MailDataKeeper : public engine::Entity {
public:
    void CheckSyncMailList(); // asks the server, unless it has answered within three minutes
    void SetMailData(const std::vector<Mail>& mails);
    void UpdateMail(const std::vector<Mail>& mails); // those that are there
    void DeleteMail(const std::vector<std::string>& uuids);
    bool isKnown = false; // the server has told of it, even if there is none
    int changes = 0;      // that the server has answered: a list that was asked for before is out of date

    std::vector<Mail> GetAllMail() const; // the newest first
    const Mail* GetMail(const std::string& uuid) const;
    bool HasUnreadOrReward() const;

    // Read mails are told to the server together, when the player leaves them.
    void MarkMailRead(const std::string& uuid);
    const std::vector<std::string>& GetCacheReadMails() const { return readMails; }
    void ForgetReadMails(const std::vector<std::string>& told);

private:
    void OnGetMailList(EErrorCode code);

    std::map<std::string, Mail> mailbox;
    std::vector<std::string> readMails;
    double nextAt = 0; // when the server may be asked again, on the real-time clock
};

}
