#include "engine/base/TypeName.h"

#include <cxxabi.h>
#include <memory>

namespace engine {

std::string TypeName(const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
    return name ? name.get() : type.name();
}

std::string SimpleTypeName(const std::type_info& type) {
    std::string name = TypeName(type);
    return name.substr(name.rfind(':') + 1);
}

}
