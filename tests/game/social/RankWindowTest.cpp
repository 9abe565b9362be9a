/*
 * Feeds rankings and season rewards to the ranking, season and league windows, then reads back
 * rows, texts, requests and logged errors. League builds a table of ten, OpenWith makes it the
 * answer to RankInfo and opens the window, and Rows reads the list by height, so that a row on its
 * way counts where it is seen. Season rewards take another path: they are put into the player's
 * data before their window opens. Tests that provoke errors take them out of `errors` as they
 * check them, so that a later check starts empty.
 */
#include "common/records/RankRecords.h"
#include "common/records/RewardRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/social/LadderCoinItem.h"
#include "game/social/LadderTourItemView.h"
#include "game/social/RankBoardView.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/openings/LeaguesData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

class RankWindowTest : public GameWindowTest {
protected:
    // Ten players, of whom the player is at place `own`, and was at `before`. -1: who hasn't played.
    static RankData League(int own, int before) {
        RankData league{.type = ERankType::Ladder, .timeRemain = 5000, .isRiseAble = true};
        for (int place = 1; place <= 10; place++) {
            const std::string id = place == own ? Player().userId : std::to_string(900 + place);
            EPromotionType way = EPromotionType::None;
            // Places 1 to 3 go up, 8 to 10 go down, and 4 to 7 stay as they are.
            if (place <= 3) way = EPromotionType::Promote;
            if (place > 7) way = EPromotionType::Demote;
            league.rankList.push_back(
                {.rankPos = place,
                 .playerInfo = PlayerInfo{.name = Concat("Player ", place), .userId = id},
                 .promotionType = int(way),
                 .level = 2});
        }
        // Takes a copy of the player's row, so `own` must be 1 to 10, or 0 and less for a player
        // who isn't in the list. Then all ten rows belong to others.
        league.selfData =
            own > 0 ? league.rankList.at(std::size_t(own) - 1)
                    : PlayerRankData{.rankPos = -1, .playerInfo = Player().GetPlayerInfo(), .level = 2};
        // Set on the copy alone; the row within rankList doesn't carry the former place.
        league.selfData->lastRankPos = before;
        return league;
    }
    // The answer must be ready before the window opens and asks. The tenth of a second lets it
    // arrive while a walk has hardly begun.
    void OpenWith(std::vector<RankData> rankings) {
        ReplyTo("RankInfo", std::move(rankings));
        Open(EWindow::Rank);
        Run(0.1);
    }
    // The rows of the league from the top down, as they are seen: "1, 2, own, 3".
    std::vector<std::string> Rows() {
        std::vector<std::pair<float, std::string>> rows;
        // Height grows upwards, so the negated y sorts the top row first. The position is used
        // because the order among the children needn't follow a row that walks.
        for (auto* row : Find("leagueBoard/list").AllInChildren<RankNewItemView>())
            rows.emplace_back(-row->Owner().LocalPosition().y, TextOf(row->Owner(), "name"));
        std::ranges::sort(rows);
        std::vector<std::string> names;
        for (auto& row : rows) names.push_back(row.second);
        return names;
    }
    // Counts from 1. If the player isn't in the list, the result is one more than its length, 11
    // for a list of ten.
    int PlaceOfOwn() {
        const auto names = Rows();
        return int(std::ranges::find(names, Player().displayName()) - names.begin()) + 1;
    }
};

TEST_F(RankWindowTest, TheOwnRowWalksToItsNewPlace) {
    // Up, down, up from beyond the end of the list, no former place, and no change. The last two
    // must stand at their place from the start, the first three must not be there yet.
    for (const auto& [now, before] : {std::pair(2, 5), {9, 3}, {4, 40}, {4, 0}, {4, 4}}) {
        SCOPED_TRACE(now);
        OpenWith({League(now, before)});
        EXPECT_EQ(PlaceOfOwn() == now, before == 0 || before == now) << "on its way";
        Run(1.5);
        EXPECT_EQ(PlaceOfOwn(), now);
        auto rows = Rows();
        // What is left must be exactly nine others in their order, so that the walk neither loses
        // nor swaps a row.
        rows.erase(rows.begin() + now - 1);
        EXPECT_THAT(rows, ElementsAre(_, _, _, _, _, _, _, _, _));
        // Compared as plain text, "Player 10" would come before "Player 2". Length first mends
        // that: "Player 9" gives 8 * 100 + 57 = 857, and "Player 10" gives 9 * 100 + 48 = 948.
        EXPECT_TRUE(std::ranges::is_sorted(
            rows, {}, [](const std::string& name) { return name.size() * 100 + std::size_t(name.back()); }));
        ui->ClearAll();
    }
}

TEST_F(RankWindowTest, ANewListEndsTheWalk) {
    OpenWith({League(2, 9)});
    Run(0.4);
    // Half a second into the walk the list is filled anew. The row must be at its place at once,
    // and the second check, two seconds later, would catch a walk that still goes on and pulls it
    // away.
    SignalMgr::Raise<EGameEvent::ChangeLanguage>();
    EXPECT_EQ(PlaceOfOwn(), 2);
    Run(2);
    EXPECT_EQ(PlaceOfOwn(), 2);
}

TEST_F(RankWindowTest, WhoHasNotPlayedIsToldHowToJoin) {
    OpenWith({League(-1, 0)});
    EXPECT_EQ(TextOf("ownRow/place"), "-");
    EXPECT_EQ(TextOf("ownRow/player/rank"), "Play a ladder match");
    EXPECT_EQ(Rows().size(), 10u);
}

TEST_F(RankWindowTest, AsksAgainWhenThereIsNothingToShow) {
    ReplyTo("RankInfo", EErrorCode::ServerInnerError);
    Open(EWindow::Rank);
    // The opening asks once and each signal once more, which makes the three errors below.
    for (int i = 0; i < 2; i++) SignalMgr::Raise<EGameEvent::ServerChangedLanguage>();
    Run(0.1);
    EXPECT_TRUE(IsSeen("waiting"));
    EXPECT_EQ(std::exchange(errors, {}).size(), 3u);
    ReplyTo("RankInfo", std::vector{League(1, 1)});
    // Cleared so that the count holds just what is sent from here on: a single request must make
    // up for all three failures.
    received.clear();
    Run(4);
    EXPECT_EQ(received.size(), 1u) << "once for all that failed";
    EXPECT_FALSE(IsSeen("waiting"));
    EXPECT_EQ(Rows().size(), 10u);
}

TEST_F(RankWindowTest, TellsTheLogWhatTheAnswerLacks) {
    // Lacks the ladder, which the window misses as it opens, and has a row with neither player nor
    // club, which it misses when that tab is chosen. Taking the errors after each step shows which
    // step logged them.
    const RankData cups{
        .type = ERankType::NormalTournament, .timeRemain = 5000, .rankList = {{.rankPos = 1}}};
    OpenWith({cups});
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("Get rank data Ladder error")));
    Tap(FindText("Cups"));
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre(HasSubstr("null player rank data")));
}

TEST_F(RankWindowTest, ClubsCollectTheirReward) {
    RankData clubs{.type = ERankType::Club, .timeRemain = 5000, .awardStatus = 1};
    // Place 1200 is past what is written out, so the row says "1000+".
    clubs.selfData = PlayerRankData{.rankPos = 1200, .clubInfo = OtherClubDetail(), .value = 7};
    OpenWith({League(1, 1), {.type = ERankType::NormalTournament, .timeRemain = 5000}, clubs});
    Tap(FindText("Cups"));
    EXPECT_FALSE(IsSeen("award"));
    EXPECT_TRUE(IsSeen("rankBoard/empty"));
    Tap(FindText("Clubs"));
    EXPECT_EQ(TextOf("rankBoard/own/ownRow/place"), "1000+");
    EXPECT_EQ(Find("rankBoard/own/ownRow").Need<Button>().sound, "") << "clubs have no profile to open";
    // The refusal brings a tip, but RankInfo would still answer with status 1, so the button stays
    // and can be tapped again below.
    ReplyTo("ClubRankAward", EErrorCode::ClubAwardRepeat);
    TapAndWait("award", 0.5);
    EXPECT_EQ(Tip(), "You've already collected this.");
    ReplyTo("ClubRankAward", ClubRankAwardResponse{.items = {{.type = ERewardItemType::Coin, .num = 5}}});
    const auto coins = Player().coin;
    // Holds the answer back so that Back is pressed while it is still on its way. The coins must
    // arrive all the same, and the gains must be shown.
    transport.SpoilNext("ClubRankAward", Spoil::Delay, 3);
    Tap("award");
    Back(4); // what comes is to be seen
    EXPECT_EQ(Player().coin, coins + 5);
    EXPECT_FALSE(IsSeen("award"));
    EXPECT_TRUE(Gains().IsActive());
}

TEST_F(RankWindowTest, WhoHasLeftTheirClubCollectsItsRewardToo) {
    // The club ranking has no selfData, which stands for a player without a club, though status 1
    // still offers a reward. Once that is collected there is neither a row nor a reward, and the
    // whole part goes.
    OpenWith({League(1, 1), {.type = ERankType::Club, .timeRemain = 5000, .awardStatus = 1}});
    Tap(FindText("Clubs"));
    EXPECT_TRUE(IsSeen("formerClub"));
    EXPECT_FALSE(IsSeen("rankBoard/own/ownRow"));
    ReplyTo("ClubRankAward", ClubRankAwardResponse{.items = {{.type = ERewardItemType::Coin, .num = 5}}});
    const auto coins = Player().coin;
    TapAndWait("award", 0.5);
    EXPECT_EQ(Player().coin, coins + 5);
    EXPECT_FALSE(IsSeen("rankBoard/own")) << "nothing is left there";
}

TEST_F(RankWindowTest, WhatWasCollectedElsewhereIsOfferedNoMore) {
    const auto clubs = [](int status) {
        return RankData{.type = ERankType::Club, .timeRemain = 5000, .awardStatus = status};
    };
    OpenWith({League(1, 1), clubs(1)});
    Tap(FindText("Clubs"));
    // Changed between the opening and the tap: the window still offers the reward, while the
    // server already counts it as collected. In the test of the clubs above the status stays 1,
    // and there the button stays too.
    ReplyTo("RankInfo", std::vector{League(1, 1), clubs(0)});
    ReplyTo("ClubRankAward", EErrorCode::ClubAwardRepeat);
    TapAndWait("award", 0.5);
    EXPECT_FALSE(IsSeen("award"));
}

TEST_F(RankWindowTest, NationsAreRankedByTheirPins) {
    OpenWith({League(1, 1)});
    // Such rows carry a nation and no name, so the board has to show flags in place of players.
    const auto nation = [](int place, int id, int pins) {
        return PlayerRankData{.rankPos = place, .playerInfo = PlayerInfo{.nationId = id}, .value = pins};
    };
    RankData nations{.type = ERankType::HitPin, .rankList = {nation(1, 71, 5400), nation(2, 10, 900)}};
    nations.lastTopThreeList = nations.rankList;
    // Nation 0 tells nothing, so the row must take its flag from the player's own 115 below.
    nations.selfData = nation(1200, 0, 7);
    Player().nationId = 115;
    // The board is switched on and filled directly, past the window and its tabs, because the
    // answer above has only the ladder in it.
    auto& board = Find("rankBoard").Need<RankBoardView>();
    board.Owner().SetActive(true);
    board.Show(nations, 5000);
    Run(0.1);
    std::vector<std::string> scores;
    for (auto* row : board.Owner().AllInChildren<RankItemView>(false)) {
        EXPECT_TRUE(NeedDeep(row->Owner(), "nationImg").IsActive()) << "the player's own is known here";
        EXPECT_FALSE(NeedDeep(row->Owner(), "player").IsActive());
        scores.push_back(TextOf(row->Owner(), "score"));
    }
    // Two nations and the player's own row. The order in the tree doesn't matter here, so it isn't
    // checked.
    EXPECT_THAT(scores, UnorderedElementsAre("5,400", "900", "7"));
    // lastTopThreeList has two entries, so the third stand must stay hidden, and so must the first
    // one that is meant for a player.
    EXPECT_TRUE(IsSeen("secondNation"));
    EXPECT_FALSE(IsSeen("thirdNation"));
    EXPECT_FALSE(IsSeen("first"));
}

TEST_F(RankWindowTest, SeasonsRewardIsInAChest) {
    SeasonRewardInfo info{.lastLevel = 2, .rankPos = 1, .level = 3};
    // Given in another order than shown: the window puts item 18 with its 4 first, then item 11
    // with its 6, and the coins last.
    info.rewardList = {{.type = ERewardItemType::Fragment, .itemId = 11, .num = 6},
                       {.type = ERewardItemType::Fragment, .itemId = 18, .num = 4},
                       {.type = ERewardItemType::Coin, .num = 700}};
    Player().eloSeason = 9;
    for (int visit = 0; visit < 2; visit++) {
        // Without a season of its own the reward is for the one before the player's: 9 - 1 = 8. A
        // given season wins over that, hence 5 on the second visit.
        if (visit) info.season = 5; // the player was away for long
        Player().seasonRewardInfo = info;
        Open(EWindow::SeasonReward);
        EXPECT_EQ(TextOf("season"), visit ? "Season 5" : "Season 8");
        std::vector<std::string> lines;
        for (const auto& line : Find("rewards/content").Children())
            lines.push_back(NeedChild(*line, "num").Need<Text>().Shown());
        EXPECT_THAT(lines, ElementsAre("x4", "x6", "x700"));
        Run(2);
        TapAndWait("get");
        EXPECT_TRUE(IsOpen(EWindow::OpenBox));
        EXPECT_FALSE(IsOpen(EWindow::SeasonReward));
        // The leagues follow once the chest is closed, as level 3 is above lastLevel 2.
        ui->GetPopupWindow(EWindow::OpenBox)->Close();
        Run(5);
        EXPECT_TRUE(IsOpen(EWindow::LadderCoinWnd)) << "the player has gone up";
        ui->ClearAll();
    }
}

TEST_F(RankWindowTest, AllThatASeasonBringsIsSeenAtOnce) {
    SeasonRewardInfo info{.lastLevel = 8, .rankPos = 1, .level = 8};
    for (int ball : {42, 2, 7, 8, 14, 21, 11, 18})
        info.rewardList.push_back({.type = ERewardItemType::Equip, .itemId = ball, .num = 1});
    Player().seasonRewardInfo = info;
    Open(EWindow::SeasonReward);
    Run(3);
    const Object& list = Find("rewards");
    const auto& lines = Find("rewards/content").Children();
    ASSERT_EQ(lines.size(), 8u);
    // The lower edge of the last line, in the coordinates of the list: its position less half its
    // height. One unit of slack is left for rounding.
    const float bottom = list.ToLocal(lines.back()->Position()).y - lines.back()->rect->Size().y / 2;
    EXPECT_GE(bottom, list.rect->LocalRect().Min().y - 1);
}

TEST_F(RankWindowTest, LeaguesPromiseTheSameEverywhere) {
    Open(EWindow::LadderTournament);
    // Collects just the texts called "num" or "coins" and sorts them, so that windows with another
    // arrangement can be compared.
    const auto numbers = [](const Object& parent) {
        std::vector<std::string> shown;
        for (Text* text : parent.AllInChildren<Text>())
            if (text->Owner().name == "num" || text->Owner().name == "coins") shown.push_back(text->Shown());
        std::ranges::sort(shown);
        return shown;
    };
    std::vector<std::vector<std::string>> onTheWay, onPages;
    // The rows run from the highest league down and the pages from the lowest up. Putting each row
    // in front turns the order round.
    for (LadderTourItemView* row : Find("leagues").AllInChildren<LadderTourItemView>())
        onTheWay.insert(onTheWay.begin(), numbers(NeedDeep(row->Owner(), "rewards"))); // the highest first
    Open(EWindow::LadderCoinWnd, ShowOption::Data(LeaguesData{0}));
    for (LadderCoinItem* page : Find("leagues").AllInChildren<LadderCoinItem>())
        onPages.push_back(numbers(page->Owner()));
    EXPECT_EQ(onTheWay, onPages);

    // In the league itself, its coins stand below.
    RankData league = League(7, 7);
    OpenWith({league});
    std::vector<std::string> inLeague = numbers(Find("leagueBoard/own/ownRow/gifts"));
    // Levels count from 1, the pages from 0: level 2 is found at index 1.
    std::vector<std::string> promised = onPages.at(std::size_t(league.selfData->level) - 1);
    // Tells coins by their length alone: "x12" stays, while "x1,500" has six characters and goes.
    // Gifts must therefore stay within four characters and coins above them.
    std::erase_if(promised, [](const std::string& text) { return text.size() > 4; }); // coins
    EXPECT_EQ(inLeague, promised);
}

TEST_F(RankWindowTest, OutsideTheLeagueTheNewRatingFollows) {
    Player().tag = 0;
    Player().SetEloScore(1900);
    // The old season's 2412 names the league on the first page, while the 1900 set above is what
    // the second page arrives at.
    Player().seasonRewardInfo = SeasonRewardInfo{.seasonEloScore = 2412, .rewardCoin = 40000};
    Open(EWindow::SeasonReward);
    EXPECT_EQ(TextOf("oldLeague"), "Crest League");
    // The same button serves twice: here it leads on to the new season, and after the count it
    // closes the window.
    Tap("ok");
    EXPECT_EQ(TextOf("season"), "New season");
    Run(6);
    EXPECT_EQ(TextOf("score"), "1900");
    TapAndWait("ok");
    EXPECT_FALSE(IsOpen(EWindow::SeasonReward));
}

TEST_F(RankWindowTest, ANewLeagueIsShownAfterTheOldOne) {
    // Names the leagues whose page has its own mark switched on. ElementsAre with one name thus
    // also proves that no other page is marked.
    const auto marked = [&] {
        std::vector<std::string> leagues;
        for (auto* page : Find("leagues").AllInChildren<LadderCoinItem>())
            if (page->Tip().IsActiveSelf())
                leagues.push_back(NeedChild(page->Owner(), "league").Need<Text>().Shown());
        return leagues;
    };
    const auto middle = [&] { return Find("leagues").Need<Carousel>().Current(); };
    // Starts in the middle of the pages. The 200 are canvas units, and Scale turns them into
    // pixels, so the drag reaches equally far on any screen. To the right means one page back, as
    // 2 becomes 1 below.
    const auto drag = [&] {
        const Vec2 from = Canvas::Main().ToScreen(Find("leagues").Position());
        Drag(from, from + Vec2{200 * Canvas::Main().Scale(), 0});
    };
    const auto open = [&](LeaguesData leagues) { Open(EWindow::LadderCoinWnd, ShowOption::Data(leagues)); };
    // The first number is the league to arrive at, the second the one before it. The mark starts
    // on the old one, Pier League, and ends on Pine League.
    open({2, 1});
    EXPECT_THAT(marked(), ElementsAre("Pier League"));
    Run(1.2);
    Back(5); // in the middle of it
    // Closing it midway must leave nothing behind, so the second opening is led the whole way
    // again.
    open({2, 1});
    // Neither this tap nor the drag may turn the player away while they are led. Once that is
    // over, the same drag works.
    Tap("left");
    drag();
    EXPECT_EQ(middle(), 2) << "the player is led there";
    Run(4);
    EXPECT_THAT(marked(), ElementsAre("Pine League"));
    EXPECT_EQ(middle(), 2);
    drag();
    EXPECT_EQ(middle(), 1);
    Back();
    // Past the end, the last league is marked instead of none.
    open({99});
    EXPECT_EQ(marked().size(), 1u) << "the last one there is";
}

TEST_F(RankWindowTest, TheWayUpShowsThePlayersLeague) {
    Player().SetEloScore(1000);
    Open(EWindow::LadderTournament);
    EXPECT_EQ(TextOf("rating"), "1000");
    EXPECT_TRUE(FindText("Pine League").IsActive());
    const auto rows = Find("leagues").AllInChildren<LadderTourItemView>();
    const auto crest = std::ranges::find_if(
        rows, [](LadderTourItemView* row) { return TextOf(row->Owner(), "alley") == "Crest League"; });
    // Stops here if the row is missing, as the next line would otherwise read past the end of the
    // rows.
    ASSERT_NE(crest, rows.end());
    EXPECT_EQ(NeedDeep((*crest)->Owner(), "ballRow").Children().size(), 4u) << "as many as have room";
}

}

}
