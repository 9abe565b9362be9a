#include "server/rules/Clubs.h"
#include "engine/base/Typed.h"

#include "common/records/ChatFrames.h"
#include "common/records/MailRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class ClubsTest : public ServerTest {
protected:
    using enum EErrorCode;
    using enum EClubOperationType;
    ClubsTest() {
        Open();
        for (Client* client : {&ann, &bob, &cleo}) SignIn(*client);
        Change(ann, [](Visit& visit) { visit.Mine<Wallet>().cash = 1000; });
    }
    std::string IdOf(const Client& client) { return std::to_string(servers->store.PlayerOf(client.token)); }
    template <class F> void Change(const Client& client, F&& change) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        change(visit);
        visit.Save();
    }

    ServerMsg<CreateClubResponse> Create(Client& client, ClubInfo info) {
        return Ask<CreateClubResponse>(client, "CreateClub", CreateClubRequest{{}, std::move(info)});
    }
    ClubDetail Found(Client& client, ClubInfo info = {.clubName = "Night Owls", .conditionNone = true}) {
        return Create(client, std::move(info)).data.value().clubDetail.value();
    }
    ServerMsg<JoinApplyResponse> Join(Client& client, int club, const std::string& message = "") {
        return Ask<JoinApplyResponse>(client, "JoinApply", JoinApplyRequest{{}, club, message});
    }
    ServerMsg<ClubOperationResponse> Operate(Client& client, EClubOperationType operation,
                                             const std::string& player) {
        return Ask<ClubOperationResponse>(client, "ClubOperation",
                                          ClubOperationRequest{{}, player, operation});
    }
    EErrorCode Operate(Client& client, EClubOperationType operation, const Client& player) {
        return Operate(client, operation, IdOf(player)).status;
    }
    EErrorCode Edit(Client& client, const ClubInfo& info, EClubEditType type = EClubEditType::Other) {
        return Ask<EditClubResponse>(client, "EditClub", EditClubRequest{{}, info, type}).status;
    }
    EErrorCode Quit(Client& client) {
        return Ask<QuitClubResponse>(client, "QuitClub", QuitClubRequest{}).status;
    }
    std::optional<ClubDetail> ClubOf(Client& client) {
        auto reply = Ask<ClubDashboardResponse>(client, "ClubDashboard", ClubDashboardRequest{});
        return reply.data ? reply.data->clubDetail : std::nullopt;
    }
    EClubPosition PositionOf(Client& client) {
        const auto members = ClubOf(client).value().membersList;
        return std::ranges::find(members, IdOf(client), &ClubMember::userId)->position;
    }
    std::vector<std::string> Search(const std::string& text) {
        std::vector<std::string> names;
        const auto found = Ask<SearchClubResponse>(cleo, "SearchClub", SearchClubRequest{{}, text});
        for (const auto& club : found.data.value().clubList) names.push_back(club.clubName);
        return names;
    }
    ServerMsg<OpenClubFreeBoxResponse> OpenChest(Client& client, bool isFree) {
        return Ask<OpenClubFreeBoxResponse>(client, "OpenClubFreeBox", OpenClubFreeBoxRequest{{}, isFree});
    }

    Client ann{"ann"}, bob{"bob"}, cleo{"cleo"};
};

TEST_F(ClubsTest, AreFoundedForAPriceWithANameOfTheirOwn) {
    const ClubInfo wanted{.clubIcon = 3, .clubName = " Night Owls ", .conditionVerify = true};
    EXPECT_EQ(Create(bob, {.clubName = "Bobs"}).status, CashNotEnough);
    const ClubDetail club = Found(ann, wanted);
    EXPECT_EQ(Owned(ann).cash, 900);
    EXPECT_EQ(club.clubName, "Night Owls");
    EXPECT_EQ(club.clubIcon, 3);
    EXPECT_TRUE(club.conditionVerify && !club.conditionNone);
    EXPECT_EQ(PositionOf(ann), EClubPosition::Preside);
    EXPECT_EQ(Create(ann, {.clubName = "Another"}).status, ClubPlayerJoined);

    Change(bob, [](Visit& visit) { visit.Mine<Wallet>().cash = 500; });
    for (const char* name : {"NIGHT owls", "Night-Owls", "Nіght Owls", "Lanecrest", "Lucky wankers"})
        EXPECT_EQ(Create(bob, {.clubName = name}).status, ClubNameRepeat) << name;
    for (const ClubInfo& bad : {ClubInfo{.clubName = " \n"}, ClubInfo{.clubName = "fifteen letters"},
                                ClubInfo{.clubIcon = 8, .clubName = "Icon"},
                                ClubInfo{.clubName = "Rating", .conditionEloScore = -1}})
        EXPECT_EQ(Create(bob, bad).status, Unknow) << bad.clubName;
    EXPECT_EQ(Owned(bob).cash, 500);
    EXPECT_EQ(Found(bob, {.clubName = "👨‍👩‍👧‍👦 fourteen c."}).clubName,
              "👨‍👩‍👧‍👦 fourteen c.")
        << "a family is one character";
}

TEST_F(ClubsTest, ShowNoRudeWords) {
    const ClubDetail club = Found(ann, {.clubName = "Arsenal",
                                        .clubIntroduce = "No SHIT here, wankers",
                                        .clubAnnouncement = "这里没有混蛋。"});
    EXPECT_EQ(club.clubName, "Arsenal");
    EXPECT_EQ(club.clubIntroduce, "No **** here, *******");
    EXPECT_EQ(club.clubAnnouncement, "这里没有**。");
}

TEST_F(ClubsTest, KeepHarmlessNames) {
    for (const char* name : {"妈妈的味道", "失去死党", "废物利用", "去死磕吧", "狗屎运", "拒绝外挂",
                             "体操你最棒", "电脑残骸", "特色情侣", "现代充电", "公私服务", "Scunthorpe"})
        EXPECT_EQ(engine::HideWords(name, servers->store.hiddenWords), name);
    EXPECT_EQ(engine::HideWords("你们都是混蛋，你去死吧", servers->store.hiddenWords), "你们都是**，你***");
}

TEST_F(ClubsTest, LetInWhoMeetsTheirConditions) {
    const int club =
        Found(ann, {.clubName = "Owls", .conditionVerify = true, .conditionEloScore = 400}).clubId;
    EXPECT_EQ(Join(bob, 99).status, ClubNotExit);
    EXPECT_EQ(Join(bob, club).status, ClubRankNotEnough);
    for (Client* client : {&bob, &cleo})
        Change(*client, [](Visit& visit) { visit.Mine<Profile>().eloScore = 400; });
    EXPECT_EQ(Join(bob, club, "Please!").status, ClubLeaderAudit);
    EXPECT_EQ(Join(bob, club).status, ClubJoinReaptCD);
    now -= 10 * 24 * 3600; // the clock was wrong
    EXPECT_EQ(Join(bob, club, "Please!").status, ClubLeaderAudit);
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
    EXPECT_THAT(ClubOf(ann)->applyList, ElementsAre(_, Field(&ClubApply::vertifyMessage, "Please!")))
        << "the latest first";

    EXPECT_EQ(Edit(ann, {.conditionNone = true}), ClubApplyProcess) << "somebody waits";
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    EXPECT_THAT(ClubOf(bob)->applyList, IsEmpty()) << "for managers only";
    EXPECT_EQ(Operate(bob, AllowApply, cleo), ClubNoPermission);
    now += 1000;
    EXPECT_EQ(Operate(ann, DenyApply, cleo), None);
    const auto again = Operate(ann, AllowApply, IdOf(cleo));
    EXPECT_EQ(again.status, ClubNoApplyData);
    EXPECT_EQ(again.data.value().clubDetail.value().membersCount, 2) << "as it is now";
    EXPECT_EQ(Join(bob, club).status, ClubPlayerJoined);
    now += 3000; // more than an hour after the question
    EXPECT_EQ(Join(cleo, club).status, ClubJoinReaptCD) << "but not after the answer";
    now += 1000;
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
}

// Strangers see to it that somebody always waits.
TEST_F(ClubsTest, AskForMoreWhoeverWaits) {
    const int club = Found(ann, {.clubName = "Owls", .conditionVerify = true}).clubId;
    Change(bob, [](Visit& visit) { visit.Mine<Profile>().eloScore = 400; });
    for (Client* client : {&bob, &cleo}) EXPECT_EQ(Join(*client, club).status, ClubLeaderAudit);
    EXPECT_EQ(Edit(ann, {.conditionVerify = true, .conditionEloScore = 400}), None);
    EXPECT_THAT(ClubOf(ann)->applyList, ElementsAre(Field(&ClubApply::userId, IdOf(bob))));
    EXPECT_EQ(Edit(ann, {.conditionVerify = true}), ClubApplyProcess) << "but not for less";
}

TEST_F(ClubsTest, OfSparringPartnersHaveRoomForNewcomers) {
    const auto plays = [](Visit& visit) { visit.Mine<Profile>().matchCount = 4; };
    const auto join = [&](const std::string& device, const std::string& from, int club) {
        now += 1;
        Client client{device};
        client.from = from;
        SignIn(client);
        Change(client, plays);
        return Join(client, club).status;
    };
    int clubs[2] = {};
    Change(ann, [&](Visit& visit) {
        for (int i = 0; i < 2; i++) {
            clubs[i] =
                int(server::FoundClub(visit, {.name = engine::Concat(i), .isSparring = true}, 100 + i));
            visit.Of<Membership>(100 + i).isSparring = true;
        }
    });
    bob.from = "elsewhere";
    EXPECT_EQ(Join(bob, clubs[0]).status, ItemLocked) << "who has hardly played takes nobody's place";
    Change(bob, plays);
    EXPECT_EQ(Join(bob, clubs[0]).status, None);
    for (int i = 0; i < 60; i++)
        EXPECT_EQ(join(engine::Concat("stranger ", i), "one home", clubs[0]), None) << i;
    EXPECT_EQ(join("newcomer", "another home", clubs[0]), None);
    EXPECT_EQ(PositionOf(bob), EClubPosition::None) << "who has nothing to do with it stays";

    int joined = 0;
    while (joined < 60 &&
           join(engine::Concat("player ", joined), engine::Concat("home ", joined), clubs[1]) == None)
        joined++;
    Visit visit(servers->store, {});
    EXPECT_EQ(joined, ClubRules(visit).clubMember - 1) << "nobody has to go for others";
    stoodStill = 8 * 24 * 3600;
    Visit awake(servers->store, {});
    KeepRoom(awake, clubs[1]);
    EXPECT_EQ(int(FindClub(awake, clubs[1])->members.size()), joined + 1) << "nor for a server that slept";
    now += 8 * 24 * 3600;
    Visit later(servers->store, {});
    KeepRoom(later, clubs[1]);
    EXPECT_EQ(int(FindClub(later, clubs[1])->members.size()), joined) << "but who is never there";
}

TEST_F(ClubsTest, HaveAPlaceForWhoeverAsks) {
    const int club = Found(ann, {.clubName = "Owls", .conditionVerify = true}).clubId;
    Join(bob, club);
    for (int i = 0; i < 60; i++) {
        Client stranger{engine::Concat("stranger ", i)};
        SignIn(stranger);
        EXPECT_EQ(Join(stranger, club).status, ClubLeaderAudit);
    }
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), None);
}

TEST_F(ClubsTest, TakeNobodyWhoHasJoinedAnother) {
    const int club = Found(ann, {.clubName = "Owls", .conditionVerify = true}).clubId;
    Join(cleo, club);
    Change(bob, [](Visit& visit) { visit.Mine<Wallet>().cash = 500; });
    const int open = Found(bob, {.clubName = "Open", .conditionNone = true}).clubId;
    EXPECT_EQ(Join(cleo, open).status, None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubPlayerJoinedOther);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubNoApplyData) << "and it stays so";
    EXPECT_EQ(ClubOf(cleo)->clubId, open);
}

TEST_F(ClubsTest, GiveTheirLastPlaceOnce) {
    const int club = Found(ann, {.clubName = "Owls", .conditionVerify = true}).clubId;
    Join(bob, club);
    Join(cleo, club);
    Change(ann, [&](Visit& visit) {
        Club& full = *FindClub(visit, club);
        for (int i = 0; int(full.members.size()) < ClubRules(visit).clubMember - 1; i++)
            full.members.push_back({.player = 1000 + i});
    });
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubMemberFull);
    EXPECT_EQ(Quit(bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), None) << "the question has stayed";
}

TEST_F(ClubsTest, AreRunByTheirLeaders) {
    Client dan{"dan"};
    SignIn(dan);
    const int club = Found(ann).clubId;
    for (Client* client : {&bob, &cleo, &dan}) Join(*client, club);
    const struct {
        Client& who;
        EClubOperationType operation;
        Client& whom;
        EErrorCode status;
    } steps[] = {
        {bob, AppointManager, cleo, ClubPlayerNoLeader},
        {bob, DismissMember, cleo, ClubNoPermission},
        {ann, AppointManager, bob, None},
        {bob, DismissMember, ann, ClubNoPermission},
        {bob, AppointManager, cleo, ClubPlayerNoLeader},
        {bob, DismissMember, dan, None},
        {bob, DismissMember, dan, ClubPlayerExit},
        {dan, DismissMember, bob, ClubPlayerNoJoin},
        {ann, TransferPreside, ann, ClubNoPermission},
        {ann, TransferPreside, cleo, None},
        {ann, RemoveManager, bob, ClubPlayerNoLeader},
        {cleo, RemoveManager, bob, None},
        {bob, DismissMember, ann, ClubNoPermission},
    };
    for (int step = 0; const auto& [who, operation, whom, status] : steps)
        EXPECT_EQ(Operate(who, operation, whom), status) << "step " << ++step;
    EXPECT_EQ(PositionOf(ann), EClubPosition::None);
    EXPECT_EQ(Join(dan, club).status, ClubJoinCD) << "who was sent away isn't back at once";
    now += 23 * 3600;
    EXPECT_EQ(Join(dan, club).status, ClubJoinCD);
    now += 3600;
    EXPECT_EQ(Join(dan, club).status, None);
}

TEST_F(ClubsTest, NameNoTimeToWhomACrowdHasPushedOut) {
    const int club = Found(ann, {.clubName = "Owls", .conditionVerify = true}).clubId;
    EXPECT_EQ(Join(bob, club).status, ClubLeaderAudit);
    Change(ann, [&](Visit& visit) {
        auto& questions = visit.Of<Club>(club).questions;
        questions.clear();
        for (int i = 0; i < 200; i++) questions.push_back({.player = 1000 + i});
    });
    now += 2 * 3600; // after the pause between two questions
    EXPECT_EQ(Join(bob, club).status, Unknow);
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit) << "who is new has a place";
}

TEST_F(ClubsTest, OutliveTheirPresidentButNotTheirLastMember) {
    const int club = Found(ann).clubId;
    for (Client* client : {&bob, &cleo}) Join(*client, club);
    Operate(ann, AppointManager, cleo);
    EXPECT_EQ(Quit(ann), None);
    EXPECT_EQ(PositionOf(cleo), EClubPosition::Preside);
    EXPECT_EQ(Join(ann, club).status, ClubJoinCD);
    now += 3600;
    EXPECT_EQ(Join(ann, club).status, None);
    EXPECT_EQ(Quit(ann), None);
    now -= 10 * 24 * 3600; // the clock was wrong
    EXPECT_EQ(Join(ann, club).status, None);
    for (Client* client : {&cleo, &ann, &bob}) EXPECT_EQ(Quit(*client), None);
    EXPECT_THAT(Search("owls"), IsEmpty());
    now += 24 * 3600;
    EXPECT_EQ(Join(bob, club).status, ClubNotExit);
    EXPECT_NE(Found(ann).clubId, club) << "the name is free again, the number isn't";
}

TEST_F(ClubsTest, AreChangedByWhoMay) {
    Found(ann, {.clubName = "Owls", .conditionNone = true});
    Join(bob, ClubOf(ann)->clubId);
    const ClubInfo other{.clubIcon = 5, .clubName = "Free name", .clubAnnouncement = "Friday!"};
    EXPECT_EQ(Edit(bob, other), ClubNoPermission);
    EXPECT_EQ(Edit(ann, other), None);
    EXPECT_EQ(ClubOf(bob)->clubAnnouncement, "Friday!");
    EXPECT_EQ(ClubOf(bob)->clubName, "Owls") << "a new name has its price";
    EXPECT_EQ(Edit(ann, {.clubName = "Owls"}, EClubEditType::Name), ClubNameRepeat);
    EXPECT_EQ(Edit(ann, {.clubName = "OWLS"}, EClubEditType::Name), None);
    EXPECT_EQ(Edit(ann, {.clubName = "Eagles"}, EClubEditType::Name), None);
    EXPECT_EQ(Owned(ann).cash, 800);
    EXPECT_EQ(ClubOf(bob)->clubIcon, 5);
    EXPECT_THAT(Search("owl"), IsEmpty());
    EXPECT_THAT(Search("eagles"), ElementsAre("Eagles"));
    const auto found = Ask<SearchClubResponse>(cleo, "SearchClub", SearchClubRequest{{}, "eagles"});
    EXPECT_EQ(found.data.value().clubList.at(0).clubAnnouncement, "") << "that is for members";
}

TEST_F(ClubsTest, KeepWhatTwoLeadersWriteAtOnce) {
    const ClubInfo seen = Found(ann, {.clubName = "Owls", .clubIntroduce = "Hoot", .conditionVerify = true});
    const auto save = [&](ClubInfo wanted) {
        return Ask<EditClubResponse>(ann, "EditClub",
                                     EditClubRequest{{}, std::move(wanted), EClubEditType::Other, seen})
            .status;
    };
    ClubInfo notice = seen, others = seen;
    notice.clubAnnouncement = "Friday!";
    others.clubIcon = 5;
    others.clubIntroduce = "";
    others.conditionEloScore = 400;
    for (const ClubInfo& wanted : {notice, others, notice}) EXPECT_EQ(save(wanted), None);
    const ClubDetail club = ClubOf(ann).value();
    EXPECT_EQ(club.clubAnnouncement, "Friday!");
    EXPECT_EQ(club.clubIcon, 5);
    EXPECT_EQ(club.clubIntroduce, "");
    EXPECT_EQ(club.conditionEloScore, 400);
}

TEST_F(ClubsTest, AreFoundByAnyPartOfTheirName) {
    Change(ann, [](Visit& visit) {
        for (const char* name : {"Night Owls", "Owls", "Bowlers 100%", "夜猫子保龄球"})
            server::FoundClub(visit, {.name = name}, 100 + std::int64_t(visit.store.random() % 100000));
    });
    EXPECT_THAT(Search("OWL"), UnorderedElementsAre("Night Owls", "Owls", "Bowlers 100%"));
    EXPECT_THAT(Search(" owls "), ElementsAre("Owls", "Night Owls")) << "the very name first";
    for (const char* typed : {"nightowls", "Ｎｉｇｈｔ　Ｏｗｌｓ"})
        EXPECT_THAT(Search(typed), ElementsAre("Night Owls")) << typed;
    EXPECT_THAT(Search("保龄"), ElementsAre("夜猫子保龄球"));
    EXPECT_THAT(Search("%"), ElementsAre("Bowlers 100%"));
    EXPECT_THAT(Search("_"), IsEmpty());
    EXPECT_THAT(Search(" "), IsEmpty());
}

TEST_F(ClubsTest, OfferThemselvesToWhoMayJoin) {
    const auto offered = [&] {
        std::vector<std::string> names;
        const auto reply = Ask<RecommendClubResponse>(cleo, "RecommendClub", RecommendClubRequest{});
        for (const auto& club : reply.data.value().clubList) names.push_back(club.clubName);
        return names;
    };
    Change(ann, [](Visit& visit) {
        int player = 100;
        for (Club club : {Club{.name = "Real"}, Club{.name = "Strong", .leastRating = 400},
                          Club{.name = "Sparring", .isSparring = true}})
            server::FoundClub(visit, club, player++);
    });
    EXPECT_THAT(offered(), ElementsAre("Real", "Sparring"));
    Change(ann, [](Visit& visit) {
        for (int i = 0; i < 10; i++) server::FoundClub(visit, {.name = "More " + std::to_string(i)}, 200 + i);
    });
    EXPECT_THAT(offered(), AllOf(SizeIs(11), Not(Contains("Sparring")))) << "there are enough others";
    Change(ann, [](Visit& visit) { // a flood, though a few members have won something
        for (int i = 0; i < 200; i++) {
            server::FoundClub(visit, {.name = "Empty " + std::to_string(i)}, 300 + i);
            if (i < 20) Earn(visit, 300 + i, 1);
        }
        Earn(visit, 100, 50);
    });
    std::set<std::string> seen;
    for (int i = 0; i < 30; i++) {
        const std::vector<std::string> names = offered();
        EXPECT_THAT(names, AllOf(SizeIs(12), Contains("Real"))) << "its members play";
        seen.insert(names.begin(), names.end());
    }
    EXPECT_THAT(seen, SizeIs(Gt(60))) << "new ones have their places too";
    Found(ann);
    EXPECT_EQ(Ask<RecommendClubResponse>(ann, "RecommendClub", RecommendClubRequest{}).status,
              ClubPlayerJoined);
}

TEST_F(ClubsTest, OfSparringPartnersAreCalledInTheReadersLanguage) {
    Change(ann, [](Visit& visit) {
        server::FoundClub(visit, {.name = "Lucky Spares", .isSparring = true}, 100);
        server::FoundClub(visit, {.name = "Corner Pins"}, 101);
    });
    EXPECT_THAT(Search("spares"), ElementsAre("Lucky Spares"));
    Change(cleo, [](Visit& visit) { visit.Mine<Profile>().language = "Chinese"; });
    EXPECT_THAT(Search("spares"), ElementsAre("幸运补中"));
    EXPECT_THAT(Search("幸运"), ElementsAre("幸运补中"));
    EXPECT_THAT(Search("pins"), ElementsAre("Corner Pins")) << "named by a player";
}

TEST_F(ClubsTest, HaveAChestForEveryoneEachDay) {
    EXPECT_EQ(OpenChest(ann, true).status, ClubPlayerNoJoin);
    const int club = Found(ann).clubId;
    Join(bob, club);
    const std::int64_t coins = Owned(bob).coin;
    const auto opened = OpenChest(bob, true);
    EXPECT_EQ(opened.status, None);
    EXPECT_THAT(opened.data.value().chestRewardItems, SizeIs(1));
    EXPECT_GT(Owned(bob).coin, coins);
    const auto again = OpenChest(bob, true);
    EXPECT_EQ(again.status, ClubBoxNotOpen);
    EXPECT_GT(again.data.value().coolDown, 0);
    EXPECT_EQ(OpenChest(bob, false).status, ClubBoxNotOpen);

    Change(ann, [](Visit& visit) { ShareChest(visit); });
    EXPECT_EQ(ClubOf(ann)->inviteBoxCount, 0);
    EXPECT_EQ(ClubOf(bob)->inviteBoxCount, 1);
    EXPECT_EQ(OpenChest(bob, false).status, None);
    EXPECT_EQ(ClubOf(bob)->clubIntegral, 300);
    now += 24 * 3600;
    EXPECT_EQ(OpenChest(bob, true).status, None);
}

TEST_F(ClubsTest, RiseByTheVictoriesOfTheirMembers) {
    const int club = Found(ann).clubId;
    EXPECT_EQ(ClubOf(ann)->buffLevel, 1);
    const auto id = [&](const Client& client) { return servers->store.PlayerOf(client.token); };
    Change(ann, [&](Visit& visit) {
        CountForClub(visit, {.players = {visit.me, id(bob)}}, 0);
        const int won = PointsOf(visit, club, 1), all = visit.Mine<Membership>().earned.points;
        EXPECT_EQ(won, 0) << "of another season";
        EXPECT_THAT(all, AllOf(Ge(1), Le(2)));
        Earn(visit, visit.me, 399 - all);
        Earn(visit, id(bob), 50); // who has no club
    });
    EXPECT_EQ(ClubOf(ann)->buffLevel, 4) << "the first place alone isn't enough";
    Change(ann, [&](Visit& visit) { Earn(visit, visit.me, 1); });
    const ClubDetail best = ClubOf(ann).value();
    EXPECT_EQ(best.clubIntegral, 400);
    EXPECT_EQ(best.membersList.at(0).integral, 400);
    EXPECT_EQ(best.rankLevel, 1);
    EXPECT_EQ(best.buffLevel, 5);
    const auto ranking = [&] {
        return Ask<std::vector<RankData>>(ann, "RankInfo", RequestPlayer{}).data.value().back();
    };
    EXPECT_EQ(ranking().selfData.value().rankPos, 1);
    EXPECT_THAT(ranking().rankList, ElementsAre(Field(&PlayerRankData::value, 400)));

    const auto award = [&](Client& client) {
        return Ask<ClubRankAwardResponse>(client, "ClubRankAward", ClubRankAwardRequest{}).status;
    };
    EXPECT_EQ(award(ann), ClubCantGetAward);
    now += 28 * 24 * 3600;
    SignIn(ann);
    Join(bob, club);
    EXPECT_EQ(ClubOf(ann)->clubIntegral, 0);
    EXPECT_EQ(ClubOf(ann)->rankLevel, 1) << "until they have a better one";
    EXPECT_EQ(ClubOf(ann)->awardStatus, 1);
    EXPECT_EQ(award(bob), ClubCantGetAward);
    EXPECT_EQ(ranking().awardStatus, 1);
    EXPECT_THAT(ranking().rankList, IsEmpty());
    EXPECT_THAT(ranking().lastTopThreeList, SizeIs(1));
    EXPECT_EQ(award(ann), None);
    EXPECT_EQ(award(ann), ClubAwardRepeat);
    EXPECT_EQ(ClubOf(ann)->awardStatus, 0);
}

TEST_F(ClubsTest, OweTheirRewardThoughTheyEndOrTheSeasonAfter) {
    constexpr double kSeason = 28 * 24 * 3600;
    const auto earn = [&] { Change(ann, [](Visit& visit) { Earn(visit, visit.me, 600); }); };
    const auto award = [&] {
        return Ask<ClubRankAwardResponse>(ann, "ClubRankAward", ClubRankAwardRequest{}).status;
    };
    Found(ann);
    earn();
    now += kSeason;
    SignIn(ann);
    EXPECT_EQ(Quit(ann), None);
    EXPECT_EQ(award(), None);

    now += 24 * 3600;
    Found(ann);
    earn();
    now += 2 * kSeason;
    for (int i = 0; i < 2; i++) SignIn(ann);
    const auto mails = Ask<std::vector<Mail>>(ann, "InboxList", RequestPlayer{}).data.value();
    EXPECT_EQ(std::ranges::count(mails, "Your club's reward", &Mail::title), 1);
    EXPECT_THAT(mails.back().reward, SizeIs(1));
}

TEST_F(ClubsTest, OweEachSeasonsBestRewardWhateverHasComeSince) {
    constexpr double kSeason = 28 * 24 * 3600;
    const auto earn = [&](int points) { Change(ann, [&](Visit& visit) { Earn(visit, visit.me, points); }); };
    Found(ann);
    earn(600);
    EXPECT_EQ(Quit(ann), None) << "which closes it";
    now += 24 * 3600;
    Found(ann);
    earn(1);
    now += kSeason;
    earn(600);
    now += kSeason;
    earn(1);
    const auto given = Ask<ClubRankAwardResponse>(ann, "ClubRankAward", ClubRankAwardRequest{}).data;
    EXPECT_THAT(given.value().items, ElementsAre(Field(&RewardItem::num, 20), Field(&RewardItem::num, 20)));
    SignIn(ann);
    const auto mails = Ask<std::vector<Mail>>(ann, "InboxList", RequestPlayer{}).data.value();
    EXPECT_THAT(mails, Not(Contains(Field(&Mail::title, "Your club's reward")))) << "once";

    now += kSeason;
    EXPECT_EQ(Ask<ClubRankAwardResponse>(ann, "ClubRankAward", ClubRankAwardRequest{}).status, None);
    now -= kSeason; // the clock was wrong
    EXPECT_EQ(ClubOf(ann)->awardStatus, 0) << "it can't be taken again";
    for (const bool isNew : {false, true}) {
        earn(600);
        now += kSeason;
        EXPECT_EQ(ClubOf(ann)->awardStatus, isNew);
        EXPECT_EQ(Ask<ClubRankAwardResponse>(ann, "ClubRankAward", ClubRankAwardRequest{}).status,
                  isNew ? None : ClubAwardRepeat);
    }
}

}

}
