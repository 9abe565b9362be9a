#pragma once
#include "engine/net/Transport.h"

#include <chrono>

namespace engine {

// A websocket over the network; the game opens one by Transport. It closes when the other side gives no sign
// of life within `patience`, though it is asked for one halfway.
std::unique_ptr<Socket> OpenWebSocket(std::string url, HttpHeaders headers, SocketEvents events,
                                      std::chrono::milliseconds patience = std::chrono::seconds(10));

}
