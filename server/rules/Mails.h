#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Visit.h"

namespace game::server {

struct KeptMail : Mail {
    int letter = -1; // a Letter, whose text is made when it is read
    std::string name;
    DERIVED_FIELDS(Mail, letter, name)
};

struct Mailbox {
    static constexpr const char* kTopic = "mail";
    std::vector<KeptMail> mails;
    int lastId = 0, lastToAll = 0;
    FIELDS(mails, lastId, lastToAll)
};

// Sets the mail's id and times. It is deleted after a month, but not before what it encloses is taken.
void SendMail(Visit& visit, PlayerId player, Mail mail);

// Mails that the server itself writes, in the language that the player has when reading it. `name`: another
// player, who is mentioned in it. They are saved by number, so new ones come last.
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
    LeftCup,
    SetBack,
    BegunAnew,
    LeftCards,
    ClubAccepted,
    ClubRemoved,
    ClubPresident,
    ClubReward,
    WonAway,
    BroughtBack,
    LetOthersWait,
    FarAhead,
    FarAheadInStakes,
    MetEnough,
    Max
};
const std::string& ContentOf(const Visit& visit, Letter letter, std::string_view language);
void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name = "",
                const std::vector<RewardItem>& given = {}); // what the player has got already
void TakeBackLetters(Visit& visit, Letter letter);          // the caller's: what it says is over

// Why players couldn't take what it encloses; empty when they can.
std::string FaultOf(Store& store, const Mail& mail);
// Sends a mail to all players, and to those who sign up within a month. The same mail is sent only once.
// Throws if it has a fault.
void SendToAll(Store& store, const Mail& mail);

}
