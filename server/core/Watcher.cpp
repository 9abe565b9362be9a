/*
 * Sends the moves, throw and result of a turn to a game as frames, but only while that turn is the
 * watched one; Repeat goes through the same methods to send again what the turn holds so far.
 */
#include "server/core/Watcher.h"

#include "server/core/PushedFrame.h"

namespace game::server {

void Watcher::ShowMove(const Turn& turn, const BallMoveData& move) {
    if (watched == &turn) tell(PushedFrame(EMessageType::BallOperation, BallOperationResponseData{{move}}));
}

void Watcher::ShowThrow(const Turn& turn) {
    if (watched == &turn) tell(PushedFrame(EMessageType::RemoteThrowBall, turn.thrown.value()));
}

void Watcher::ShowResult(const Turn& turn) {
    if (watched != &turn) return;
    // Until `arrivesAt`, Repeat stays silent for this turn. The next result overwrites both
    // fields.
    sent = &turn;
    arrivesAt = clock.Time() + double(turn.record.size()) / kSlowLine;
    tell(PushedFrame(EMessageType::TransmitThrowData, turn.result.value(), turn.record));
}

void Watcher::Repeat() {
    if (!watched || !watched->beganAt) return;
    // A game asks again and again while it waits. What is still on its way would only take longer then.
    if (sent == watched && clock.Time() < arrivesAt) return;
    if (!watched->moves.empty())
        tell(PushedFrame(EMessageType::BallOperation, BallOperationResponseData{watched->moves}));
    if (watched->thrown) ShowThrow(*watched);
    if (watched->result) ShowResult(*watched);
}

}
