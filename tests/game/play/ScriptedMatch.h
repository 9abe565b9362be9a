// A match server for one player, whose opponent plays by a script. What comes and goes wrong is set before or
// during the match. It notes what it hears, and what each throw is worth to it.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/net/DirectTransport.h"

#include <set>

namespace game {

// The throws of one match.
struct HeardThrows {
    using Key = std::tuple<int, int, int>;         // of a throw: replays after a tie, round, throw
    std::map<Key, int> mine, theirs;               // pins that fell by the player and the opponent, by mask
    std::map<std::pair<bool, Key>, float> entered; // when each turn began; true: the player's
    std::set<Key> thrown;                          // by the player
    int throwsHeard = 0;
    int replays = 0;
};

class ScriptedMatch : public HeardThrows {
public:
    // ---- the script
    bool sendsRecords = true;                                              // of the opponent's throws
    bool opponentIsLate = false;                                           // and scores nothing
    bool opponentAims = false;                                             // for ever
    std::vector<BallMoveData> operations = {{EBallMoveType::Choose, 1, 1}, // before each throw
                                            {EBallMoveType::Move, 1, 2},
                                            {EBallMoveType::Drag, 1, 2.5f, 0, 0.3f},
                                            {EBallMoveType::Drag, 1, 3, 0, 0.8f}};
    float releaseTime = 3.5f;                      // seconds after the beginning of the turn
    float swing = 0.02f;                           // the speed of the opponent's throws to the side
    std::vector<int> offered = {2, 0, 1, 3, 4, 5}; // the opponent's balls
    bool isSilent = false;                         // answers nothing that comes over the socket
    bool isClosed = false;                         // for everybody
    bool isLastChance = false;                     // the player has taken too long before
    bool isRecordLate = false;                     // the player's
    int liftedTo = 0;                              // the player's rating, by a season that has ended
    std::optional<float> turnTime;                 // of the player's turn that still lasts

    // ---- what else it has heard
    int results = 0, syncs = 0, leaves = 0, connections = 0;
    bool isShutDown = false;        // the player has left since the computer was shut down
    float releasedAt = 0;           // the player's last throw, on the turn's clock
    std::vector<BallMoveData> told; // by the player

    engine::DirectTransport transport{{.answer = [this](auto& request) { return Answer(request); },
                                       .opened = [this](auto id, auto&) { OnOpened(id); },
                                       .received = [this](auto, auto text) { Receive(text); }}};

    template <class T> void Push(EMessageType type, const T& data, int requestId = 0, EErrorCode status = {},
                                 std::optional<std::string> record = {}) {
        transport.SendTo(socket, engine::WriteJson(ResponseWrapper{GetString(type), status,
                                                                   NetMsgHelper::SerializeAndEncrypt(data),
                                                                   requestId, 0, std::move(record)}));
    }
    void Cut() { transport.Close(socket); }
    void GoDown() { // until the transport is up again
        transport.isDown = true;
        Cut();
    }

    static constexpr int kPrize = 100; // coins, for whoever wins
    static MatchResultResponseData Result();
    static MatchEndResponseData EndBy(EMatchEndReason reason); // with that result

private:
    engine::HttpReply Answer(const engine::HttpRequest& request) const;
    void OnOpened(engine::SocketId id);
    void Receive(std::string_view text);
    void OnPlayersRecord(const RequestWrapper& frame);
    void OnPlayerLeft(const RequestWrapper& frame);
    float Elapsed(bool isMine, Key turn); // seconds since it was entered: now, if that is new
    void ThrowForOpponent(Key turn);

    engine::SocketId socket = 0;
};

}
