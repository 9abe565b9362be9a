#include "tools/src/journey/FirstDays.h"

#include "common/records/AccountRecords.h"
#include "engine/base/Concat.h"
#include "engine/scene/World.h"
#include "game/net/Session.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "server/rules/Belongings.h"
#include "server/rules/Mails.h"
#include "tools/src/journey/Guides.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Matches.h"
#include "tools/src/journey/Shop.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

#include <cmath>

using namespace engine;
using namespace game;

namespace {

template <class T> T ReadRecord(StageServers& servers) { // of the player, as the server keeps it
    server::Store& store = servers.Now().store;
    return server::Visit(store, {store.PlayerOf(Session::token)}).Mine<T>();
}

// Goes the way that a guide leads, then to the next page. False, and told, when the guide keeps the player,
// the server doesn't know that it is over, or nothing has come of it.
bool FollowGuide(Stage& stage, StageServers& servers, ETutorialType guide, bool (*way)(Stage&),
                 ELobbyPage next) {
    const auto equipment = [&] { return WriteJson(ReadRecord<server::Equipment>(servers)); };
    const std::string before = equipment();
    if (!way(stage) || !GoTo(stage, next)) return false;
    if (std::ranges::count(ReadRecord<server::Profile>(servers).tutorials, int(guide)) == 0)
        return Fail(stage, Concat("The server doesn't know that guide ", int(guide), " is over."));
    const bool changesEquipment = guide != ETutorialType::TokenAward; // which only shows the season pass
    if (changesEquipment && equipment() == before)
        return Fail(stage, Concat("Guide ", int(guide), " has led to nothing."));
    return true;
}

// ---- matches

// With the first victory comes a second card, which is no longer blue.
bool OpenGoldCard(Stage& stage) {
    PassRewards(stage);
    stage.Run(3); // until the row has turned
    stage.TakePicture("gold-cards");
    if (!LookAt(stage, {{"card2/card", "gold-card"}})) return false;
    PassRewards(stage);
    return FindSeen("card2/done") || Fail(stage, "The first gold card isn't free.");
}

// Plays until a match is won. Then a guide leads to its cards.
bool WinFirstCard(Stage& stage) {
    constexpr int kMostMatches = 6;
    for (int match = 0; match < kMostMatches; match++) {
        if (!PlayMatch(stage)) return false;
        if (HasWonMatch()) {
            if (!FindLit()) return Fail(stage, "No guide leads to the first card.");
            return OpenFreeCard(stage) && OpenGoldCard(stage);
        }
        if (!LookAt(stage, {{"again"}})) return false;
    }
    return Fail(stage, "The player never wins.");
}

bool LeaveMatch(Stage& stage) {
    return LookAt(stage, {{"bottom/leave"}}) && RefuseOffers(stage) && FollowNews(stage);
}

bool PlayAnother(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !FollowNews(stage)) return false;
    const Object* modes = FindSeen("modes");
    if (!modes) return Fail(stage, "The lobby has no modes.");
    const auto& cards = modes->Need<Carousel>();
    for (int left = cards.Count(); left > 0 && cards.Current() > 0; left--) // to the first, the ladder
        if (!LookAt(stage, {{"left"}})) return false;
    if (!LookAt(stage, {{"modes/play"}, {"maps/play"}}) || !PlayMatch(stage)) return false;
    return (!HasWonMatch() || OpenFreeCard(stage)) && LeaveMatch(stage);
}

// ---- letters

// What the player finds on the next day: a letter, and the same coins whatever the matches were worth.
void PrepareNextDay(server::Store& store, std::vector<Item> gifts) {
    server::Visit visit(store, {store.PlayerOf(Session::token)});
    server::SendMail(visit, visit.me,
                     {.title = "For you", .sender = "Lanecrest", .reward = std::move(gifts)});
    visit.Mine<server::Wallet>() = {.coin = 3000, .cash = 50};
    visit.Save();
}

// The player comes back at eight on the next day.
void BeginDay(Stage& stage, StageServers& servers, const char* day) {
    constexpr double kDay = 24 * 3600, kEight = 8 * 3600; // seconds
    World::Quit();
    stage.Run(0);
    servers.ahead += kDay - std::fmod(servers.Now().store.world.now(), kDay) + kEight;
    stage.BeginChapter(day);
    StartAsGuest([] {});
}

// On the next day.
bool TakeLetter(Stage& stage, StageServers& servers, const char* day, std::vector<Item> gifts) {
    constexpr float kPatience = 20; // seconds
    PrepareNextDay(servers.Now().store, std::move(gifts));
    BeginDay(stage, servers, day);
    const auto isFree = [] { // a notice may lie over it
        const Object* mail = FindSeen("topbar/mail");
        return mail && IsTouchable(*mail);
    };
    if (!RefuseOffers(stage) || !stage.RunUntil(isFree, kPatience) ||
        !LookAt(stage, {{"topbar/mail", "mail"}, {"receiveAll"}}))
        return false;
    PassRewards(stage);
    return LookAt(stage, {{"MailList/close"}});
}

// ---- the guides, in the order in which they come

bool OpenFreeChest(Stage& stage) {
    stage.Run(4); // it flies into the shop
    return GoTo(stage, ELobbyPage::Shop) && TouchLit(stage, "free-chest") &&
           OpenAndLeaveChest(stage, "chest");
}

bool LevelUp(Stage& stage) {
    if (!TouchLit(stage, "to-the-balls") || !TouchLit(stage, "ball-to-level-up") ||
        !LookAt(stage, {{"levelUp", "levels-up"}}))
        return false;
    PassRewards(stage);
    return LookAt(stage, {{"close"}});
}

bool SwapBalls(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Equip)) return false;
    ScrollUpTo(stage, "slot/card"); // the line-up is above all balls
    return LookAt(stage, {{"slot/card"}, {"menu/swap"}}) && TouchLit(stage, "swap-one") &&
           TouchLit(stage, "swap-with") && LookAt(stage, {{"done"}});
}

bool MakeBall(Stage& stage) {
    return TouchLit(stage, "to-the-balls-for-shards") && TouchLit(stage, "to-the-shards") &&
           TouchLit(stage, "shards-to-a-ball") && LookAt(stage, {{"pageTabs"}});
}

bool SeeSeasonPass(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !FollowNews(stage) ||
        !RefuseOffers(stage))
        return false;
    if (!FindSeen("seasonArrow")) return Fail(stage, "No arrow points at the season pass.");
    return LookAt(stage, {{"token", "season-pass"}, {"TokenWnd/close"}}) && RefuseOffers(stage);
}

}

bool SpendFirstDays(Stage& stage, StageServers& servers) {
    using enum ETutorialType;
    const auto follow = [&](ETutorialType guide, bool (*way)(Stage&), ELobbyPage next = ELobbyPage::Shop) {
        return FollowGuide(stage, servers, guide, way, next);
    };
    // What the guides of each day need: Pebbles, to level this ball up, and shards for a Starling.
    const std::vector<Item> balls = {{.id = 42, .type = EItemType::Equip, .num = 9},
                                     {.type = EItemType::Coin, .num = 5000}};
    const std::vector<Item> shards = {{.id = 5, .type = EItemType::Fragment, .num = 40}};
    return WinFirstCard(stage) && LeaveMatch(stage) && follow(Chest, OpenFreeChest, ELobbyPage::Rank) &&
           PlayAnother(stage) && TakeLetter(stage, servers, "second day", balls) && PlayAnother(stage) &&
           follow(EquipLevelup, LevelUp) && follow(BallChange, SwapBalls) &&
           TakeLetter(stage, servers, "third day", shards) && PlayAnother(stage) &&
           follow(FragmentCompound, MakeBall) && follow(TokenAward, SeeSeasonPass);
}
