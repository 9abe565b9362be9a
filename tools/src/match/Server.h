// The server of a match, in the process that has started the games.
#pragma once
#include "tools/src/match/Meetings.h"

#include <optional>
#include <string_view>
#include <sys/types.h>
#include <vector>

// A program between the games and the server that plays a poor line.
struct PoorLine {
    int gamesPort = 0;  // where it listens, and the games connect
    int serverPort = 0; // where it passes all on to

    static std::optional<PoorLine> Parse(std::string_view text); // "8000:8001"
};

struct ServerOptions {
    Meeting meeting{};
    bool isFinal = false; // of the cup
    int seed = 1;
    std::optional<PoorLine> line;
};

// Serves the games, which are these processes, until all have ended. False when one of them has failed.
bool ServeGames(SharedTable& table, const std::vector<pid_t>& games, const ServerOptions& options);
