// The game server's routes are functions of this namespace, a header for each feature:
//
//     NetworkManager::ReadMailRequest(uuids, [](EErrorCode code, const std::string&) { … });
//
// What a reply changes for everybody has happened when the callback hears of it. An aborted request calls
// nothing back. One whose address no server has told fails with Unknow. Requests are there for the wait
// panel, and to be aborted; they go when they have ended.
#pragma once
#include "common/records/ErrorCode.h"

#include <functional>

namespace game {

class IRequest;

namespace NetworkManager {

// Parts of the reply are empty when none came. `info` is for the log.
template <class... Parts> using Callback =
    std::function<void(EErrorCode, const Parts&..., const std::string& info)>;

}

}
