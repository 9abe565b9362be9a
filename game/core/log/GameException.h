// Faults of the game's own code: they end the callback that throws them, and the game goes on.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/base/Guard.h"

namespace game {

class GameException : public engine::Fault {
public:
    using engine::Fault::Fault;
};

// A server has answered with a status for which the window that asked has no case.
class NetworkErrorNotHandleException : public GameException {
public:
    explicit NetworkErrorNotHandleException(EErrorCode code)
        : GameException("Network error not handled, errorCode " + NameOf(code)) {}
};

}
