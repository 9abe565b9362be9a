#include "engine/base/Guard.h"

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace engine {

static std::string DescribeCaught() {
    try {
        throw;
    } catch (const std::exception& error) {
        return Concat(TypeName(typeid(error)), ": ", error.what());
    } catch (...) {
        return "unknown exception";
    }
}

void LogCaught(const char* where) noexcept {
    try {
        LogError(where, ": ", DescribeCaught());
    } catch (...) {
        // Logging itself failed: nothing more can be said.
    }
}

}
