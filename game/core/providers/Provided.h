// The base of services that only some devices have, such as videos:
//
//     class VideoProvider : public Provided<VideoProvider> { … }; // does what the game does without them
//     VideoProvider::Provide(std::make_unique<PhonesVideos>());   // a port, which has some
//     VideoProvider::Instance().Load(unit);                       // the game, which needn't know
//
// Without a service, most functions call nobody back: who needs an answer first asks whether there is one.
#pragma once
#include <memory>

namespace game {

template <class T> class Provided {
public:
    static T& Instance() { return *Current(); }
    // Null: T itself again. Only while nobody uses the service before, which ends by this.
    static void Provide(std::unique_ptr<T> service) {
        Current() = service ? std::move(service) : std::make_unique<T>();
    }

private:
    static std::unique_ptr<T>& Current() {
        static std::unique_ptr<T> current = std::make_unique<T>();
        return current;
    }
};

}
