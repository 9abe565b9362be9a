// How an online match ends. There are three ways:
//
//     MatchPlayFinish   the last throw is counted, or a reply says that it is over: asks for the result
//     Take              the server tells the result by itself, such as when a player has left
//     EndWith           the server is at fault: the player is told, and can only go back to the lobby
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"

#include <memory>

namespace game {

class NewMatchPlay;

enum class EMatchEndType { NormalEnd, LocalDisconnect, LocalLeave, RemoteDisconnect, RemoteLeave };

class MatchEnd {
public:
    explicit MatchEnd(NewMatchPlay& match);

    EMatchEndType matchEndType{};
    bool IsOver() const { return stage != Stage::Running; } // nothing more is thrown
    std::string Notice() const; // why the match has ended before its last throw; empty if it hasn't
    // A Stake (GameFramework): what leaving costs from when a match is found until its play exists.
    [[nodiscard]] static std::shared_ptr<void> HoldFound();

    // Acts on the codes that any reply of a match may have. False, and nothing happens, for all others.
    bool CommonStatusCodeHandle(EErrorCode code);
    void HandleStatus(EErrorCode code); // the same, but throws at other codes

    void MatchPlayFinish(EMatchEndType type);
    void OnMatchResultResponse(EErrorCode code); // the result is stored, or can't be had
    void Take(const MatchEndResponseData& end);
    void EndWith(EErrorCode code);

private:
    std::string PriceOfLeaving() const;
    void MatchPlayCleanup(); // ends what is thrown
    void GotoMatchResult();  // after that

    NewMatchPlay& match; // which owns this
    enum class Stage { Running, Over, ResultShown };
    Stage stage = Stage::Running;
    std::shared_ptr<void> stake; // what leaving costs, until the match is over
};

}
