#include "tools/src/journey/FirstDays.h"

#include "common/records/AccountRecords.h"
#include "engine/platform/Screen.h"
#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/guide/GuideOverlay.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "server/rules/Belongings.h"
#include "server/rules/Mails.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Offers.h"

#include <cmath>
#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr float kPatience = 20, kSettled = 1; // seconds

bool Fail(Stage& stage, const std::string& what) {
    stage.TakePicture("lost");
    std::fprintf(stderr, "%s\n", what.c_str());
    return false;
}

// The one place that a guide leaves free.
const Object* Lit() {
    const Object* masks = GuideOverlay::Current()->Owner().FindDeep("masks");
    return masks->IsActive() ? masks->FindDeep("centre") : nullptr;
}

bool TouchLit(Stage& stage, const char* picture) {
    if (!stage.RunUntil([] { return Lit() != nullptr; }, kPatience))
        return Fail(stage, Concat("No guide points at ", picture));
    stage.Run(kSettled);
    stage.TakePicture(picture);
    if (!Lit()) return Fail(stage, Concat("The guide has left ", picture));
    stage.Tap(*Lit());
    stage.Run(kSettled);
    return true;
}

}

bool IsFront(EWindow id) {
    const WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable();
}

bool GoTo(Stage& stage, ELobbyPage page) {
    const Object* tabs = FindSeen("tabs");
    if (!tabs) return Fail(stage, "The lobby wasn't reached.");
    stage.Tap(*tabs->Children()[std::size_t(page)]);
    stage.Run(kSettled);
    return tabs->Need<TabBar>().Current() == int(page) ||
           Fail(stage, Concat(NameOf(kLobbyTabs[std::size_t(page)].home), " can't be touched."));
}

bool FollowNews(Stage& stage) {
    const auto isThere = [] {
        const Object *lit = Lit(), *tabs = FindSeen("tabs");
        if (!lit || !tabs) return false;
        const Object& friends = *tabs->Children()[std::size_t(ELobbyPage::Social)];
        return (Stage::MiddleOf(*lit) - Stage::MiddleOf(friends)).Length() < 5;
    };
    while (stage.RunUntil(isThere, 2))
        if (!TouchLit(stage, "news") || !GoTo(stage, ELobbyPage::LobbyPlay)) return false;
    return true;
}

namespace {

// A guide that is to change what the player has.
class Led {
public:
    Led(Stage& stage, StageServers& servers) : stage(stage), servers(servers), before(Equipment()) {}

    // Nothing keeps the player, and the server knows, too.
    bool HasEnded(ETutorialType guide, ELobbyPage next, bool changes = true) const {
        if (!GoTo(stage, next)) return false;
        if (!std::ranges::count(Kept<server::Profile>().tutorials, int(guide)))
            return Fail(stage, Concat("The server doesn't know that guide ", int(guide), " is over."));
        return !changes || Equipment() != before ||
               Fail(stage, Concat("Guide ", int(guide), " has led to nothing."));
    }

private:
    template <class T> T Kept() const { // by the server
        server::Store& store = servers.Now().store;
        return server::Visit(store, {store.PlayerOf(Session::token)}).Mine<T>();
    }
    std::string Equipment() const { return WriteJson(Kept<server::Equipment>()); }

    Stage& stage;
    StageServers& servers;
    const std::string before;
};

// ---- matches

}

bool PlayMatch(Stage& stage) {
    constexpr float kLongestTurn = 90, kLook = 2;
    Bowler bowler(stage);
    const auto isOver = [] { return IsFront(EWindow::MatchResult); };
    while (!isOver()) {
        const auto goesOn = [&] { return bowler.IsAsked() || isOver(); };
        for (float waited = 0; !stage.RunUntil(goesOn, kLook); waited += kLook) {
            if (waited > kLongestTurn) return Fail(stage, "The match stands still.");
            stage.TakePicture("opponent");
        }
        if (!isOver() && !bowler.Throw()) return Fail(stage, "The throw has no end.");
    }
    stage.Run(4); // until the prize has been counted
    stage.TakePicture("MatchResult");
    return true;
}

namespace {

bool HasWon() { return Module<MatchInfoKeeper>::Instance()->matchResult->win; }

bool OpenCard(Stage& stage) {
    constexpr Look kCard[] = {{"card1/card", "card"}};
    return LookAt(stage, kCard);
}

// With the first victory comes a second card, which is no longer blue.
bool OpenGoldCard(Stage& stage) {
    constexpr Look kGoldCard[] = {{"card2/card", "gold-card"}};
    PassRewards(stage);
    stage.Run(3); // until the row has turned
    stage.TakePicture("gold-cards");
    if (!LookAt(stage, kGoldCard)) return false;
    PassRewards(stage);
    return FindSeen("card2/done") || Fail(stage, "The first gold card isn't free.");
}

// Until one is won, whose cards the player is led to.
bool WinFirstCard(Stage& stage) {
    constexpr int kMost = 6;
    constexpr Look kAgain[] = {{"again"}};
    for (int match = 0; match < kMost; match++) {
        if (!PlayMatch(stage)) return false;
        if (HasWon())
            return (Lit() || Fail(stage, "No guide leads to the first card.")) && OpenCard(stage) &&
                   OpenGoldCard(stage);
        if (!LookAt(stage, kAgain)) return false;
    }
    return Fail(stage, "The player never wins.");
}

bool LeaveMatch(Stage& stage) {
    constexpr Look kLeave[] = {{"bottom/leave"}};
    return LookAt(stage, kLeave) && RefuseOffers(stage) && FollowNews(stage);
}

bool PlayAnother(Stage& stage) {
    constexpr Look kPlay[] = {{"modes/play"}, {"maps/play"}};
    constexpr Look kLeft[] = {{"left"}};
    if (!GoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !FollowNews(stage)) return false;
    while (FindSeen("modes")->Need<Carousel>().Current() > 0)
        if (!LookAt(stage, kLeft)) return false;
    return LookAt(stage, kPlay) && PlayMatch(stage) && (!HasWon() || OpenCard(stage)) && LeaveMatch(stage);
}

// ---- what a letter brings

// It has come overnight. Whatever the matches were worth, each day begins with the same coins, at eight.
bool TakeLetter(Stage& stage, StageServers& servers, const char* day, std::vector<Item> gifts) {
    constexpr double kDay = 24 * 3600, kEight = 8 * 3600;
    constexpr Look kMail[] = {{"topbar/mail", "mail"}, {"receiveAll"}};
    constexpr Look kClose[] = {{"MailList/close"}};
    server::Store& store = servers.Now().store;
    server::Visit visit(store, {store.PlayerOf(Session::token)});
    server::SendMail(visit, visit.me,
                     {.title = "For you", .sender = "Lanecrest", .reward = std::move(gifts)});
    visit.Mine<server::Wallet>() = {.coin = 3000, .cash = 50};
    visit.Save();
    World::Quit();
    stage.Run(0);
    servers.ahead += kDay - std::fmod(store.world.now(), kDay) + kEight;
    stage.BeginChapter(day);
    StartAsKnownGuest([] {});
    const auto isFree = [] { // a notice may lie over it
        const Object* mail = FindSeen("topbar/mail");
        return mail && IsTouchable(*mail);
    };
    if (!RefuseOffers(stage) || !stage.RunUntil(isFree, kPatience) || !LookAt(stage, kMail)) return false;
    PassRewards(stage);
    return LookAt(stage, kClose);
}

// ---- the guides

bool OpenFreeChest(Stage& stage, StageServers& servers) {
    const Led led(stage, servers);
    constexpr Look kClose[] = {{"all/close"}};
    stage.Run(4); // it flies into the shop
    return GoTo(stage, ELobbyPage::Shop) && TouchLit(stage, "free-chest") && OpenChest(stage, "chest") &&
           LookAt(stage, kClose) && led.HasEnded(ETutorialType::Chest, ELobbyPage::Rank);
}

bool LevelUp(Stage& stage, StageServers& servers) {
    const Led led(stage, servers);
    constexpr Look kLevelUp[] = {{"levelUp", "levels-up"}};
    constexpr Look kClose[] = {{"close"}};
    if (!TouchLit(stage, "to-the-balls") || !TouchLit(stage, "ball-to-level-up") || !LookAt(stage, kLevelUp))
        return false;
    PassRewards(stage);
    return LookAt(stage, kClose) && led.HasEnded(ETutorialType::EquipLevelup, ELobbyPage::Shop);
}

bool SwapBalls(Stage& stage, StageServers& servers) {
    const Led led(stage, servers);
    constexpr Look kSwap[] = {{"slot/card"}, {"menu/swap"}};
    constexpr Look kDone[] = {{"done"}};
    if (!GoTo(stage, ELobbyPage::Equip)) return false;
    PullDownTo(stage, "slot/card"); // the line-up is above all balls
    return LookAt(stage, kSwap) && TouchLit(stage, "swap-one") && TouchLit(stage, "swap-with") &&
           LookAt(stage, kDone) && led.HasEnded(ETutorialType::BallChange, ELobbyPage::Shop);
}

bool MakeBall(Stage& stage, StageServers& servers) {
    const Led led(stage, servers);
    constexpr Look kPast[] = {{"pageTabs"}};
    return TouchLit(stage, "to-the-balls-for-shards") && TouchLit(stage, "to-the-shards") &&
           TouchLit(stage, "shards-to-a-ball") && LookAt(stage, kPast) &&
           led.HasEnded(ETutorialType::FragmentCompound, ELobbyPage::Shop);
}

bool SeeSeasonPass(Stage& stage, StageServers& servers) {
    const Led led(stage, servers);
    constexpr Look kPass[] = {{"token", "season-pass"}, {"TokenWnd/close"}};
    if (!GoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !FollowNews(stage) ||
        !RefuseOffers(stage))
        return false;
    if (!FindSeen("seasonArrow")) return Fail(stage, "No arrow points at the season pass.");
    return LookAt(stage, kPass) && RefuseOffers(stage) &&
           led.HasEnded(ETutorialType::TokenAward, ELobbyPage::Shop, false);
}

}

bool SpendFirstDays(Stage& stage, StageServers& servers) {
    const std::vector<Item> balls = {{.id = 42, .type = EItemType::Equip, .num = 9},
                                     {.type = EItemType::Coin, .num = 5000}};
    const std::vector<Item> shards = {{.id = 5, .type = EItemType::Fragment, .num = 40}};
    return WinFirstCard(stage) && LeaveMatch(stage) && OpenFreeChest(stage, servers) && PlayAnother(stage) &&
           TakeLetter(stage, servers, "second day", balls) && PlayAnother(stage) && LevelUp(stage, servers) &&
           SwapBalls(stage, servers) && TakeLetter(stage, servers, "third day", shards) &&
           PlayAnother(stage) && MakeBall(stage, servers) && SeeSeasonPass(stage, servers);
}
