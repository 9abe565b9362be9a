/*
 * Fills the social windows with invented people and clubs. FillSampleClub and FillSampleFriends
 * write into the shared club, friend and invitation managers, while SampleRankings and SampleMails
 * return new lists and leave shared state alone. Several people appear in more than one place, and
 * the player carries `kOwnId` both in the club and in the ladder. The values are constants, not
 * random or read from the clock, so a repeated call gives the same content.
 */
#include "game/social/SocialSamples.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/InviteManager.h"

namespace game {

// Has to equal the id in SampleState; otherwise neither the club member nor the ladder entry meant
// for the player would match.
static constexpr const char* kOwnId = "204118"; // the player's, as SampleState sets it

void FillSampleClub() {
    const auto member = [](const char* id, const char* name, int avatar, int rating, EClubPosition position,
                           int points, int away) {
        return ClubMember{.userId = id,
                          .name = name,
                          .avatarId = avatar,
                          .eloScore = rating,
                          .position = position,
                          .integral = points,
                          .outLineTime = away};
    };
    using enum EClubPosition;
    ClubDetail club;
    club.clubId = 7;
    club.clubIcon = 6;
    club.clubName = "Night Owls";
    club.clubIntroduce = "For everyone who bowls after dark. We help each other up the ladder.";
    club.clubAnnouncement = "Club night on Friday at 20:00. Bring your best ball and beat the Gutter Gang!";
    club.conditionVerify = true;
    club.conditionEloScore = 1400;
    club.buffLevel = 4;
    club.rankLevel = 2;
    club.clubIntegral = 412;
    club.inviteBoxCount = 2;
    club.coolDown = 5 * 3600 + 760;
    club.maxMembers = 30;
    // The order matters: the chat below picks people by index, so a member inserted in the middle
    // would change who speaks and who plays.
    club.membersList = {member(kOwnId, "Marlow", 1, 1480, Preside, 1204, 0),
                        member("187402", "Keiko T.", 5, 1988, Manager, 1840, 0),
                        member("190077", "Mateo", 8, 1512, Manager, 966, 12000),
                        member("204500", "Aino", 3, 820, None, 455, 0),
                        member("203310", "Bartholomew the Unbeatable", 12, 640, None, 12, 2 * 24 * 3600),
                        member("203311", "Sunniva", 18, 1104, None, 310, 24 * 3600)};
    // Taken from the list, here 6, so that the number can't disagree with the members.
    club.membersCount = int(club.membersList.size());
    club.applyList = {{"301", "Anouk", "", 1910}, {"302", "Tiberiu", "Friend of Aino :)", 1466}};
    Clubs().RefreshClubInfo(club);

    // Messages carry a PlayerInfo of their own. Cutting it from the member keeps name, id and
    // avatar the same in chat and list. `index` isn't checked and must stay below the number of
    // members.
    const auto player = [&](std::size_t index) {
        const ClubMember& shown = club.membersList[index];
        return PlayerInfo{.name = shown.name, .userId = shown.userId, .avatarId = shown.avatarId};
    };
    // Mateo (index 2) wins against Sunniva (index 5). The same record serves the message of the
    // start and that of the result.
    const ChatMsgChallenge match{ClubChallengeUser{.playerInfo = player(2), .isWin = true},
                                 ClubChallengeUser{.playerInfo = player(5)}};
    // Index 0 is the player, so the chat has both own messages and those of others.
    Clubs().AddMessages({{.chatId = 1, .playerInfo = player(1), .emojiId = 14},
                         {.chatId = 2, .type = EChatMsgType::ChallengeStart, .challengeMsg = match},
                         {.chatId = 3, .playerInfo = player(2), .emojiId = 9},
                         {.chatId = 4, .playerInfo = player(0), .emojiId = 15},
                         {.chatId = 5, .playerInfo = player(0), .emojiId = 1},
                         {.chatId = 6, .playerInfo = player(1), .type = EChatMsgType::ShareBox},
                         {.chatId = 7, .type = EChatMsgType::ChallengeResule, .challengeMsg = match},
                         {.chatId = 8, .playerInfo = player(3), .emojiId = 6}});
}

void FillSampleFriends() {
    const auto person = [](const char* name, const char* id, int nation, int rating, int avatar) {
        return PlayerInfo{
            .name = name, .userId = id, .nationId = nation, .eloScore = rating, .avatarId = avatar};
    };
    Friends().SetFriendList({person("Keiko T.", "187402", 110, 1988, 5),
                             person("Mateo", "190077", 10, 1512, 8),
                             person("Bartholomew the Unbeatable", "203310", 80, 640, 12)},
                            {person("Aino", "204500", 71, 820, 3)}, 50);
    // Replaces the data as a whole, so a second call keeps nothing of the first. The two ids are
    // those of Keiko T. and Mateo in the friend list above, and `num` is what SocialWindow shows
    // as the dot of the invitation tab.
    Module<InviteManager>::Instance()->data = {.inviteCodeSwith = true,
                                               .inviteCode = "K7QM2P",
                                               .cash = 10,
                                               .num = 2,
                                               .inviteUsers = {"187402"},
                                               .receiveUsers = {{InviteManager::kWaits, "190077"}}};
}

static RankData SampleLeague() {
    struct Person {
        const char* name;
        int nation, avatar;
    };
    static constexpr Person kPeople[] = {{"Keiko T.", 115, 5},
                                         {"Oyelaran", 165, 11},
                                         {"Sindre", 168, 17},
                                         {"Marlow", 71, 1},
                                         {"Mateo", 10, 8},
                                         {"Wren", 38, 3},
                                         {"Bartholomew the Unbeatable", 78, 12}};
    // The time left is 187260 seconds: 2 days, 4 hours and 1 minute.
    RankData league{
        .type = ERankType::Ladder, .timeRemain = 2 * 24 * 3600 + 4 * 3600 + 60, .isRiseAble = true};
    // Must be Marlow's place in kPeople, the fourth, as it decides which entry gets the player's
    // id and is copied to `selfData`.
    constexpr int kOwnPlace = 4;
    for (const Person& person : kPeople) {
        const int place = int(league.rankList.size()) + 1;
        EPromotionType way = EPromotionType::None;
        // Of the seven places, 1 to 3 go up, 4 and 5 stay, 6 and 7 go down, so all three cases can
        // be seen.
        if (place <= 3) way = EPromotionType::Promote;
        if (place >= 6) way = EPromotionType::Demote;
        // Values fall with the place, which keeps the list sorted: place 1 has 1740 and 17800
        // coins, place 7 has 1380 and 10600.
        league.rankList.push_back(
            {.rankPos = place,
             .playerInfo = PlayerInfo{.name = person.name,
                                      .userId = place == kOwnPlace ? kOwnId : std::to_string(place),
                                      .nationId = person.nation,
                                      .avatarId = person.avatar},
             .value = 1800 - 60 * place,
             .promotionType = int(way),
             .eloCoin = 19000 - 1200 * place,
             .level = 4});
    }
    // Places count from 1 but indexes from 0, so place 4 is entry 3.
    league.selfData = league.rankList[kOwnPlace - 1];
    return league;
}

static RankData SampleCups(const RankData& league) { // with the same people
    RankData cups = league;
    cups.type = ERankType::NormalTournament;
    // Runs from 11 for the first place down to 5 for the seventh.
    for (PlayerRankData& entry : cups.rankList) entry.value = 12 - entry.rankPos;
    // `selfData` is a copy that the loop hasn't touched, so the player's 12 - 4 has to be set here
    // as well.
    cups.selfData->value = 8;
    // Needs at least three entries, or the range would run past the end.
    cups.lastTopThreeList.assign(cups.rankList.begin(), cups.rankList.begin() + 3);
    return cups;
}

static RankData SampleClubs(const RankData& league) { // with the same time left
    RankData clubs{.type = ERankType::Club, .timeRemain = league.timeRemain, .awardStatus = 1};
    const auto club = [](int place, const char* name, int icon, int nation, int members, int points) {
        // `clubInfo` is given a value first because the lines below write through it.
        PlayerRankData entry{.rankPos = place, .clubInfo = OtherClubDetail(), .value = points};
        entry.clubInfo->clubName = name;
        entry.clubInfo->clubIcon = icon;
        entry.clubInfo->presideCountry = nation;
        entry.clubInfo->membersCount = members;
        entry.clubInfo->maxMembers = 30;
        return entry;
    };
    clubs.rankList = {club(1, "Kingpins", 7, 123, 30, 18220), club(2, "Gutter Gang", 1, 57, 21, 16904),
                      club(3, "Green Lane", 3, 103, 29, 15377), club(4, "Los Bolos", 2, 158, 17, 14015)};
    // Second and third are swapped against the present list, so the earlier ranking can be told
    // from this one.
    clubs.lastTopThreeList = {clubs.rankList[0], clubs.rankList[2], clubs.rankList[1]};
    // Not in `rankList`: at place 12 the player's club lies outside the four listed, unlike the
    // player in the ladder.
    clubs.selfData = club(12, "Night Owls", 6, 71, 24, 12480);
    return clubs;
}

std::vector<RankData> SampleRankings() {
    const RankData league = SampleLeague();
    return {league, SampleCups(league), SampleClubs(league)};
}

std::vector<Mail> SampleMails() {
    constexpr std::int64_t kDay = 24 * 3600;
    constexpr std::int64_t kNow = 1766599500; // in December 2025, so that pictures stay the same
    // Covers the cases a mailbox has to show: several rewards, one or none, read and unread, and a
    // text with a link.
    const struct {
        const char *title, *content;
        EMailStatus status;
        std::vector<Item> reward;
    } mails[] = {
        {"Season rewards",
         "Well played! You finished the season #12 in the Neon League. Here is your share.\n\n"
         "<link=elo><color=#4a2fc4>See the new season</color></link>",
         EMailStatus::Unread,
         {{.type = EItemType::Coin, .num = 5000},
          {.type = EItemType::Cash, .num = 40},
          {.id = 17, .type = EItemType::Fragment, .num = 12},
          {.id = 36, .type = EItemType::Equip, .num = 1}}},
        {"A gift from Keiko T.", "For you!", EMailStatus::Unread, {{.type = EItemType::Coin, .num = 200}}},
        {"Lantern Pier is open", "Come and see.", EMailStatus::Unread, {}},
        {"Thanks for your help!", "We found it.", EMailStatus::Read, {{.type = EItemType::Cash, .num = 10}}},
        {"Ladder season 7 begins", "Good luck!", EMailStatus::Read, {}},
        {"Welcome to Lanecrest", "Have fun.", EMailStatus::Read, {}},
        {"Your first strike", "May many follow.", EMailStatus::Read, {}},
        {"Hello", "Here is your mail.", EMailStatus::Read, {}},
    };
    std::vector<Mail> mailbox;
    // The size before each push numbers the mail: the first gets uuid 0 and the time kNow, the
    // eighth uuid 7 and a time seven days earlier. The table above therefore runs from newest to
    // oldest.
    for (auto& mail : mails)
        mailbox.push_back({.uuid = std::to_string(mailbox.size()),
                           .title = mail.title,
                           .sender = "The Lanecrest team",
                           .sendTime = kNow - std::int64_t(mailbox.size()) * kDay,
                           .content = mail.content,
                           .status = mail.status,
                           .reward = mail.reward});
    return mailbox;
}

}
