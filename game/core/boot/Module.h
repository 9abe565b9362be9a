// The game's services, one of each type, made and ended at fixed points. Main thread.
#pragma once
#include "engine/base/Log.h"
#include "game/core/util/TypeName.h"

#include <memory>

namespace game {

template <class T> class Module {
public:
    static T& Create() {
        if (instance) {
            engine::LogError(SimpleTypeName<T>(), " Module recreated.");
        } else {
            instance = std::make_unique<T>();
            engine::LogInfo("Module <color=green> ", SimpleTypeName<T>(), " </color> created");
        }
        return *instance;
    }
    static void Destroy() {
        if (!instance) return;
        engine::LogInfo("Module <color=yellow> ", SimpleTypeName<T>(), " </color> destroyed");
        instance.reset();
    }
    // Null before Create and after Destroy.
    static T* Instance() { return instance.get(); }

private:
    static inline std::unique_ptr<T> instance;
};

}
