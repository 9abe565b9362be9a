#include "game/core/table/DataHub.h"

#include "engine/base/Log.h"

#include <cxxabi.h>

namespace game {

void detail::LogMissingRow(const std::type_info& rowType, int key) {
    std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(rowType.name(), nullptr, nullptr, nullptr), &std::free);
    engine::LogError("[Config] 不存在的", name.get(), "表id: ", key);
}

}
