#pragma once
#include "engine/net/Transport.h"

namespace engine {

// A websocket over the network, on a thread of its own.
std::unique_ptr<Socket> OpenWebSocket(std::string url, HttpHeaders headers, SocketEvents events);

}
