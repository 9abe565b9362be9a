#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Visit.h"

namespace game::server {

struct Mailbox {
    static constexpr const char* kTopic = "mail";
    std::vector<Mail> mails;
    int lastId = 0;
    FIELDS(mails, lastId)
};

// It gets its id and its times here; unread for a month, it is gone.
void SendMail(Visit& visit, PlayerId player, Mail mail);

}
