// Mails in players' boxes. Some are letters that the server itself writes when something has happened, others
// come from the makers to all players. Each may enclose a reward.
#pragma once
#include "common/records/MailRecords.h"
#include "server/store/Visit.h"

namespace game::server {

struct KeptMail : Mail {
    int letter = -1;  // a Letter, whose text is made when it is read; -1: the text is in the mail
    std::string name; // that a letter mentions
    DERIVED_FIELDS(Mail, letter, name)
};

struct Mailbox {
    static constexpr const char* kTopic = "mail";
    std::vector<KeptMail> mails;
    int lastId = 0;
    int lastToAll = 0; // number of the last mail to all players that was put here
    FIELDS(mails, lastId, lastToAll)
};

// Sets the mail's id and times. It is deleted after a month, but not before what it encloses is taken.
void SendMail(Visit& visit, PlayerId player, Mail mail);

// ---- letters

// They are saved by number, so new ones come last.
enum class Letter {
    Welcome,       // to new players, with some coins
    Gifts,         // friends have sent some
    NewFriend,     // somebody has accepted the player as a friend
    GuestCame,     // somebody has entered the player's invitation code
    Season,        // a new one has begun
    SeasonResult,  // the place in the last one
    SeasonPass,    // rewards of the last pass that weren't taken
    LeftMatch,     // lost by closing the game
    LeftBet,       // likewise, with a stake
    LeftCup,       // likewise, in a tournament
    SetBack,       // the server had to go back to an earlier state of its data
    BegunAnew,     // it has lost all data
    LeftCards,     // what was under the reward cards that the player has left closed
    ClubAccepted,  // the player is a member now
    ClubRemoved,   // and isn't any more
    ClubPresident, // the player leads the club now
    ClubReward,    // rewards for the club's earlier seasons that weren't taken
    WonAway,       // a match that went on without the player, and was won
    BroughtBack,   // the data that were lost are there again
    // Why the player meets computers for a while:
    LetOthersWait,    // after leaving matches
    FarAhead,         // after many victories over people
    FarAheadInStakes, // likewise, for matches with a stake
    MetEnough,        // two players have met too often
    Max
};
const std::string& ContentOf(const Visit& visit, Letter letter, std::string_view language);
// Players read a letter in the language that they have then. It may take the place of older ones of its kind.
// `name`: another player, or a number, that it mentions. `given`: what the player has got already.
void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name = "",
                const std::vector<RewardItem>& given = {});
void TakeBackLetters(Visit& visit, Letter letter); // the caller's: what they say is over

// ---- mails to all players

// Why players couldn't take what the mail encloses; empty when they can.
std::string FaultOf(Store& store, const Mail& mail);
// Sends a mail to all players, and to those who sign up within a month; each once. Throws if it is faulty.
void SendToAll(Store& store, const Mail& mail);

}
