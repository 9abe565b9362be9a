// Clubs as such: their names, what is told about them, and how they are found.
#include "tests/server/rules/ClubsTest.h"
#include "engine/base/Typed.h"

using namespace testing;

namespace game::server {

namespace {

TEST_F(ClubsTest, AreFoundedForAPriceWithANameOfTheirOwn) {
    const ClubInfo wanted{.clubIcon = 3, .clubName = " Night Owls ", .conditionVerify = true};
    EXPECT_EQ(Create(bob, {.clubName = "Bobs"}).status, CashNotEnough);
    const ClubDetail club = Found(ann, wanted);
    EXPECT_EQ(Owned(ann).cash, kCash - kPrice);
    EXPECT_EQ(club.clubName, "Night Owls");
    EXPECT_EQ(club.clubIcon, 3);
    EXPECT_TRUE(club.conditionVerify && !club.conditionNone);
    EXPECT_EQ(PositionOf(ann), EClubPosition::Preside);
    EXPECT_EQ(Create(ann, {.clubName = "Another"}).status, ClubPlayerJoined);

    // Enough for a club, so the refusals below can't be due to the price.
    Set(bob, &Wallet::cash, 500);
    // The first three differ from Ann's club by capitals, a hyphen and a Cyrillic letter that
    // looks like an i. The other two are refused with the same status although no club has their
    // name.
    for (const char* name : {"NIGHT owls", "Night-Owls", "Nіght Owls", "Lanecrest", "Lucky wankers"})
        EXPECT_EQ(Create(bob, {.clubName = name}).status, ClubNameRepeat) << name;
    // One flaw each: a name of nothing but white space, one of 15 characters, an icon out of range
    // and a negative rating.
    for (const ClubInfo& bad : {ClubInfo{.clubName = " \n"}, ClubInfo{.clubName = "fifteen letters"},
                                ClubInfo{.clubIcon = 8, .clubName = "Icon"},
                                ClubInfo{.clubName = "Rating", .conditionEloScore = -1}})
        EXPECT_EQ(Create(bob, bad).status, Unknow) << bad.clubName;
    EXPECT_EQ(Owned(bob).cash, 500);
    // Seven code points make up the family, so the name has 19 of them but only 13 characters to
    // the eye. Counted by code points, it would be longer than the 15 that were refused above.
    EXPECT_EQ(Found(bob, {.clubName = "👨‍👩‍👧‍👦 fourteen c."}).clubName,
              "👨‍👩‍👧‍👦 fourteen c.")
        << "a family is one character";
}

TEST_F(ClubsTest, ShowNoRudeWords) {
    const ClubDetail club = Found(ann, {.clubName = "Arsenal",
                                        .clubIntroduce = "No SHIT here, wankers",
                                        .clubAnnouncement = "这里没有混蛋。"});
    // A rude word begins this name, but it's part of a harmless one.
    EXPECT_EQ(club.clubName, "Arsenal");
    // One star for each letter, four and seven, whatever the case.
    EXPECT_EQ(club.clubIntroduce, "No **** here, *******");
    EXPECT_EQ(club.clubAnnouncement, "这里没有**。");
}

// In each of these, the letters of a rude word stand by chance.
TEST_F(ClubsTest, KeepHarmlessNames) {
    for (const char* name : {"妈妈的味道", "失去死党", "废物利用", "去死磕吧", "狗屎运", "拒绝外挂",
                             "体操你最棒", "电脑残骸", "特色情侣", "现代充电", "公私服务", "Scunthorpe"})
        EXPECT_EQ(engine::HideWords(name, servers->store.hiddenWords), name);
    // Here the same syllables are meant: three characters are hidden, while two of them stay
    // visible within other words above.
    EXPECT_EQ(engine::HideWords("你们都是混蛋，你去死吧", servers->store.hiddenWords), "你们都是**，你***");
}

TEST_F(ClubsTest, AreChangedByWhoMay) {
    Found(ann, {.clubName = "Owls", .conditionNone = true});
    Join(bob, ClubOf(ann)->clubId);
    const ClubInfo other{.clubIcon = 5, .clubName = "Free name", .clubAnnouncement = "Friday!"};
    EXPECT_EQ(Edit(bob, other), ClubNoPermission);
    EXPECT_EQ(Edit(ann, other), None);
    EXPECT_EQ(ClubOf(bob)->clubAnnouncement, "Friday!");
    // An edit of the type Other takes over the icon and the announcement but passes over the name
    // without an error.
    EXPECT_EQ(ClubOf(bob)->clubName, "Owls") << "a new name has its price";
    EXPECT_EQ(Edit(ann, {.clubName = "Owls"}, EClubEditType::Name), ClubNameRepeat);
    // Differs from the club's own name only in its capitals. That is no conflict with itself,
    // while the very same name is refused.
    EXPECT_EQ(Edit(ann, {.clubName = "OWLS"}, EClubEditType::Name), None);
    EXPECT_EQ(Edit(ann, {.clubName = "Eagles"}, EClubEditType::Name), None);
    // The first price was for founding the club. Of the two new names, only one was charged.
    EXPECT_EQ(Owned(ann).cash, kCash - 2 * kPrice);
    EXPECT_EQ(ClubOf(bob)->clubIcon, 5);
    EXPECT_THAT(Search("owl"), IsEmpty());
    EXPECT_THAT(Search("eagles"), ElementsAre("Eagles"));
    const auto found = Ask<SearchClubResponse>(cleo, "SearchClub", SearchClubRequest{{}, "eagles"});
    EXPECT_EQ(found.data->clubList.at(0).clubAnnouncement, "") << "that is for members";
}

TEST_F(ClubsTest, KeepWhatTwoLeadersWriteAtOnce) {
    const ClubInfo seen = Found(ann, {.clubName = "Owls", .clubIntroduce = "Hoot", .conditionVerify = true});
    // Sends along what the leader saw when they began, so that the server can tell which fields
    // they have changed.
    const auto save = [&](ClubInfo wanted) {
        return StatusOf<EditClubResponse>(ann, "EditClub",
                                          EditClubRequest{{}, std::move(wanted), EClubEditType::Other, seen});
    };
    ClubInfo notice = seen, others = seen;
    notice.clubAnnouncement = "Friday!";
    others.clubIcon = 5;
    others.clubIntroduce = "";
    others.conditionEloScore = 400;
    // The last save still has the old icon, introduction and rating, but they equal what was seen,
    // so they don't undo the second save. An introduction that was emptied does count as changed.
    for (const ClubInfo& wanted : {notice, others, notice}) EXPECT_EQ(save(wanted), None);
    const ClubDetail club = ClubOf(ann).value();
    EXPECT_EQ(club.clubAnnouncement, "Friday!");
    EXPECT_EQ(club.clubIcon, 5);
    EXPECT_EQ(club.clubIntroduce, "");
    EXPECT_EQ(club.conditionEloScore, 400);
}

TEST_F(ClubsTest, AreFoundByAnyPartOfTheirName) {
    Change(ann, [](Visit& visit) { // by founders in any order, which mustn't matter
        for (const char* name : {"Night Owls", "Owls", "Bowlers 100%", "夜猫子保龄球"})
            server::FoundClub(visit, {.name = name}, 100 + std::int64_t(visit.store.random() % 100000));
    });
    EXPECT_THAT(Search("OWL"), UnorderedElementsAre("Night Owls", "Owls", "Bowlers 100%"));
    // Spaces around the text don't matter, though with them it would match neither name.
    EXPECT_THAT(Search(" owls "), ElementsAre("Owls", "Night Owls")) << "the very name first";
    // Spaces within a name may be left out, and full-width letters count as plain ones.
    for (const char* typed : {"nightowls", "Ｎｉｇｈｔ　Ｏｗｌｓ"})
        EXPECT_THAT(Search(typed), ElementsAre("Night Owls")) << typed;
    EXPECT_THAT(Search("保龄"), ElementsAre("夜猫子保龄球"));
    // Percent sign and underscore are wildcards in SQL's LIKE. They have to be taken literally
    // here, or each would find all four clubs.
    EXPECT_THAT(Search("%"), ElementsAre("Bowlers 100%"));
    EXPECT_THAT(Search("_"), IsEmpty());
    EXPECT_THAT(Search(" "), IsEmpty());
}

TEST_F(ClubsTest, OfferThemselvesToWhoMayJoin) {
    Change(ann, [](Visit& visit) {
        int player = 100;
        for (const Club& club : {Club{.name = "Real"}, Club{.name = "Strong", .leastRating = 400},
                                 Club{.name = "Sparring", .isSparring = true}})
            server::FoundClub(visit, club, player++);
    });
    // Cleo's rating is below 400, so Strong is left out. Sparring fills up while there are few
    // others.
    EXPECT_THAT(Offered(), ElementsAre("Real", "Sparring"));
    Change(ann, [](Visit& visit) {
        for (int i = 0; i < 10; i++) server::FoundClub(visit, {.name = engine::Concat("More ", i)}, 200 + i);
    });
    // Real and the ten new ones make eleven.
    EXPECT_THAT(Offered(), AllOf(SizeIs(11), Not(Contains("Sparring")))) << "there are enough others";
    Found(ann);
    EXPECT_EQ(StatusOf<RecommendClubResponse>(ann, "RecommendClub", RecommendClubRequest{}),
              ClubPlayerJoined);
}

TEST_F(ClubsTest, AreOfferedThoughOthersFloodTheList) {
    constexpr PlayerId kFounder = 100, kFlooder = 300; // the first of many
    Change(ann, [](Visit& visit) {
        server::FoundClub(visit, {.name = "Real"}, kFounder);
        Earn(visit, kFounder, 50);
        for (int i = 0; i < 200; i++) {
            server::FoundClub(visit, {.name = engine::Concat("Empty ", i)}, kFlooder + i);
            // With Real, 21 clubs have points. Real has 50 and the others one each, so it stands
            // out from them as well as from the empty ones.
            if (i < 20) Earn(visit, kFlooder + i, 1); // a few have won something
        }
    });
    std::set<std::string> seen; // always the same ones, since the test's server has seeded dice
    for (int i = 0; i < 30; i++) {
        const std::vector<std::string> names = Offered();
        EXPECT_THAT(names, AllOf(SizeIs(12), Contains("Real"))) << "its members play";
        seen.insert(names.begin(), names.end());
    }
    // More than the 21 clubs with points, so empty ones must have been among those offered.
    EXPECT_THAT(seen, SizeIs(Gt(60))) << "new ones have their places too";
}

TEST_F(ClubsTest, OfSparringPartnersAreCalledInTheReadersLanguage) {
    Change(ann, [](Visit& visit) {
        server::FoundClub(visit, {.name = "Lucky Spares", .isSparring = true}, 100);
        server::FoundClub(visit, {.name = "Corner Pins"}, 101);
    });
    EXPECT_THAT(Search("spares"), ElementsAre("Lucky Spares"));
    // Search asks as Cleo, so it's her language that counts.
    Set(cleo, &Profile::language, "Chinese");
    EXPECT_THAT(Search("spares"), ElementsAre("幸运补中"));
    // The translated name can be searched for too, and the line before shows that the original
    // still works.
    EXPECT_THAT(Search("幸运"), ElementsAre("幸运补中"));
    EXPECT_THAT(Search("pins"), ElementsAre("Corner Pins")) << "named by a player";
}

}

}
