#pragma once
#include "engine/net/Transport.h"

namespace engine {

// A connection of the network. It works on a thread of its own.
std::unique_ptr<Socket> OpenWebSocket(std::string url, HttpHeaders headers, SocketEvents events);

}
