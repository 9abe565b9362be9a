// The game's services, one of each type, made and ended at fixed points. Main thread.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Guard.h"
#include "engine/base/TypeName.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/FreeLater.h"

#include <memory>

namespace game {

// A module, or null. Using one that isn't there is a fault, caught like any other.
template <class T> class ModulePointer {
public:
    ModulePointer(T* module) : module(module) {}
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!module) throw engine::Fault(engine::SimpleTypeName<T>() + " isn't there");
        return *module;
    }
    operator T*() const { return module; }

private:
    T* module;
};

template <class T> class Module {
public:
    static T& Create() {
        if (instance) {
            GameLog::LogError(engine::SimpleTypeName<T>() + " Module recreated.");
        } else {
            instance = std::make_shared<T>();
            GameLog::Log("Module " + engine::SimpleTypeName<T>() + " created");
        }
        return *instance;
    }
    // Calls its Dispose(), if it has one. The memory stays until the frame has ended, so a module may be
    // destroyed from within one of its own methods; handles to it are empty at once.
    static void Destroy() {
        if (!instance) return;
        engine::LogInfo("Module ", engine::SimpleTypeName<T>(), " destroyed");
        if constexpr (requires(T& module) { module.Dispose(); })
            engine::RunGuarded("module", [] { instance->Dispose(); });
        if constexpr (std::is_base_of_v<engine::Entity, T>) instance->Expire();
        FreeLater(std::exchange(instance, nullptr));
    }
    // Null before Create and after Destroy.
    static ModulePointer<T> Instance() { return instance.get(); }

private:
    static inline std::shared_ptr<T> instance;
};

}
