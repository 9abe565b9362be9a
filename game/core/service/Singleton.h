// Services that are made when they are first asked for.
#pragma once
#include "engine/base/TypeName.h"
#include "engine/scene/Scene.h"
#include "game/core/log/GameLog.h"

namespace game {

// A plain object, never released. From any thread.
template <class T> class Singleton {
public:
    static T& Instance() {
        static T* const instance = new T;
        return *instance;
    }
};

// A component: the first of its type, or a new one on an object that lasts as long as the scenes do. A second
// one destroys itself. Derived classes set themselves up in OnCreated.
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
