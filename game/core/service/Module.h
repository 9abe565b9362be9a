// A service of which there is one at a time. A game state creates it on entry, and destroys it on leaving:
//
//     Module<ClubManager>::Create();
//     Module<ClubManager>::Instance()->ClearClubInfo();
//
// Only for the main thread.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Guard.h"
#include "engine/base/TypeName.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/FreeLater.h"

#include <memory>

namespace game {

// A module, or null. Using one that isn't there throws a fault in place of a crash.
template <class T> class ModulePointer {
public:
    ModulePointer(T* module) : module(module) {}
    T* operator->() const { return &Checked(); }
    T& operator*() const { return Checked(); }
    operator T*() const { return module; }

private:
    T& Checked() const {
        if (!module) throw engine::Fault(engine::SimpleTypeName<T>() + " isn't there");
        return *module;
    }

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
    // Calls its Dispose(), if it has one. A module may be destroyed from within one of its own methods:
    // handles to it are empty at once, but its memory is freed later.
    static void Destroy() {
        if (!instance) return;
        engine::LogInfo("Module ", engine::SimpleTypeName<T>(), " destroyed");
        if constexpr (requires(T& module) { module.Dispose(); })
            engine::RunGuarded("module", [] { instance->Dispose(); });
        if constexpr (std::is_base_of_v<engine::Entity, T>) instance->Expire();
        FreeLater(std::move(instance)); // which leaves null
    }
    static ModulePointer<T> Instance() { return instance.get(); } // null before Create and after Destroy

private:
    static inline std::shared_ptr<T> instance;
};

}
