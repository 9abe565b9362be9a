/*
 * Gives the names of types, with their namespaces or without.
 */
#pragma once
#include <string>
#include <typeinfo>

namespace game {

std::string TypeName(const std::type_info& type); // with its namespaces

template <class T> std::string SimpleTypeName() {
    std::string name = TypeName(typeid(T));
    // Without a colon rfind gives npos, and npos + 1 is 0, so the whole name stays.
    return name.substr(name.rfind(':') + 1);
}

}
