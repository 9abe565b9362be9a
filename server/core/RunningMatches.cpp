#include "server/core/RunningMatches.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/core/PushedFrame.h"
#include "server/rules/Belongings.h"
#include "server/rules/Farewells.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/store/KeptMatches.h"

namespace game::server {

RunningMatches::RunningMatches(Store& store, const Connections& connections)
    : store(store), connections(connections) {
    Restore();
}

void RunningMatches::Restore() {
    const std::vector<MatchPlan> kept = KeptMatches::All(store.database);
    for (const MatchPlan& plan : kept) {
        if (plan.isOverHttp) continue;
        const auto open = [&] {
            RunningMatch& running = Open(plan, KeptMatches::TurnsOf(store.database, plan.id));
            running.match->ForgetRecords(kept.size()); // for which there is no room
        };
        // While the server is closed to players, none can go on.
        const bool isOpen = store.world.closedNotice.empty() && engine::RunGuarded("kept match", open);
        if (isOpen) continue;
        matches.erase(plan.id);
        engine::RunGuarded("kept match", [&] { CallOff(store, plan); });
    }
}

RunningMatch* RunningMatches::LatestOf(PlayerId player) {
    const std::string* id = FindIn(latest, player);
    return id ? Find(*id) : nullptr;
}

bool RunningMatches::IsPlaying(PlayerId player) {
    const RunningMatch* running = LatestOf(player);
    return running && !running->IsSettled();
}

// ---- their beginning

RunningMatch& RunningMatches::Begin(const MatchPlan& plan, std::array<int, 2> requestIds) {
    for (PlayerId player : plan.players) {
        std::erase_if(store.lobby.arranged, [&](auto& other) { return other.second.match.Has(player); });
        if (IsPlaying(player)) Leave(*LatestOf(player), player);
    }
    RunningMatch& running = Open(plan);
    running.requestIds = requestIds;
    return running;
}

// `outside` is all that the match asks and tells. It refers to this object, which owns the match.
RunningMatch& RunningMatches::Open(const MatchPlan& plan, const std::vector<std::string>& keptTurns) {
    const std::array<PlayerId, 2> players = plan.players;
    Match::Outside outside{.now = store.world.now, .isOwnServer = [this] { return store.IsOwnServer(); }};
    outside.tell = [this, players](int seat, const ResponseWrapper& frame) {
        connections.Send(players[seat], frame);
    };
    outside.keep = [this, id = plan.id](int turn, const std::string& record) {
        KeptMatches::KeepTurn(store.database, id, turn, record);
    };
    outside.silence = [this, players](int seat) { return connections.SilenceOf(players[seat]); };
    const MatchLane lane = LaneOf(store.tables, plan.configId, plan.pinShape);
    outside.believes = [this, players, lane](int seat, const ToldThrow& told) {
        return Believes(players[seat], told, lane);
    };

    auto match = std::make_unique<Match>(plan, std::move(outside), keptTurns);
    RunningMatch& running = matches[plan.id];
    running.match = std::move(match);
    for (int seat : {0, 1}) {
        const PlayerId player = players[seat];
        latest[player] = plan.id;
        store.lobby.playing.insert(player);
        running.match->SetHere(seat, connections.Find(player));
    }
    return running;
}

bool RunningMatches::Believes(PlayerId player, const ToldThrow& told, const MatchLane& lane) {
    Visit visit(store, {player});
    const char* fault = FindFault(told, store.tables, visit.Mine<Equipment>().owned, lane);
    if (fault) engine::LogWarning(engine::Concat("Player ", player, " sent an impossible throw: ", fault));
    return !fault;
}

// ---- their end

void RunningMatches::Leave(RunningMatch& running, PlayerId player) {
    running.match->Leave(running.SeatOf(player));
    Settle(running);
}

void RunningMatches::EndByRequest(PlayerId player, const std::string* match) {
    RunningMatch* running = LatestOf(player);
    if (!running || running->IsSettled()) return;
    const MatchPlan& plan = running->Plan();
    if (plan.partner == player || (match && plan.id != *match)) return;
    endedByRequests.push_back(plan.id); // first, since the request may fail in any of the next steps
    const int seat = plan.SeatOf(player);
    // The player's game hasn't even shown the lane yet.
    const bool isBefore = match && plan.type == EMatchType::FriendChallenge && !running->match->HasCome(seat);
    if (isBefore)
        running->match->CallOff();
    else
        running->match->Vanish(seat);
    Settle(*running, player);
}

void RunningMatches::Settle(RunningMatch& running, PlayerId gone) {
    if (running.IsSettled()) return;
    const Match& match = *running.match;
    MatchOutcome outcome = OutcomeOf(match.Ended().value(), match.plan.type, store.IsOwnServer());
    for (std::size_t seat : {0, 1}) {
        const PlayerId player = match.plan.players[seat];
        outcome.isAway[seat] = player == gone || !connections.Find(player);
    }
    // This is first, so that no restart in between can part the two players.
    BeginFarewell(store, match.plan, gone);
    running.results = SettleMatch(store, match.plan, outcome, match.Progress());
    running.endedAt = store.world.now();
    for (PlayerId player : match.plan.players) store.lobby.playing.erase(player);
    if (match.Ended()->IsEarly())
        for (int seat : {0, 1}) TellEnd(running, seat);
}

void RunningMatches::TellEnd(const RunningMatch& running, int seat) {
    const MatchEndResponseData& result = running.results.value().at(std::size_t(seat));
    connections.Send(running.Plan().players[seat], PushedFrame(EMessageType::MatchEnd, result));
}

// ---- steps

void RunningMatches::Step() {
    {
        const NoDiskWait many(store.database);
        for (auto& [id, running] : matches)
            engine::RunGuarded("match", [&running = running] { running.match->Step(); });
    }
    engine::RunGuarded("ended matches", [&] { SettleAnewAfterFailures(); });
    SettleEnded();
}

// Requests to the game server can end matches. If such a request fails later, all that it has changed is
// undone, and so are the prizes: the match is still in the database.
void RunningMatches::SettleAnewAfterFailures() {
    const std::vector<std::string> ended = std::exchange(endedByRequests, {});
    for (const std::string& id : ended)
        if (RunningMatch* running = Find(id); running && KeptMatches::IsKept(store.database, id))
            running->results.reset(); // so that SettleEnded does it again
}

// Only a few at once, since everybody waits for it. The others come next time.
void RunningMatches::SettleEnded() {
    int settled = 0;
    for (auto& [id, running] : matches) {
        if (settled >= kSettledAtOnce) return;
        if (!running.match->Ended() || running.IsSettled()) continue;
        const bool isDone = engine::RunGuarded("match", [&running = running, this] { Settle(running); });
        if (isDone) settled++;
    }
}

void RunningMatches::ForgetOld() {
    constexpr double kMemory = 300; // seconds for which ended matches are kept: some games are behind
    const auto isOld = [now = store.world.now()](double since) { return now > since + kMemory; };
    std::erase_if(matches, [&](const auto& match) {
        const RunningMatch& running = match.second;
        const auto isLatestOf = [&](PlayerId player) { return LatestOf(player) == &running; };
        const bool isOfNobody = std::ranges::none_of(running.Plan().players, isLatestOf);
        return running.IsSettled() && (isOld(running.endedAt) || isOfNobody);
    });
    std::erase_if(latest, [&](auto& match) { return !matches.contains(match.second); });
    std::erase_if(store.lobby.farewells, [&](auto& farewell) { return isOld(farewell.second.since); });
    for (auto& [id, running] : matches) running.match->ForgetRecords(matches.size());
}

}
