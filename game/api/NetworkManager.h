// What the game can ask the game server: functions of this namespace, with a header for each feature. Each
// sends one request, and calls back once it is answered or has failed:
//
//     NetworkManager::ReadMailRequest(uuids, [](EErrorCode code, const std::string&) { … });
//
// What the answer changes in the keepers, such as the player's coins, has happened by then. The window that
// asked shows it, and calls RaiseMoneyChanged for the purses. The request that is given back serves to wait
// for the answer, or to abort it: then nothing is called back. It is freed once it has ended, so keep it only
// as an engine::Handle<IRequest>. It is null where there is no network, such as in windows that are only
// looked at. One to a route that the server doesn't have fails with Unknow.
#pragma once
#include "common/records/ErrorCode.h"

#include <functional>

namespace game {
class IRequest;
}

namespace game::NetworkManager {

// Gets the status, and then the parts of the reply that the function names, which are empty if none came.
// `info` is for the log.
template <class... Parts> using Callback =
    std::function<void(EErrorCode, const Parts&..., const std::string& info)>;

}
