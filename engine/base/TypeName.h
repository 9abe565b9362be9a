#pragma once
#include <string>
#include <typeinfo>

namespace engine {

std::string TypeName(const std::type_info& type); // with its namespaces
std::string SimpleTypeName(const std::type_info& type);
template <class T> std::string SimpleTypeName() { return SimpleTypeName(typeid(T)); }

}
