#include "server/rules/Mails.h"

#include "common/records/Envelopes.h"
#include "common/records/ServerLine.h"
#include "common/rules/GuestNames.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/text/Markup.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr std::size_t kMostMails = 100;
constexpr int kMostOfAKind = 10;         // letters of the same kind: anybody may cause them
constexpr std::size_t kMostThings = 200; // in one letter: games read no endless list

bool Has(const std::vector<std::string>& ids, const Mail& mail) {
    return std::ranges::find(ids, mail.uuid) != ids.end();
}

struct MailToAll : Mail {
    PlayerId newest = 0; // of the players who were there: what is enclosed waits for them
    DERIVED_FIELDS(Mail, newest)
};

struct MailsToAll { // kept with nobody's state
    static constexpr const char* kTopic = "mail to all";
    std::vector<MailToAll> mails; // the id counts them
    int lastId = 0;
    FIELDS(mails, lastId)
};

struct Terms {
    const char *title, *content;
};
constexpr Terms kLetters[] = {
    // By Letter
    {"letter_welcome", "letter_welcome_text"},
    {"letter_gifts", "letter_gifts_text"},
    {"letter_new_friend", "letter_new_friend_text"},
    {"letter_guest_came", "letter_guest_came_text"},
    {"letter_season", "letter_season_text"},
    {"letter_season_result", "letter_season_result_text"},
    {"letter_season_pass", "letter_season_pass_text"},
    {"letter_left_match", "letter_left_match_text"},
    {"letter_left_bet", "letter_left_bet_text"},
    {"letter_left_cup", "letter_left_cup_text"},
    {"letter_set_back", "letter_set_back_text"},
    {"letter_begun_anew", "letter_begun_anew_text"},
    {"letter_left_cards", "letter_left_cards_text"},
    {"letter_club_in", "letter_club_in_text"},
    {"letter_club_out", "letter_club_out_text"},
    {"letter_club_president", "letter_club_president_text"},
    {"letter_club_reward", "letter_club_reward_text"},
    {"letter_won_away", "letter_won_away_text"},
    {"letter_brought_back", "letter_brought_back_text"},
    {"letter_computers", "letter_let_wait_text"},
    {"letter_computers", "letter_ahead_text"},
    {"letter_computers", "letter_ahead_stakes_text"},
    {"letter_met_enough", "letter_met_enough_text"},
};
static_assert(std::size(kLetters) == std::size_t(Letter::Max));

void PutInto(Visit& visit, PlayerId player, KeptMail mail) {
    Mailbox& mailbox = visit.Of<Mailbox>(player);
    mail.uuid = std::to_string(++mailbox.lastId);
    mail.sendTime = visit.now;
    mail.expireTime = visit.now + 30 * kDay;
    if (mailbox.mails.size() >= kMostMails) {
        const auto empty = std::ranges::find(mailbox.mails, false, &Mail::CanGetReward);
        if (empty != mailbox.mails.end()) mailbox.mails.erase(empty);
    }
    mailbox.mails.push_back(std::move(mail));
}

void CollectMailsToAll(Visit& visit) {
    const MailsToAll& toAll = visit.Of<MailsToAll>(0);
    int& last = visit.Mine<Mailbox>().lastToAll;
    if (last == toAll.lastId) return;
    for (const MailToAll& mail : toAll.mails)
        if (engine::ParseNumber<int>(mail.uuid).value_or(0) > last &&
            (mail.expireTime > visit.now || (mail.CanGetReward() && visit.me <= mail.newest)))
            SendMail(visit, visit.me, mail);
    last = toAll.lastId;
}

// What is enclosed waits until it is taken.
std::vector<KeptMail>& MyMails(Visit& visit) {
    CollectMailsToAll(visit);
    auto& mails = visit.Mine<Mailbox>().mails;
    std::erase_if(mails,
                  [&](const Mail& mail) { return mail.expireTime <= visit.now && !mail.CanGetReward(); });
    return mails;
}

Mail InWords(Visit& visit, const KeptMail& kept) {
    Mail mail = kept;
    if (kept.letter < 0 || kept.letter >= int(std::size(kLetters))) return mail;
    const std::string& language = visit.Mine<Profile>().language;
    const std::string name = GuestIn(visit.tables.Text("guest", language), kept.name);
    mail.title = engine::Format(visit.tables.Text(kLetters[kept.letter].title, language), name);
    mail.content = engine::Format(visit.tables.Text(kLetters[kept.letter].content, language),
                                  engine::EscapeMarkup(name));
    return mail;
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

// Each card is a thing of its own.
std::size_t ThingsIn(const Item& item) {
    return item.type == EItemType::Card ? std::size_t(std::max(item.num, 1)) : 1;
}

ServerMsg<MailRewardResponse> TakeRewards(Visit& visit, const GetMailRewardRequest& request) {
    MailRewardResponse taken;
    for (KeptMail& mail : MyMails(visit)) {
        if (!Has(request.rewardMails, mail)) continue;
        if (mail.CanGetReward()) {
            if (taken.rewardItem.size() + kMostThings > kLongestList)
                break; // the rest comes when asked again
            std::ranges::move(Give(visit, PrizesOf(mail.reward)).items, std::back_inserter(taken.rewardItem));
            mail.status = EMailStatus::Reward;
        }
        // Also what was taken before: the answer may have been lost.
        if (mail.status == EMailStatus::Reward) taken.rewardMail.push_back(InWords(visit, mail));
    }
    return {.data = std::move(taken)};
}

// Equal things share an entry.
std::vector<Item> Listed(const std::vector<RewardItem>& given) {
    constexpr EItemType kTypes[] = {EItemType::Coin, EItemType::Cash, EItemType::Equip, EItemType::Material,
                                    EItemType::Fragment}; // by ERewardItemType
    std::vector<Item> items;
    for (const RewardItem& each : given) {
        const Item item{each.itemId, kTypes[int(each.type)], each.num};
        const auto same = std::ranges::find_if(
            items, [&](const Item& known) { return known.type == item.type && known.id == item.id; });
        if (same != items.end())
            same->num += item.num;
        else
            items.push_back(item);
    }
    return items;
}

}

const std::string& ContentOf(const Visit& visit, Letter letter, std::string_view language) {
    return visit.tables.Text(kLetters[int(letter)].content, language);
}

void SendMail(Visit& visit, PlayerId player, Mail mail) { PutInto(visit, player, {std::move(mail)}); }

void SendLetter(Visit& visit, PlayerId player, Letter letter, const std::string& name,
                const std::vector<RewardItem>& given) {
    KeptMail mail{
        {.sender = "Lanecrest", .reward = Listed(given), .isGiven = !given.empty()}, int(letter), name};
    if (letter == Letter::Welcome) mail.reward = {{.type = EItemType::Coin, .num = 500}};
    auto& mails = visit.Of<Mailbox>(player).mails;
    const auto isAlike = [&](const KeptMail& each) {
        return each.letter == mail.letter && !each.CanGetReward();
    };
    // An unread one that says the same makes way, since it may be old.
    if (given.empty())
        std::erase_if(mails, [&](const KeptMail& each) {
            return isAlike(each) && each.name == name && each.status == EMailStatus::Unread;
        });
    if (std::ranges::count_if(mails, isAlike) >= kMostOfAKind)
        mails.erase(std::ranges::find_if(mails, isAlike));
    PutInto(visit, player, std::move(mail));
}

void TakeBackLetters(Visit& visit, Letter letter) {
    std::erase_if(visit.Mine<Mailbox>().mails,
                  [&](const KeptMail& each) { return each.letter == int(letter) && !each.CanGetReward(); });
}

std::string FaultOf(Store& store, const Mail& mail) {
    Visit trial(store, {}); // isn't saved
    std::size_t count = 0;
    for (const Item& item : mail.reward) {
        const std::string what = engine::Concat("The reward of type ", int(item.type), " with id ", item.id);
        count += ThingsIn(item);
        if (item.num < 1 || item.num > kHighestAmount<int>) return what + " has a wrong \"num\"";
        if (count > kMostThings) return engine::Concat("It encloses more than ", kMostThings, " things");
        if (Give(trial, PrizesOf({item})).items.empty()) return what + " doesn't exist";
    }
    return {};
}

void SendToAll(Store& store, const Mail& mail) {
    if (const std::string fault = FaultOf(store, mail); !fault.empty()) throw std::runtime_error(fault);
    Transaction change(store.database);
    Visit visit(store, {});
    if (!visit.GrantOnceToAnybody("mail/" + Sha256Hex(engine::WriteJson(mail))))
        return engine::LogWarning("Everybody has got the mail \"", mail.title,
                                  "\" before: it isn't sent again until it says something else");
    MailsToAll& toAll = visit.Mine<MailsToAll>();
    std::erase_if(toAll.mails, [&](const MailToAll& each) {
        return each.expireTime <= visit.now && !(each.CanGetReward() && each.newest);
    });
    toAll.mails.push_back({mail, store.database.Number("SELECT max(id) FROM player").value_or(0)});
    toAll.mails.back().uuid = std::to_string(++toAll.lastId);
    toAll.mails.back().expireTime = visit.now + 30 * kDay;
    visit.Save();
    change.Commit();
}

Routes MailRoutes() {
    static constexpr Route routes[] = {
        {"InboxList", Kind::Asks, Follow<ListMails>},
        {"InboxReadEmail", Kind::Changes, Follow<ReadMails>},
        {"InboxDeleteEmail", Kind::Changes, Follow<DeleteMails>},
        {"InboxReceiveEmail", Kind::Changes, Follow<TakeRewards>},
    };
    return routes;
}

}
