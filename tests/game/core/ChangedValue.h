// Another value of a global for as long as this lives:
//
//     const ChangedValue server(Session::server, "http://there");
#pragma once
#include <type_traits>
#include <utility>

namespace game {

template <class T> class ChangedValue {
public:
    ChangedValue(T& global, std::type_identity_t<T> value)
        : global(global), before(std::exchange(global, std::move(value))) {}
    ~ChangedValue() { global = std::move(before); }
    ChangedValue(const ChangedValue&) = delete;

private:
    T& global;
    T before;
};

}
