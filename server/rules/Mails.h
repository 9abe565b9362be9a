#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Visit.h"

namespace game::server {

struct KeptMail : Mail {
    int letter = -1; // a Letter, put into words whenever it is read
    std::string name;
    DERIVED_FIELDS(Mail, letter, name)
};

struct Mailbox {
    static constexpr const char* kTopic = "mail";
    std::vector<KeptMail> mails;
    int lastId = 0, lastToAll = 0;
    FIELDS(mails, lastId, lastToAll)
};

// It gets its id and its times here; after a month it is gone.
void SendMail(Visit& visit, PlayerId player, Mail mail);

// What the server itself writes, in the language that the player has when reading it. `name` is that of
// somebody else.
enum class Letter {
    Welcome,
    Gifts,
    NewFriend,
    GuestCame,
    Season,
    SeasonResult,
    SeasonPass,
    LeftMatch,
    LeftBet,
    LeftCup
};
void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name = "");

// To everybody, those included who begin within its month; once, however often it is given.
void SendToAll(Store& store, const Mail& mail);

}
