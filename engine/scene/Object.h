// A named thing of a scene: place, children, components. Owned by its parent or scene.
#pragma once
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace engine {

class RectTransform;
class Scene;

class Object final : public Entity {
public:
    // Below a parent, or as a root of the active scene. Starts active unless told otherwise.
    static Object& Create(std::string name, Object* parent = nullptr, bool active = true);
    ~Object() override;

    std::string name, tag;
    int layer = 0;

    // ---- place in the tree
    Object* Parent() const { return parent; }
    Scene* GetScene() const;
    const std::vector<std::unique_ptr<Object>>& Children() const { return children; }
    void SetParent(Object* newParent, bool keepWorldPlace = true); // null: root of the active scene
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // clamped; on a canvas the last is drawn on top
    void SetAsLastSibling() { SetSiblingIndex(1 << 30); }
    Object* Find(std::string_view path) const; // a direct child, or a path "panel/value"; null if none
    Object* FindDeep(std::string_view childName) const; // the first in tree order, at any depth

    // ---- active flags
    bool IsActiveSelf() const { return activeSelf; }
    bool IsActive() const { return activeInHierarchy; }
    void SetActive(bool active);

    // ---- components
    template <class T> T& Add() { return static_cast<T&>(Add(TypeOf<T>())); }
    Component& Add(const ComponentType& type);
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    template <class T> T* Get() const {
        for (auto& component : components)
            if (auto* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    // Throws a fault that names the object when there is none.
    template <class T> T& Need() const {
        if (T* found = Get<T>()) return *found;
        ThrowMissing(typeid(T));
    }
    template <class T> T* GetInChildren(bool includeInactive = false) const {
        if (T* found = Get<T>()) return found;
        for (auto& child : children)
            if (includeInactive || child->activeSelf)
                if (T* found = child->GetInChildren<T>(includeInactive)) return found;
        return nullptr;
    }
    template <class T> T* GetInParents() const {
        for (const Object* object = this; object; object = object->parent)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }
    template <class T> std::vector<T*> AllInChildren(bool includeInactive = true) const {
        std::vector<T*> found;
        Collect(found, includeInactive);
        return found;
    }

    // ---- transform
    Vec3 LocalPosition() const { return localPosition; }
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(const Quat& rotation);
    void SetLocalScale(Vec3 scale);
    Vec3 Position() const { return WorldMatrix().Point({}); }
    Quat Rotation() const;
    void SetPosition(Vec3 position);
    void SetRotation(const Quat& rotation);
    const Matrix& WorldMatrix() const;
    Vec3 ToWorld(Vec3 localPoint) const { return WorldMatrix().Point(localPoint); }
    Vec3 ToLocal(Vec3 worldPoint) const { return WorldMatrix().Inverse().Point(worldPoint); }
    Vec3 Forward() const { return Rotation() * Vec3::Forward(); }
    std::uint32_t MatrixVersion() const {
        return matrixVersion;
    } // changes whenever the world matrix may have

    RectTransform* rect = nullptr; // the canvas rectangle, if there is one; kept by RectTransform

private:
    friend class Component;
    friend class Scene;
    friend class World;
    friend void Destroy(Object& object);
    friend void Destroy(Component& component);

    explicit Object(std::string name) : name(std::move(name)) {}
    [[noreturn]] void ThrowMissing(const std::type_info& type) const;
    template <class T> void Collect(std::vector<T*>& found, bool includeInactive) const {
        for (auto& component : components)
            if (auto* match = dynamic_cast<T*>(component.get())) found.push_back(match);
        for (auto& child : children)
            if (includeInactive || child->activeSelf) child->Collect(found, includeInactive);
    }
    std::vector<std::unique_ptr<Object>>& Siblings();
    std::unique_ptr<Object> Detach();
    static void Attach(std::unique_ptr<Object> object, Object* newParent, Scene* newScene);
    void TellTreeMove();
    void RefreshActive();
    void MarkActive(bool parentActive, std::vector<Handle<Component>>& changed);
    void End();
    void Dirty();

    Object* parent = nullptr;
    Scene* scene = nullptr; // set on roots only
    std::vector<std::unique_ptr<Object>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool activeSelf = true, activeInHierarchy = false, dying = false;
    Vec3 localPosition, localScale{1, 1, 1};
    Quat localRotation;
    mutable Matrix world;
    mutable bool worldDirty = true;
    std::uint32_t matrixVersion = 0;
};

// Dead at once: every handle is empty and no callback comes any more. Freed at the end of the frame, so a
// method may destroy its own object.
void Destroy(Object& object);
void Destroy(Component& component);
void DestroyAfter(Object& object, double gameSeconds);
void DestroyChildren(const Object& object); // before a list is filled anew

// Lets field lists refer to objects and components; see FieldVisitor.
template <class T> Entity* FindComponent(Object& object, T*) {
    if constexpr (std::is_same_v<T, Object>)
        return &object;
    else
        return object.Get<T>();
}

}
