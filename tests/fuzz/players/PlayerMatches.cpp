// What random players send to the match server, and the matches that they play.
#include "common/wire/PlainFrames.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/HttpProgress.h"
#include "tests/fuzz/players/RandomPlayers.h"
#include "tools/src/load/Frames.h"

namespace game::server {

// ---- frames

void RandomPlayers::Connect(Player& player) {
    if (player.connection) return;
    player.connection = ++lastConnection;
    servers->match.OnOpened(player.connection, player.client->token, player.from);
}

void RandomPlayers::Receive() {
    while (!frames.empty()) {
        const auto [to, text] = std::move(frames.front());
        frames.pop_front();
        const auto player = std::ranges::find(players, to, &Player::connection);
        if (player == players.end()) continue; // who has gone meanwhile
        const auto frame = NetMsgHelper::Deserialize<ResponseWrapper>(NetMsgHelper::FromPlainFrame(text));
        if (!frame) {
            Expect(false, "A frame can't be read");
            continue;
        }
        Count& count = answered[frame->action];
        if (frame->status == EErrorCode::None) count.well++;
        player->known.Read(frame->action, NetMsgHelper::GetDecryptedData(frame->data.value_or("")));
        if (player->game) player->game->OnFrame(*frame);
    }
}

void RandomPlayers::Send(Player& player, const RequestWrapper& frame) {
    Connect(player);
    answered[frame.action].all++;
    std::string text = engine::WriteJson(frame);
    if (luck() % 4 == 0) text = NetMsgHelper::ToPlainFrame(std::move(text));
    servers->match.OnReceived(player.connection, text);
    constexpr std::size_t kKept = 30;
    player.sent.push_back(frame);
    if (player.sent.size() > kKept) player.sent.pop_front();
}

// Those that end a match come less often.
static std::vector<const std::pair<EMessageType, Sample>*> EachFrame() {
    constexpr EMessageType kEnds[] = {EMessageType::MatchSearch, EMessageType::LeaveMatch};
    constexpr int kTimes = 4; // of all others
    std::vector<const std::pair<EMessageType, Sample>*> frames;
    for (const auto& frame : kSentFrames)
        frames.insert(frames.end(), HasOne(kEnds, frame.first) ? 1 : kTimes, &frame);
    return frames;
}

void RandomPlayers::SendAnything(Player& player) {
    static const auto frames = EachFrame();
    const auto& [type, sample] = *frames[luck() % frames.size()];
    Filler filler(GetString(type), player.known, UsualOf(player), luck);
    const std::string json = sample(filler);
    tell(engine::Concat(player.name, ": frame ", GetString(type), ' ', WithoutHead(json)));
    Send(player,
         {.action = GetString(type), .requestId = ++numbers, .data = NetMsgHelper::GetEncryptedData(json)});
}

void RandomPlayers::SendAgain(Player& player) {
    if (player.sent.empty()) return;
    const RequestWrapper frame = player.sent[luck() % player.sent.size()];
    tell(engine::Concat(player.name, ": frame ", frame.action, ' ',
                        WithoutHead(NetMsgHelper::GetDecryptedData(frame.data)), " again"));
    Send(player, frame);
}

// ---- matches

// From now on, a sparring partner plays in this player's name.
void RandomPlayers::Play(Player& player, const std::function<void(SparringPartner&)>& begin) {
    Connect(player);
    constexpr float kError = 0.2f;
    player.game = std::make_unique<SparringPartner>(
        tables, player.client->account, Bowler(tables, kError, Luck(luck())),
        SparringPartner::Outside{[this] { return now; },
                                 [this, &player](const RequestWrapper& request) { Send(player, request); },
                                 DoAtOnce});
    tell(player.name + " plays a match");
    begin(*player.game);
}

void RandomPlayers::PlayEachOther(Player& player) {
    constexpr EMatchType kTypes[] = {EMatchType::Solo, EMatchType::Solo, EMatchType::Tournament,
                                     EMatchType::BigWin};
    const EMatchType type = kTypes[luck() % std::size(kTypes)];
    for (Player* each : {&player, &players[luck() % players.size()]}) {
        const bool staysInMatch = servers->match.Playing(IdOf(*each)) && luck() % 8;
        if (staysInMatch) continue;
        if (type == EMatchType::Tournament)
            Ask(*each, {.route = "MatchEnterTournament", .request = "{}", .number = ++numbers});
        Play(*each, [&](SparringPartner& game) {
            game.Search({.matchType = type,
                         .tournamentUuid = each->known.For("tournamentInfo.uuid", luck).value_or(""),
                         .betCoin = 1000});
        });
    }
}

// One step of a match over HTTP: all look for one, or this player throws, or sees what the other has thrown.
void RandomPlayers::PlayOverHttp(Player& player) {
    HttpPlayer& client = *player.client;
    const auto count = [this](const char* route, const auto& answer) {
        answered[route].all++;
        if (answer.status == EErrorCode::None) answered[route].well++;
    };
    const PlayerId me = IdOf(player);
    const HttpMatch* match = HttpMatchOf(servers->store, me);
    tell(engine::Concat(player.name, match ? " plays on" : " looks for a match", " over HTTP"));
    if (!match || match->plan.id != client.match.uuid) {
        for (Player& each : players)
            if (!servers->match.Playing(IdOf(each))) count("MatchPlayer", each.client->Search());
        Pass(1, 1);
        return count("MatchPlayer", client.Search());
    }
    const auto next = match->sides[std::size_t(match->plan.SeatOf(me))].next;
    const MatchStep step = next.value_or(match->progress.Now());
    client.round = step.roundIndex;
    client.thrown = step.throwIndex;
    client.replay = step.replayCount;
    if (!next) return count("BattleGetOpponentThrowData", client.Fetch(1));
    count("BattleThrowBegin", client.Enter());
    Pass(5, 1);
    if (const HttpMatch* still = HttpMatchOf(servers->store, me))
        client.scores = ScoresOf(*still, still->plan.SeatOf(me));
    count("BattleRoundThrow", client.Upload(client.Throw(), luck() % 8 == 0));
}

}
