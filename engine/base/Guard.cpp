#include "engine/base/Guard.h"

#include "engine/base/Log.h"

#include <cxxabi.h>

namespace engine {

void LogCaught(const char* where) noexcept {
    try {
        try {
            throw;
        } catch (const std::exception& error) {
            int status = 0;
            std::unique_ptr<char, void (*)(void*)> name(
                abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status), std::free);
            LogError(where, ": ", name ? name.get() : "exception", ": ", error.what());
        } catch (...) {
            LogError(where, ": unknown exception");
        }
    } catch (...) {
        // Logging itself failed: nothing more can be said.
    }
}

}
