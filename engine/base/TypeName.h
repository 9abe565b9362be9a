// Names of C++ types, as the source has them, for logs and for what is registered by name.
#pragma once
#include <string>
#include <typeinfo>

namespace engine {

std::string TypeName(const std::type_info& type);       // with its namespaces
std::string SimpleTypeName(const std::type_info& type); // without them
template <class T> std::string SimpleTypeName() { return SimpleTypeName(typeid(T)); }

}
