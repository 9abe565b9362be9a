#include "server/core/MatchServer.h"

#include "common/Find.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "server/core/AbsentPlayers.h"
#include "server/core/PushedFrame.h"
#include "server/rules/Belongings.h"
#include "server/rules/Farewells.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/MatchResults.h"
#include "server/store/KeptMatches.h"

namespace game::server {

static constexpr double kSearchPatience = 12; // seconds; games repeat their search every third

MatchServer::MatchServer(Store& store, Wire wire)
    : store(store), connections(std::move(wire)), matches(store, connections) {
    RestoreHttpMatches(store);
    // Only rules call this, and both servers end together.
    store.lobby.endMatch = [this](PlayerId player, const std::string* match) {
        if (!match) StopWaiting(player);
        matches.EndByRequest(player, match);
    };
}

// ---- connections

void MatchServer::OnOpened(ConnectionId connection, std::string_view token, const std::string& from) {
    PlayerId player = 0;
    engine::RunGuarded("match server", [&] { player = store.PlayerOf(token); });
    if (!player) return connections.Close(connection);
    const bool hadAnother = connections.Put(player, connection, token);
    if (hadAnother) StopWaiting(player); // the game may have begun anew
    if (!from.empty()) store.lobby.addresses[player] = from;
    if (RunningMatch* running = matches.LatestOf(player))
        running->match->SetHere(running->SeatOf(player), true);
}

void MatchServer::OnReceived(ConnectionId connection, std::string_view frame) {
    const PlayerId player = connections.PlayerOn(connection);
    if (!player) return;
    store.lobby.lastSeen[player] = store.world.now(); // a game in a match sends no heartbeats
    const auto request = connections.Read(player, frame);
    if (request) engine::RunGuarded("match server", [&] { Answer(player, *request); });
}

void MatchServer::OnClosed(ConnectionId connection) {
    const PlayerId player = connections.PlayerOn(connection);
    if (!player) return;
    connections.Remove(player);
    StopWaiting(player);
    if (RunningMatch* running = matches.LatestOf(player))
        running->match->SetHere(running->SeatOf(player), false);
}

// Closes the connections of players who have signed in with another game since.
void MatchServer::CloseReplaced() {
    const std::vector<PlayerId> signedIn = std::exchange(store.lobby.signedIn, {});
    for (PlayerId player : signedIn) {
        const Connections::Line* line = connections.Find(player);
        if (!line || connections.IsPartner(player) || store.PlayerOf(line->token) == player) continue;
        const ConnectionId connection = line->id;
        OnClosed(connection);
        connections.Close(connection);
    }
}

void MatchServer::Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data) {
    ResponseWrapper reply{.action = request.action, .status = status, .requestId = request.requestId};
    if (!data.empty()) reply.data = std::move(data);
    connections.Send(player, reply);
}

void MatchServer::Answer(PlayerId player, const RequestWrapper& request) {
    static const std::map<std::string, Action> kActions = {
        {"MatchSearch", &MatchServer::OnSearch},
        {"MatchSearchCancel", &MatchServer::OnCancel},
        {"FriendChallengeReady", &MatchServer::OnChallengeReady},
        {"LeaveMatch", &MatchServer::OnLeave},
        {"MatchResult", &MatchServer::OnMatchResult},
        {GetString(EMessageType::SyncChatList), &MatchServer::OnReadChat},
        {GetString(EMessageType::SendMessage), &MatchServer::OnSendStamp},
    };
    const Action* found = FindIn(kActions, request.action);
    const Action action = found ? *found : &MatchServer::OnTurn;
    (this->*action)(player, request);
}

// ---- before a match

void MatchServer::OnSearch(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchSearchRequestData>(request);
    if (!data) return Reply(player, request, EErrorCode::DeserializeFailed);
    if (HasOtherTables(store.tables, data->requestPlayer))
        return Reply(player, request, EErrorCode::ConfigChanged);
    const int* latest = FindIn(cancelled, player);
    const bool wasCancelled = latest && *latest == request.requestId;
    if (wasCancelled) return Reply(player, request, EErrorCode::MatchSearching); // it was still on its way
    ready.erase(player);

    if (TellFoundAgainOrLeave(player, data->matchType, request.requestId)) return;
    if (PlaysOverHttp(store, player)) { // one match at a time
        StopHttpPlay(store, player);
        return Reply(player, request, EErrorCode::MatchSearching);
    }

    MatchWish wish = WishOf(store, player, *data);
    wish.isPartner = connections.IsPartner(player);
    PairOrWait(player, wish, request);
}

void MatchServer::PairOrWait(PlayerId player, const MatchWish& wish, const RequestWrapper& request) {
    if (const EErrorCode missing = MayEnter(store, player, wish); missing != EErrorCode::None) {
        searches.Remove(player);
        return Reply(player, request, missing);
    }
    const double now = store.world.now();
    const Company company = CompanyOf(store, player, wish.type);
    if (const auto opponent = FindOpponent(player, wish, company))
        return Pair(player, wish, request, *opponent);
    if (wish.isPartner) return;
    const Search* former = searches.Find(player);
    const double since = former ? former->since : now;
    searches.Put(player, {wish, company, request.requestId, since, now});
    store.lobby.playing.insert(player);
    Reply(player, request, EErrorCode::MatchSearching);
}

bool MatchServer::TellFoundAgainOrLeave(PlayerId player, EMatchType wanted, int requestId) {
    RunningMatch* running = matches.LatestOf(player);
    if (!running || running->IsSettled()) return false;
    const int seat = running->SeatOf(player);
    const bool isAnswerLost = !running->match->HasCome(seat) || running->requestIds[seat] == requestId;
    if (!isAnswerLost || wanted != running->Plan().type) {
        matches.Leave(*running, player); // the game has begun anew, or the player wants something else
        return false;
    }
    running->requestIds[seat] = requestId;
    TellFound(*running, player);
    return true;
}

std::optional<PlayerId> MatchServer::FindOpponent(PlayerId player, const MatchWish& wish,
                                                  const Company& company) {
    std::vector<PlayerId> suiting;
    if (!wish.isPartner)
        suiting = searches.Suiting(player, wish, company);
    else if (const Search* caller = searches.Find(calledFor); caller && caller->wish.Suits(wish))
        suiting = {calledFor};
    for (const PlayerId other : suiting) { // all of them search
        if (!wish.isPartner && HaveMetEnough(store, player, other)) continue;
        if (MayEnter(store, other, searches.Find(other)->wish) == EErrorCode::None) return other;
        searches.Remove(other); // the other player hears why with the next request
    }
    return {};
}

// `opponent`: another player who searches.
void MatchServer::Pair(PlayerId player, const MatchWish& wish, const RequestWrapper& request,
                       PlayerId opponent) {
    const Search search = *searches.Find(opponent);
    MatchPlan plan;
    try {
        plan = EnterMatch(store, player, wish, opponent, search.wish);
    } catch (const DatabaseError&) { // after any other error, both still search
        GiveUpSearch(opponent);
        Reply(player, request, EErrorCode::ServerInnerError);
        throw;
    }
    searches.Remove(opponent);
    searches.Remove(player);
    std::array<int, 2> requestIds{search.requestId, search.requestId};
    requestIds[plan.SeatOf(player)] = request.requestId;
    const RunningMatch& running = matches.Begin(plan, requestIds);
    for (PlayerId each : plan.players) TellFound(running, each);
}

void MatchServer::TellFound(const RunningMatch& running, PlayerId player) {
    const MatchPlan& plan = running.Plan();
    Visit visit(store, {player});
    MatchSearchResponseData found;
    static_cast<MatchResponse&>(found) = MatchOf(visit, plan, player);
    found.firstThrow = plan.SeatOf(player) == 0;
    found.betCoin = plan.type == EMatchType::BigWin ? plan.fee : 0;
    found.currentCoin = visit.Mine<Wallet>().coin;
    connections.Send(player, {.action = GetString(EMessageType::MatchSearch),
                              .data = NetMsgHelper::SerializeAndEncrypt(found),
                              .requestId = running.requestIds[plan.SeatOf(player)]});
}

// An opponent may be found at the same moment. As long as the player's game hasn't come to the match, nobody
// pays for it.
void MatchServer::OnCancel(PlayerId player, const RequestWrapper& request) {
    RunningMatch* running = matches.LatestOf(player);
    const bool isFound = running && !running->IsSettled();
    const bool isTooLate = isFound && running->match->HasCome(running->SeatOf(player));
    if (isFound && !isTooLate) {
        cancelled[player] = running->requestIds[running->SeatOf(player)];
        matches.Leave(*running, player);
    } else if (const Search* search = searches.Find(player); !isFound && search) {
        cancelled[player] = search->requestId;
        searches.Remove(player);
    }
    Reply(player, request, EErrorCode::None,
          NetMsgHelper::SerializeAndEncrypt(MatchSearchCancelResponseData{.cancelSuccess = !isTooLate}));
}

void MatchServer::GiveUpSearch(PlayerId player) {
    const Search* search = searches.Find(player);
    if (!search) return;
    // Players with a server of their own hear of a full disk from their game. The search goes on once there
    // is room.
    if (store.IsOwnServer() && Database::LacksRoom()) return;
    Reply(player, {.action = GetString(EMessageType::MatchSearch), .requestId = search->requestId},
          EErrorCode::ServerInnerError);
    searches.Remove(player);
}

void MatchServer::StopWaiting(PlayerId player) {
    searches.Remove(player);
    cancelled.erase(player);
    ready.erase(player);
}

std::vector<MatchServer::Waiting> MatchServer::WaitingFor(double seconds) const {
    std::vector<Waiting> waiting;
    for (const auto& [player, search] : searches.All())
        if (store.world.now() >= search.since + seconds) waiting.push_back({player, search.wish});
    return waiting;
}

// Friends have arranged a match. It begins once both games are ready, which this tells of one of them.
void MatchServer::OnChallengeReady(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<FriendChallengeReadyRequestData>(request);
    if (!data) return;
    if (const RunningMatch* begun = matches.Find(data->matchUuid)) {
        const MatchPlan& plan = begun->Plan();
        if (plan.Has(player)) TellReady(player, request, plan);
        return;
    }
    RecallRematch(store, player, data->matchUuid);
    const auto arranged = store.lobby.arranged.find(data->matchUuid);
    if (arranged == store.lobby.arranged.end() || !arranged->second.match.Has(player))
        return Reply(player, request, EErrorCode::ChallengeExpired);
    const MatchPlan plan = arranged->second.match;
    searches.Remove(player);
    StopHttpPlay(store, player);
    ready[player] = {plan.id, {.action = request.action, .requestId = request.requestId}};
    const Ready* other = FindIn(ready, plan.Opponent(player));
    if (other && other->match == plan.id) BeginArranged(plan, player);
}

// `last`: the player who has come last, and is told first.
void MatchServer::BeginArranged(MatchPlan plan, PlayerId last) {
    for (PlayerId each : plan.players)
        if (connections.IsPartner(each)) plan.partner = each;
    KeptMatches::Keep(store.database, plan);
    const PlayerId first = plan.Opponent(last);
    const RequestWrapper ofLast = ready.at(last).request, ofFirst = ready.at(first).request;
    for (PlayerId each : plan.players) ready.erase(each);
    store.lobby.arranged.erase(plan.id);
    matches.Begin(plan, {});
    TellReady(last, ofLast, plan);
    TellReady(first, ofFirst, plan);
}

void MatchServer::TellReady(PlayerId player, const RequestWrapper& request, const MatchPlan& plan) {
    const FriendChallengeReadyResponseData data{.firstThrow = plan.SeatOf(player) == 0};
    Reply(player, request, EErrorCode::None, NetMsgHelper::SerializeAndEncrypt(data));
}

// ---- during a match

const Match* MatchServer::Playing(PlayerId player) {
    const RunningMatch* running = matches.LatestOf(player);
    return running && !running->match->Ended() ? running->match.get() : nullptr;
}

// All that is said during a match, which is the match's own business.
void MatchServer::OnTurn(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchUuidRequestData>(request);
    if (!data) return;
    RunningMatch* running = matches.LatestOf(player);
    if (!running || running->Plan().id != data->matchUuid)
        return Reply(player, request, EErrorCode::MatchOver);
    const int seat = running->SeatOf(player);
    if (running->IsSettled() && running->match->Ended()->IsEarly()) return matches.TellEnd(*running, seat);
    {
        const NoDiskWait turn(store.database);
        running->match->OnRequest(seat, request);
    }
    if (running->match->Ended()) matches.Settle(*running);
}

void MatchServer::OnLeave(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<LeaveMatchRequestData>(request);
    RunningMatch* running = data ? matches.LatestOf(player) : nullptr;
    Reply(player, request, EErrorCode::None);
    if (!running || running->Plan().id != data->matchUuid) return;
    const int seat = running->SeatOf(player);
    running->match->OnRequest(seat, request); // ends it, and notes that the game had come to it
    if (!running->IsSettled())
        matches.Settle(*running, data->isShutDown ? player : PlayerId{});
    else
        matches.TellEnd(*running, seat);
}

void MatchServer::OnMatchResult(PlayerId player, const RequestWrapper& request) {
    const auto data = NetMsgHelper::DecodeBody<MatchResultRequestData>(request);
    if (!data) return;
    const RunningMatch* running = matches.LatestOf(player);
    const bool isOfThis = running && running->Plan().id == data->matchUuid;
    if (isOfThis && !running->IsSettled()) return; // there is no result yet, and the game asks again
    Visit visit(store, {player});
    const auto result = ResultOf(visit, data->matchUuid);
    if (!result) return Reply(player, request, EErrorCode::ServerInnerError);
    Reply(player, request, EErrorCode::None, NetMsgHelper::SerializeAndEncrypt(*result));
}

// ---- the chat of clubs

void MatchServer::ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply) {
    Reply(player, request, reply.status,
          NetMsgHelper::SerializeAndEncrypt(SyncChatListResponse{std::move(reply.messages)}));
}

void MatchServer::OnReadChat(PlayerId player, const RequestWrapper& request) {
    if (const auto data = NetMsgHelper::DecodeBody<SyncChatListRequest>(request))
        ReplyChat(player, request, ReadChat(store, player, data->chatId));
}

void MatchServer::OnSendStamp(PlayerId player, const RequestWrapper& request) {
    if (const auto data = NetMsgHelper::DecodeBody<SendMessageRequest>(request))
        ReplyChat(player, request, SendStamp(store, player, *data, request.requestId));
}

void MatchServer::TellClubs() {
    for (const ClubNews& news : TakeClubNews(store)) {
        const ResponseWrapper frame =
            PushedFrame(EMessageType::SendMessage, SyncChatListResponse{news.messages});
        for (PlayerId member : news.members) connections.Send(member, frame);
    }
}

// ---- what is done several times a second. An error in one of these doesn't keep the others from being done:
// matches are guarded one by one.

void MatchServer::Step() {
    searches.RemoveOlderThan(store.world.now() - kSearchPatience);
    matches.Step();
    engine::RunGuarded("connections", [&] { CloseReplaced(); });
    StepHttpMatches(store);
    engine::RunGuarded("tidying", [&] { ForgetAbsent(store, connections); });
    engine::RunGuarded("clubs", [&] { TellClubs(); });
    engine::RunGuarded("old matches", [&] { matches.ForgetOld(); });
    engine::RunGuarded("free players", [&] { FreePlayers(); });
}

// Searches and matches end in several ways. Whoever neither searches nor plays any more is free for others.
void MatchServer::FreePlayers() {
    const std::set<PlayerId> overHttp = PlayersOverHttp(store);
    std::erase_if(store.lobby.playing, [&](PlayerId player) {
        return !matches.IsPlaying(player) && !searches.Find(player) && !overHttp.contains(player);
    });
}

}
