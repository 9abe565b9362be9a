// Services that are made when they are first asked for, and last until the program ends.
#pragma once
#include "engine/base/TypeName.h"
#include "engine/scene/Scene.h"
#include "game/core/log/GameLog.h"

namespace game {

// A plain object. It may be asked for on any thread, and is never freed.
template <class T> class Singleton {
public:
    static T& Instance() {
        static T* const instance = new T;
        return *instance;
    }
};

// A component: the one that a scene has or, if none has one, a new one on an object that no change of scenes
// destroys. Further ones destroy themselves. Derived classes set themselves up in OnCreated, not in OnAwake.
// One in a scene is only ready once that has awoken.
template <class T> class MonoSingleton : public engine::Component {
public:
    static T& Instance() {
        if (!instance) instance = engine::World::Find<T>();
        if (!instance) {
            auto& object = engine::Object::Create("Singleton of " + engine::TypeName(typeid(T)));
            engine::Scene::Persistent().Adopt(object);
            instance = object.Add<T>();
        }
        return *instance;
    }

    virtual void OnCreated() {}

    void OnAwake() final {
        if (instance && instance.Get() != this) {
            GameLog::LogError("Already exist singleton instance " + engine::TypeName(typeid(T)) +
                              ", destroy new instance!");
            Destroy(*this);
            return;
        }
        instance = static_cast<T&>(*this);
        OnCreated();
    }

private:
    static inline engine::Handle<T> instance;
};

}
