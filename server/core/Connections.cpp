#include "server/core/Connections.h"

#include "common/wire/NetMsgHelper.h"
#include "common/wire/PlainFrames.h"

namespace game::server {

bool Connections::Put(PlayerId player, ConnectionId connection, std::string_view token) {
    const auto [place, isFirst] = lines.try_emplace(player);
    Line& line = place->second;
    if (!isFirst) {
        players.erase(line.id);
        wire.close(line.id);
    }
    line.id = connection;
    line.token = token;
    players[connection] = player;
    return !isFirst;
}

void Connections::Remove(PlayerId player) {
    players.erase(lines.at(player).id);
    lines.erase(player);
}

PlayerId Connections::PlayerOn(ConnectionId connection) const {
    const PlayerId* player = FindIn(players, connection);
    return player ? *player : 0;
}

double Connections::SilenceOf(PlayerId player) const {
    const Line* line = Find(player);
    if (!line) return HUGE_VAL;
    return wire.silence ? wire.silence(line->id) : 0;
}

std::optional<RequestWrapper> Connections::Read(PlayerId player, std::string_view frame) {
    lines.at(player).isPlain = NetMsgHelper::IsPlainFrame(frame);
    return NetMsgHelper::ReadRequest<RequestWrapper>(NetMsgHelper::FromPlainFrame(std::string(frame)));
}

void Connections::Send(PlayerId player, const ResponseWrapper& frame) const {
    const Line* line = Find(player);
    if (!line) return;
    std::string text = engine::WriteJson(frame);
    if (line->isPlain) text = NetMsgHelper::ToPlainFrame(std::move(text));
    wire.send(line->id, std::move(text));
}

}
