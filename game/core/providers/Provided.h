// A service of the device: T itself until a port brings a better one.
#pragma once
#include <memory>

namespace game {

template <class T> class Provided {
public:
    static T& Instance() { return *Current(); }
    static void Provide(std::unique_ptr<T> service) { // null: T itself again
        Current() = service ? std::move(service) : std::make_unique<T>();
    }

private:
    static std::unique_ptr<T>& Current() {
        static std::unique_ptr<T> current = std::make_unique<T>();
        return current;
    }
};

}
