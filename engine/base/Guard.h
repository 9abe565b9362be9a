// An exception ends the callback that threw it, not the game: whoever calls back runs it guarded.
#pragma once
#include <stdexcept>
#include <string>

namespace engine {

// A programming error, not an expected failure, which is a value. It ends the callback, too, and is logged.
class Fault : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Logs the exception that is being handled: only for catch blocks.
void LogCaught(const char* where) noexcept;

// Runs one callback; false when it threw. `where` names the callback for the log.
template <class F> bool RunGuarded(const char* where, F&& callback) noexcept {
    try {
        callback();
        return true;
    } catch (...) {
        LogCaught(where);
        return false;
    }
}

}
