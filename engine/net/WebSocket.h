#pragma once
#include "engine/net/Transport.h"

#include <chrono>

namespace engine {

// A websocket over the network, on a thread of its own. It closes when the other side gives no sign of life
// for so long, though it is asked for one halfway.
std::unique_ptr<Socket> OpenWebSocket(std::string url, HttpHeaders headers, SocketEvents events,
                                      std::chrono::milliseconds patience = std::chrono::seconds(10));

}
