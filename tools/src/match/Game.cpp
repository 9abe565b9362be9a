#include "tools/src/match/Game.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/World.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/state/GameFramework.h"
#include "game/net/GameRequestManager.h"
#include "game/net/Session.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/match/Framing.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Offers.h"
#include "tools/stage/StageServers.h"

#include <cstdio>
#include <thread>

using namespace engine;
using namespace game;
using namespace std::chrono_literals;

WindowBase* Shown(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
}

const Object& In(EWindow id) {
    if (const WindowBase* window = Shown(id)) return window->Owner();
    throw Fault(Concat(NameOf(id), " isn't in front"));
}

void OpenCards(Stage& stage) {
    for (const auto& card : In(EWindow::MatchResult).FindDeep("cards")->Children()) {
        if (Seen("again")) return;
        stage.Tap(*card);
        stage.Run(0.8f);
        stage.TakePicture("card");
        stage.Run(3);
        stage.Tap(*In(EWindow::MatchResult).FindDeep("title")); // the reward has been seen
        stage.Run(1);
        stage.TakePicture("cards");
    }
}

namespace {

void KeepPace(SharedTable& table, int side, bool isLive) {
    static constexpr double kAhead = 0.05;
    static constexpr auto kFrame = 1ms; // answers need real time
    using Moment = std::chrono::time_point<std::chrono::steady_clock, std::chrono::duration<double>>;
    World::AddStep(Phase::End, "pace", [=, &table, begun = Moment()]() mutable {
        const double now = Clock::RealTime();
        const std::chrono::duration<double> played(now);
        // What a busy machine has lost isn't made up for: then a line would seem slower.
        begun = std::max(begun, Moment(std::chrono::steady_clock::now()) - played);
        if (isLive) std::this_thread::sleep_until(begun + played);
        table.games[side].time = now;
        do std::this_thread::sleep_for(kFrame);
        while (table.games[1 - side].time < now - kAhead);
    });
}

Framing framing;

void WriteDown(GameSide& seen) {
    const NewMatchPlay* match = NewMatchPlay::Current();
    if (!match || seen.count == int(seen.throws.size())) return;
    const auto& thrown = const_cast<NewMatchPlay*>(match)->Thrown();
    const MatchTurn turn = match->Turn();
    const bool isLate = thrown.timeout || (match->IsLocalTurn() && match->IsUploadLate());
    const bool counts = thrown.playbackData && !isLate;
    seen.throws[std::size_t(seen.count)] = {match->IsLocalTurn(),
                                            turn.replayCount,
                                            turn.roundIndex,
                                            turn.throwIndex,
                                            counts ? thrown.playbackData->pinStatus : 0,
                                            match->GetTotalScore(EPlayer::LocalPlayer),
                                            match->GetTotalScore(EPlayer::RemotePlayer)};
    seen.count++;
    seen.outside = std::max(seen.outside, framing.TakeCounted());
    seen.seconds.CountThrow();
}

// The game makes a new one by itself, before the player has to be asked.
bool HasNewConnection(Stage& stage) {
    stage.Run(1);
    return MatchConnection().IsConnectOpen() && !Shown(EWindow::CommonPopup);
}

bool IsFound() { return NewMatchPlay::Current(); }

// Again, when a search has failed and led back to its page.
bool SearchFrom(Stage& stage, EWindow page, const char* button) {
    const auto isAsked = [page] { return Shown(page); };
    while (!IsFound()) {
        if (!stage.RunUntil(isAsked, 10) || !Press(stage, button)) return false;
        stage.Run(1);
        stage.TakePicture("search");
        if (!stage.RunUntil([&] { return IsFound() || isAsked(); }, 40)) return false;
    }
    return true;
}

// From its card in the lobby to its first match.
bool EnterCup(Stage& stage) {
    constexpr int kCup = 2; // its card
    if (!RefuseOffers(stage)) return false;
    for (int card = 0; card < kCup; card++)
        if (!Press(stage, "right")) return false;
    stage.Run(1);
    const Object* cards = &In(EWindow::MainPage).FindDeep("modes")->Need<ScrollView>().Content()->Owner();
    stage.Tap(*cards->Children()[kCup]->FindDeep("play"));
    return SearchFrom(stage, EWindow::Tournament, "start");
}

// What the match has changed. Who has lost it watches a video, if there is one.
bool GoOnInCup(Stage& stage) {
    const MatchResultResponse& result = *Module<MatchInfoKeeper>::Instance()->matchResult;
    const bool hasWon = result.win && result.counts;
    if (In(EWindow::MatchResult).FindDeep("card1")->IsActive() != hasWon) return false;
    const char* on = Seen("tourVideo") ? "tourVideo" : "confirm";
    if (!Press(stage, on) || !stage.RunUntil([] { return Shown(EWindow::Tournament); }, 20)) return false;
    stage.Run(2);
    stage.TakePicture("cup");
    return true;
}

// A few steps more than the least, and the other player a few less.
bool Bet(Stage& stage, int side) {
    stage.RunUntil([] { return Shown(EWindow::MainPage); }, 20);
    stage.Run(2);
    OpenPage(stage, ELobbyPage::Social); // where a guide leads
    OpenPage(stage, ELobbyPage::LobbyPlay);
    if (!RefuseOffers(stage) || !Press(stage, "race")) return false;
    const auto race = [] { return Shown(EWindow::BowlingRace); };
    if (!stage.RunUntil(race, 5)) return false;
    stage.Run(1);
    stage.TakePicture("race");
    stage.Tap(*race()->Owner().FindDeep("bigwin")->FindDeep("play"));
    if (!stage.RunUntil([] { return Shown(EWindow::BowlingRaceBigWin); }, 5)) return false;
    for (int steps = 0; steps < 3 + side; steps++)
        if (!Press(stage, "plus")) return false;
    stage.TakePicture("bet");
    return SearchFrom(stage, EWindow::BowlingRaceBigWin, "play");
}

// By the makers' menu.
bool SearchOlder(Stage& stage) {
    if (!RefuseOffers(stage)) return false;
    const Object& trigger = *UIManager::Instance().Owner().Find("logTrigger");
    const Vec2 place = Canvas::Main().ToScreen(trigger.Position());
    stage.Pull(place, place, 2.5f);
    stage.Release();
    stage.Run(1);
    stage.TakePicture("makers");
    if (!Press(stage, "httpMatch")) return false;
    stage.Run(0.5f);
    stage.TakePicture("search");
    return stage.RunUntil(IsFound, 40);
}

// The winner's cards are gold at once, and a tap beside the price buys none.
bool BuyCard(Stage& stage) {
    const Object& result = In(EWindow::MatchResult);
    const Object& cards = *result.FindDeep("cards");
    if (!cards.IsActive()) return true;
    const Object& first = *cards.Children()[0];
    stage.Tap(*first.FindDeep("price"));
    stage.Run(4);
    stage.Tap(*result.FindDeep("title")); // the reward has been seen
    stage.Run(1);
    stage.TakePicture("bought");
    return first.FindDeep("item")->IsActive();
}

// Back to the next bet, and home.
bool SeeBalance(Stage& stage) {
    if (!Press(stage, "again") || !stage.RunUntil([] { return Shown(EWindow::BowlingRaceBigWin); }, 10))
        return false;
    stage.Run(2);
    stage.TakePicture("balance");
    if (!Press(stage, "close") || !Press(stage, "close") || !RefuseOffers(stage)) return false;
    stage.TakePicture("home");
    return true;
}

// Again, when a search has failed.
bool Search(Stage& stage, GameSide& seen) {
    const auto isSearching = [] { return Shown(EWindow::MatchSearch); };
    const auto isAsked = [] { return Shown(EWindow::MainPage) || Shown(EWindow::MapChooseWnd); };
    if (!isSearching() && !RefuseOffers(stage)) return false;
    while (!IsFound()) {
        while (!isSearching()) { // in the lobby, then in the hall
            if (!stage.RunUntil(isAsked, 10)) return false;
            stage.Run(0.5f);
            seen.seconds.Begin();
            stage.Tap(*UIManager::Instance().Front()->Owner().FindDeep("play"));
            stage.Run(0.5f);
        }
        stage.TakePicture("search");
        if (!stage.RunUntil([&] { return IsFound() || isAsked(); }, 40)) return false;
    }
    return true;
}

// The winner opens the free cards first, and the other one waits, or a sparring partner would come.
bool PlayAgain(Stage& stage, int side) {
    constexpr float kCard = 5, kCards = 2 * kCard;
    const NewMatchPlay* last = NewMatchPlay::Current();
    stage.Run(side ? 1 : 3); // in either order
    if (Seen("again")) stage.Run(kCards);
    OpenCards(stage);
    const auto isNext = [&] { return NewMatchPlay::Current() != last && !Shown(EWindow::MatchResult); };
    if (!Press(stage, "again") || !stage.RunUntil(isNext, 40)) return false;
    if (!stage.RunUntil([] { return Shown(EWindow::LuckyReward); }, 1)) return true;
    stage.TakePicture("lucky");
    if (!Press(stage, "watch")) return false;
    stage.Run(2);
    stage.Tap(*UIManager::Instance().Front()->Owner().FindDeep("cash"));
    return true;
}

bool ShowsScoreOf(const GameSide& seen) {
    if (seen.count == 0) return false;
    const SeenThrow& last = seen.throws[std::size_t(seen.count - 1)];
    const Object& score = *In(EWindow::MatchResult).FindDeep("matchScore");
    return score.Need<engine::Text>().Shown() == Concat(last.localTotal, " : ", last.remoteTotal);
}

// From the moment when both have agreed to the result.
bool Play(Stage& stage, GameSide& seen, const MatchOptions& options) {
    const Connection counted = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([&] { WriteDown(seen); });
    Bowler bowler(stage);
    if (!stage.RunUntil(IsFound, 40)) return false;
    stage.TakePicture("opponent");
    stage.Film(options.films);

    const auto isOver = [] { return Shown(EWindow::MatchResult) != nullptr; };
    const auto isWatching = [] {
        const NewMatchPlay* match = NewMatchPlay::Current();
        return match && match->currentThrow > 0 && !match->IsLocalTurn() && match->TurnTime() > 4;
    };
    bool hasWatched = false;
    for (int turn = 0;; turn++) {
        if (!stage.RunUntil([&] { return bowler.IsAsked() || isOver() || (!hasWatched && isWatching()); },
                            120))
            return false;
        if (!std::exchange(hasWatched, hasWatched || isWatching()) && hasWatched) {
            for (const char* moment : {"they-choose", "they-aim", "they-throw", "they-hit"}) {
                stage.TakePicture(moment);
                stage.Run(1.5f);
            }
        }
        if (!stage.RunUntil([&] { return bowler.IsAsked() || isOver(); }, 120)) return false;
        if (isOver()) break;
        if (options.cuts && turn == 1) {
            CutConnections();
            if (!HasNewConnection(stage)) return false;
        }
        const bool mayEnd = options.answers; // the turn, or the match, when something breaks
        const bool isThrown = mayEnd ? RunGuarded("throw", [&] { bowler.Throw(); }) : bowler.Throw();
        if (!isThrown && !mayEnd && !stage.RunUntil(isOver, 20)) return false;
    }
    stage.Film(false);
    stage.Run(3);
    stage.TakePicture("end");
    return options.breaks || options.answers || ShowsScoreOf(seen);
}

}

bool PlayMatch(SharedTable& table, int side, const MatchOptions& options) {
    GameSide& mine = table.games[side];
    if (options.meeting == Meeting::Older) {
        Makers::areShown = true; // the interface is looked at before the game has started
        setenv("LANECREST_MAKERS", "1", 1);
    }
    Stage stage(options.folder, options.size);
    if (options.frames) stage.FilmAll(options.frames);
    if (options.breaks) Expect(*options.breaks, table);
    if (options.answers) AnswerRetry();
    StartAsKnownGuest([&] {
        std::snprintf(mine.device, sizeof mine.device, "%s", Session::DeviceId().c_str());
        mine.isKnown = true;
        while (!table.isOpen) std::this_thread::sleep_for(1ms);
        Session::server = table.address;
        KeepPace(table, side, options.isLive);
        World::AddStep(Phase::End, "framing", [&] {
            framing.Look();
            mine.seconds.Look(Clock::FrameDelta());
        });
    });
    const auto play = [&](bool hasMet) { return hasMet && Play(stage, mine, options); };
    if (play(options.meeting == Meeting::Friends ? ChallengeAsFriends(stage, table, side)
             : options.meeting == Meeting::Club  ? ChallengeInClub(stage, table, side)
             : options.meeting == Meeting::Cup   ? EnterCup(stage)
             : options.meeting == Meeting::Bet   ? Bet(stage, side)
             : options.meeting == Meeting::Older ? SearchOlder(stage)
                                                 : Search(stage, mine)) &&
        (options.meeting != Meeting::Friends || Talk(stage, side)) &&
        (options.meeting != Meeting::Cup || GoOnInCup(stage)) &&
        (options.meeting != Meeting::Bet || (BuyCard(stage) && SeeBalance(stage))) &&
        (options.meeting != Meeting::PartnerAgain || play(ChallengePartner(stage))) &&
        (!options.again ||
         play(PlayAgain(stage, side) && (options.meeting != Meeting::Search || Search(stage, mine)))))
        return true;
    stage.TakePicture("stuck");
    const std::vector<std::string> log = GameLog::GetLogContent();
    constexpr std::size_t kLines = 30;
    for (std::size_t i = log.size() - std::min(log.size(), kLines); i < log.size(); i++)
        std::fprintf(stderr, "game %d: %s\n", side + 1, log[i].c_str());
    return false;
}
