// A named thing of a scene. By itself it only has a place and children; what it does and shows are its
// components. Its parent owns it, or its scene if it has none. Refer to it by a Handle, which is empty once
// it has been destroyed.
#pragma once
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace engine {

class RectTransform;
class Scene;

class Object final : public Entity {
public:
    // Below a parent, or without one as a root of the active scene.
    static Object& Create(std::string name, Object* parent = nullptr, bool active = true);
    ~Object() override;

    std::string name;
    std::string tag; // what it is for physics: friction goes by it
    int layer = 0;   // 0 to 31; cameras show some of them

    // ---- place in the tree
    Object* Parent() const { return parent; }
    Scene* GetScene() const;
    const std::vector<std::unique_ptr<Object>>& Children() const { return children; }
    // Null makes it a root of the active scene. Without `keepWorldPlace` it keeps its place in the parent.
    void SetParent(Object* newParent, bool keepWorldPlace = true);
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // clamped; on a canvas, the last one is drawn on top
    void SetAsLastSibling() { SetSiblingIndex(1 << 30); }
    Object* Find(std::string_view path) const; // a child, or a path such as "panel/value"; null if none
    Object* FindDeep(std::string_view childName) const; // the first at any depth; null if none

    // ---- whether it is switched on
    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; } // and so are all above it
    void SetActive(bool active);

    // ---- components. Where several would do, the first one is found.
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
    // Also among its own. Inactive children are only looked into when asked for.
    template <class T> T* GetInChildren(bool includeInactive = false) const {
        if (T* found = Get<T>()) return found;
        for (auto& child : children)
            if (includeInactive || child->isActiveSelf)
                if (T* found = child->GetInChildren<T>(includeInactive)) return found;
        return nullptr;
    }
    template <class T> T* GetInParents() const { // also among its own
        for (const Object* object = this; object; object = object->parent)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }
    // Also its own. Unlike above, inactive children are looked into unless told otherwise.
    template <class T> std::vector<T*> AllInChildren(bool includeInactive = true) const {
        std::vector<T*> found;
        Collect(found, includeInactive);
        return found;
    }

    // ---- place in the world
    Vec3 LocalPosition() const { return localPosition; }
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(const Quat& rotation);
    void SetLocalScale(Vec3 scale);
    Vec3 Position() const { return WorldMatrix().Point({}); }
    Quat Rotation() const;
    Vec3 WorldScale() const; // never negative
    void SetPosition(Vec3 position);
    void SetRotation(const Quat& rotation);
    const Matrix& WorldMatrix() const;
    Vec3 ToWorld(Vec3 localPoint) const { return WorldMatrix().Point(localPoint); }
    Vec3 ToLocal(Vec3 worldPoint) const { return WorldMatrix().Inverse().Point(worldPoint); }
    Vec3 Forward() const { return Rotation() * Vec3::Forward(); }
    // Another one whenever the world matrix may have changed.
    std::uint32_t MatrixVersion() const { return matrixVersion; }

    RectTransform* rect = nullptr; // its rectangle, if it is on a canvas: sets itself, and stays

private:
    friend class Scene;
    friend void Destroy(Object& object);
    friend void Destroy(Component& component);

    explicit Object(std::string name) : name(std::move(name)) {}
    [[noreturn]] void ThrowMissing(const std::type_info& type) const;
    template <class T> void Collect(std::vector<T*>& found, bool includeInactive) const {
        for (auto& component : components)
            if (auto* match = dynamic_cast<T*>(component.get())) found.push_back(match);
        for (auto& child : children)
            if (includeInactive || child->isActiveSelf) child->Collect(found, includeInactive);
    }
    std::vector<std::unique_ptr<Object>>& Siblings() const; // itself among them
    std::unique_ptr<Object> Detach();
    // One of the last two is null.
    static void Attach(std::unique_ptr<Object> object, Object* newParent, Scene* newScene);
    void TellTreeMove();
    void UpdateActive(); // with all below it
    void CollectChanged(bool isParentActive, std::vector<Handle<Object>>& changed);
    void MarkMoved(); // with all below it
    template <class T> void SetLocal(T& part, const T& value);
    void SetWorldScale(Vec3 scale);
    void End();

    Object* parent = nullptr;
    Scene* scene = nullptr; // of a root; null for all others, and once it has been destroyed
    std::vector<std::unique_ptr<Object>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool isActiveSelf = true, isActive = false, isEnding = false;

    Vec3 localPosition, localScale{1, 1, 1};
    Quat localRotation;
    mutable Matrix worldMatrix; // computed when it is asked for
    mutable bool isMatrixCurrent = false;
    std::uint32_t matrixVersion = 0;
};

// It has ended when this returns: handles are empty, and no callback comes any more. Its memory stays until
// the end of the frame, so that a method may destroy its own object and still finish. What is put below it
// until then goes with it, and hears nothing.
void Destroy(Object& object);
void Destroy(Component& component);
void DestroyAfter(Object& object, double gameSeconds);
void DestroyChildren(const Object& object); // before a list is filled anew

// What a field list means by an object, where the field refers to a T: see FieldVisitor.
template <class T> Entity* FindComponent(Object& object, T*) {
    if constexpr (std::is_same_v<T, Object>)
        return &object;
    else
        return object.Get<T>();
}

}
