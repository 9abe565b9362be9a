#include "server/rules/Mails.h"

#include "common/records/Envelopes.h"
#include "common/records/ServerLine.h"
#include "common/rules/GuestNames.h"
#include "common/rules/ItemList.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/text/Markup.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct LetterTerms {
    Letter letter;
    const char *title, *content; // terms in the game's sheet of texts
};
constexpr LetterTerms kLetters[] = {
    {Letter::Welcome, "letter_welcome", "letter_welcome_text"},
    {Letter::Gifts, "letter_gifts", "letter_gifts_text"},
    {Letter::NewFriend, "letter_new_friend", "letter_new_friend_text"},
    {Letter::GuestCame, "letter_guest_came", "letter_guest_came_text"},
    {Letter::Season, "letter_season", "letter_season_text"},
    {Letter::SeasonResult, "letter_season_result", "letter_season_result_text"},
    {Letter::SeasonPass, "letter_season_pass", "letter_season_pass_text"},
    {Letter::LeftMatch, "letter_left_match", "letter_left_match_text"},
    {Letter::LeftBet, "letter_left_bet", "letter_left_bet_text"},
    {Letter::LeftCup, "letter_left_cup", "letter_left_cup_text"},
    {Letter::SetBack, "letter_set_back", "letter_set_back_text"},
    {Letter::BegunAnew, "letter_begun_anew", "letter_begun_anew_text"},
    {Letter::LeftCards, "letter_left_cards", "letter_left_cards_text"},
    {Letter::ClubAccepted, "letter_club_in", "letter_club_in_text"},
    {Letter::ClubRemoved, "letter_club_out", "letter_club_out_text"},
    {Letter::ClubPresident, "letter_club_president", "letter_club_president_text"},
    {Letter::ClubReward, "letter_club_reward", "letter_club_reward_text"},
    {Letter::WonAway, "letter_won_away", "letter_won_away_text"},
    {Letter::BroughtBack, "letter_brought_back", "letter_brought_back_text"},
    {Letter::LetOthersWait, "letter_computers", "letter_let_wait_text"},
    {Letter::FarAhead, "letter_computers", "letter_ahead_text"},
    {Letter::FarAheadInStakes, "letter_computers", "letter_ahead_stakes_text"},
    {Letter::MetEnough, "letter_met_enough", "letter_met_enough_text"},
};
constexpr bool AreInOrder() {
    for (std::size_t i = 0; i < std::size(kLetters); i++)
        if (kLetters[i].letter != Letter(i)) return false;
    return std::size(kLetters) == std::size_t(Letter::Max);
}
static_assert(AreInOrder());

const LetterTerms& TermsOf(Letter letter) { return kLetters[std::size_t(letter)]; }

// The mail as the caller reads it: letters get their text.
Mail InWords(Visit& visit, const KeptMail& kept) {
    Mail mail = kept;
    const bool isLetter = kept.letter >= 0 && kept.letter < int(Letter::Max);
    if (!isLetter) return mail;
    const LetterTerms& terms = TermsOf(Letter(kept.letter));
    const std::string& language = visit.Mine<Profile>().language;
    const std::string name = GuestIn(visit.tables.Text("guest", language), kept.name);
    mail.title = engine::Format(visit.tables.Text(terms.title, language), name);
    mail.content = engine::Format(visit.tables.Text(terms.content, language), engine::EscapeMarkup(name));
    return mail;
}

std::vector<Item> Listed(const std::vector<RewardItem>& given) {
    const auto typeOf = [](ERewardItemType type) {
        if (type == ERewardItemType::Coin) return EItemType::Coin;
        if (type == ERewardItemType::Cash) return EItemType::Cash;
        if (type == ERewardItemType::Equip) return EItemType::Equip;
        return type == ERewardItemType::Material ? EItemType::Material : EItemType::Fragment;
    };
    std::vector<Item> items;
    for (const RewardItem& each : given) AddTo(items, {each.itemId, typeOf(each.type), each.num});
    return items;
}

// ---- mailboxes

constexpr std::int64_t kSecondsKept = 30 * kDay; // longer when something is enclosed

void PutInto(Visit& visit, PlayerId player, KeptMail mail) {
    constexpr std::size_t kMostMails = 100; // beyond them, one that encloses nothing makes way
    Mailbox& mailbox = visit.Of<Mailbox>(player);
    mailbox.lastId++;
    mail.uuid = std::to_string(mailbox.lastId);
    mail.sendTime = visit.now;
    mail.expireTime = visit.now + kSecondsKept;
    if (mailbox.mails.size() >= kMostMails) {
        const auto empty = std::ranges::find(mailbox.mails, false, &Mail::CanGetReward);
        if (empty != mailbox.mails.end()) mailbox.mails.erase(empty);
    }
    mailbox.mails.push_back(std::move(mail));
}

struct MailToAll : Mail { // its id is its number
    PlayerId newest = 0;  // the last player who was there when it was sent: for them, what it encloses waits
    DERIVED_FIELDS(Mail, newest)
};

struct MailsToAll { // kept as the state of player 0, who is nobody; everybody gets a copy
    static constexpr const char* kTopic = "mail to all";
    std::vector<MailToAll> mails;
    int lastId = 0;
    FIELDS(mails, lastId)
};

// Puts the mails to all players that are new for the caller into the own box.
void CollectMailsToAll(Visit& visit) {
    const MailsToAll& toAll = visit.Of<MailsToAll>(0);
    int& last = visit.Mine<Mailbox>().lastToAll;
    if (last == toAll.lastId) return;
    for (const MailToAll& mail : toAll.mails) {
        const bool isNew = engine::ParseNumber<int>(mail.uuid).value_or(0) > last;
        const bool isRewardWaiting = mail.CanGetReward() && visit.me <= mail.newest;
        if (isNew && (mail.expireTime > visit.now || isRewardWaiting)) SendMail(visit, visit.me, mail);
    }
    last = toAll.lastId;
}

// As they are now: with new ones, and without those whose time is over.
std::vector<KeptMail>& MyMails(Visit& visit) {
    CollectMailsToAll(visit);
    auto& mails = visit.Mine<Mailbox>().mails;
    std::erase_if(mails,
                  [&](const Mail& mail) { return mail.expireTime <= visit.now && !mail.CanGetReward(); });
    return mails;
}

bool Has(const std::vector<std::string>& ids, const Mail& mail) {
    return std::ranges::find(ids, mail.uuid) != ids.end();
}

ServerMsg<std::vector<Mail>> ListMails(Visit& visit, const RequestPlayer&) {
    std::vector<Mail> mails;
    for (const KeptMail& mail : MyMails(visit)) mails.push_back(InWords(visit, mail));
    return {.data = std::move(mails)};
}

ServerMsg<EmptyResponse> ReadMails(Visit& visit, const ReadMailRequest& request) {
    for (KeptMail& mail : MyMails(visit))
        if (mail.status == EMailStatus::Unread && Has(request.readMails, mail))
            mail.status = EMailStatus::Read;
    return {.data = EmptyResponse{}};
}

ServerMsg<EmptyResponse> DeleteMails(Visit& visit, const DeleteMailRequest& request) {
    std::erase_if(MyMails(visit),
                  [&](const Mail& mail) { return Has(request.deleteMails, mail) && !mail.CanGetReward(); });
    return {.data = EmptyResponse{}};
}

constexpr std::size_t kMostThings = 200; // in one mail: games read no endless list

ServerMsg<MailRewardResponse> TakeRewards(Visit& visit, const GetMailRewardRequest& request) {
    MailRewardResponse taken;
    for (KeptMail& mail : MyMails(visit)) {
        if (!Has(request.rewardMails, mail)) continue;
        if (mail.CanGetReward()) {
            const bool isFull = taken.rewardItem.size() + kMostThings > kLongestList;
            if (isFull) break; // the game asks again for the rest
            std::ranges::move(Give(visit, PrizesOf(mail.reward)).items, std::back_inserter(taken.rewardItem));
            mail.status = EMailStatus::Reward;
        }
        // Also what was taken before: the answer may have been lost.
        if (mail.status == EMailStatus::Reward) taken.rewardMail.push_back(InWords(visit, mail));
    }
    return {.data = std::move(taken)};
}

}

const std::string& ContentOf(const Visit& visit, Letter letter, std::string_view language) {
    return visit.tables.Text(TermsOf(letter).content, language);
}

void SendMail(Visit& visit, PlayerId player, Mail mail) { PutInto(visit, player, {std::move(mail)}); }

// Anybody may cause letters. So older ones of the same kind that enclose nothing make way for a new one.
static void MakeWayFor(const KeptMail& letter, std::vector<KeptMail>& mails) {
    constexpr int kMostOfAKind = 10;
    const auto isAlike = [&](const KeptMail& each) {
        return each.letter == letter.letter && !each.CanGetReward();
    };
    // Of unread letters that say the same, only the newest is kept.
    if (!letter.isGiven)
        std::erase_if(mails, [&](const KeptMail& each) {
            return isAlike(each) && each.name == letter.name && each.status == EMailStatus::Unread;
        });
    if (std::ranges::count_if(mails, isAlike) >= kMostOfAKind)
        mails.erase(std::ranges::find_if(mails, isAlike)); // the oldest
}

void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name,
                const std::vector<RewardItem>& given) {
    KeptMail mail{
        {.sender = "Lanecrest", .reward = Listed(given), .isGiven = !given.empty()}, int(letter), name};
    if (letter == Letter::Welcome) mail.reward = {{.type = EItemType::Coin, .num = 500}};
    MakeWayFor(mail, visit.Of<Mailbox>(player).mails);
    PutInto(visit, player, std::move(mail));
}

void TakeBackLetters(Visit& visit, Letter letter) {
    std::erase_if(visit.Mine<Mailbox>().mails,
                  [&](const KeptMail& each) { return each.letter == int(letter) && !each.CanGetReward(); });
}

// ---- mails to all players

// Each card is a thing of its own.
static std::size_t CountThings(const Item& item) {
    return item.type == EItemType::Card ? std::size_t(std::max(item.num, 1)) : 1;
}

std::string FaultOf(Store& store, const Mail& mail) {
    Visit trial(store, {}); // isn't saved
    std::size_t count = 0;
    for (const Item& item : mail.reward) {
        const std::string what = engine::Concat("The reward of type ", int(item.type), " with id ", item.id);
        count += CountThings(item);
        if (item.num < 1 || item.num > kHighestAmount<int>) return what + " has a wrong \"num\"";
        if (count > kMostThings) return engine::Concat("It encloses more than ", kMostThings, " things");
        if (Give(trial, PrizesOf({item})).items.empty()) return what + " doesn't exist";
    }
    return {};
}

void SendToAll(Store& store, const Mail& mail) {
    if (const std::string fault = FaultOf(store, mail); !fault.empty()) throw std::runtime_error(fault);
    OwnVisit visit(store);
    if (!visit.GrantOnceToAnybody("mail/" + Sha256Hex(engine::WriteJson(mail))))
        return engine::LogWarning("Everybody has got the mail \"", mail.title,
                                  "\" before: it isn't sent again until it says something else");
    MailsToAll& toAll = visit.Of<MailsToAll>(0);
    std::erase_if(toAll.mails, [&](const MailToAll& each) {
        return each.expireTime <= visit.now && !(each.CanGetReward() && each.newest);
    });
    toAll.lastId++;
    MailToAll sent{mail, store.database.Number("SELECT max(id) FROM player").value_or(0)};
    sent.uuid = std::to_string(toAll.lastId);
    sent.expireTime = visit.now + kSecondsKept;
    toAll.mails.push_back(std::move(sent));
    visit.Commit();
}

static constexpr Route kMailRoutes[] = {
    {"InboxList", Kind::Asks, Follow<ListMails>},
    {"InboxReadEmail", Kind::Changes, Follow<ReadMails>},
    {"InboxDeleteEmail", Kind::Changes, Follow<DeleteMails>},
    {"InboxReceiveEmail", Kind::Changes, Follow<TakeRewards>},
};
Routes MailRoutes() { return kMailRoutes; }

}
