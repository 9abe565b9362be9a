// The player's mail, as the server last told it.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MailRecords.h"

namespace game {

class MailDataKeeper : public engine::Entity {
public:
    void CheckSyncMailList(); // asks the server, unless it has answered within the last three minutes
    void SetMailData(const std::vector<Mail>& mails);
    void UpdateMail(const std::vector<Mail>& mails);               // unknown ones are ignored
    void MarkMailsRewarded(const std::vector<std::string>& uuids); // those that had a reward to take
    void DeleteMail(const std::vector<std::string>& uuids);
    bool isKnown = false; // the server has told of the mail, even if there is none
    int changes = 0;      // so far: a list that was asked for before the last one is out of date

    std::vector<Mail> GetAllMail() const; // the newest first
    const Mail* GetMail(const std::string& uuid) const;
    bool HasUnreadOrReward() const;

    // Which mails the player has read is kept here, and told to the server when they leave their mail.
    void MarkMailRead(const std::string& uuid);
    void MarkMailsRead(const std::vector<std::string>& uuids) {
        for (const std::string& uuid : uuids) MarkMailRead(uuid);
    }
    const std::vector<std::string>& GetCacheReadMails() const { return readMails; }
    void ForgetReadMails(const std::vector<std::string>& told);

private:
    void OnGetMailList(EErrorCode code, const std::string& info);

    std::map<std::string, Mail> mailbox; // by uuid
    std::vector<std::string> readMails;  // uuids
    double nextAt = 0;                   // when the server may be asked again, on the real-time clock
};

}
