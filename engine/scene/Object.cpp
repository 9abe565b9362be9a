#include "engine/scene/Object.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Task.h"

namespace engine {

Object& Object::Create(std::string name, Object* parent, bool active) {
    std::unique_ptr<Object> object(new Object(std::move(name)));
    Object& created = *object;
    created.activeSelf = active;
    Attach(std::move(object), parent, parent ? nullptr : &Scene::Active());
    return created;
}

Object::~Object() = default;

void Object::ThrowMissing(const std::type_info& type) const {
    throw Fault(Concat("object \"", name, "\" has no component ", type.name()));
}

Scene* Object::GetScene() const {
    const Object* root = this;
    while (root->parent) root = root->parent;
    return root->scene;
}

// ---- tree

std::vector<std::unique_ptr<Object>>& Object::Siblings() {
    if (!parent && !scene) throw Fault(Concat("object \"", name, "\" has been destroyed"));
    return parent ? parent->children : scene->roots;
}

std::unique_ptr<Object> Object::Detach() {
    auto& siblings = Siblings();
    auto place = siblings.begin() + SiblingIndex();
    std::unique_ptr<Object> self = std::move(*place);
    siblings.erase(place);
    parent = nullptr;
    scene = nullptr;
    return self;
}

void Object::Attach(std::unique_ptr<Object> object, Object* newParent, Scene* newScene) {
    Object& attached = *object;
    attached.parent = newParent;
    attached.scene = newParent ? nullptr : newScene;
    attached.Siblings().push_back(std::move(object));
    attached.Dirty();
    attached.TellTreeMove();
    attached.RefreshActive();
}

void Object::SetParent(Object* newParent, bool keepWorldPlace) {
    if (newParent == parent && parent) return;
    for (Object* above = newParent; above; above = above->parent)
        if (above == this) throw Fault(Concat("object \"", name, "\" can't be moved below itself"));
    Matrix before = WorldMatrix();
    Quat rotation = Rotation();
    Attach(Detach(), newParent, newParent ? nullptr : &Scene::Active());
    if (!keepWorldPlace) return;
    auto scaleOf = [](const Matrix& m) {
        return Vec3{m.Direction({1, 0, 0}).Length(), m.Direction({0, 1, 0}).Length(),
                    m.Direction({0, 0, 1}).Length()};
    };
    Vec3 is = scaleOf(parent ? parent->WorldMatrix() : Matrix{}), was = scaleOf(before);
    auto ratio = [](float a, float b) { return b > 0 ? a / b : 1; };
    SetLocalScale({std::copysign(ratio(was.x, is.x), localScale.x),
                   std::copysign(ratio(was.y, is.y), localScale.y),
                   std::copysign(ratio(was.z, is.z), localScale.z)});
    SetPosition(before.Point({}));
    SetRotation(rotation);
}

int Object::SiblingIndex() const {
    auto& siblings = const_cast<Object*>(this)->Siblings();
    for (std::size_t i = 0; i < siblings.size(); i++)
        if (siblings[i].get() == this) return int(i);
    return -1;
}

void Object::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    int from = SiblingIndex(), to = std::clamp(index, 0, int(siblings.size()) - 1);
    auto at = siblings.begin();
    if (from < to)
        std::rotate(at + from, at + from + 1, at + to + 1);
    else
        std::rotate(at + to, at + from, at + from + 1);
    Dirty();
    TellTreeMove();
}

void Object::TellTreeMove() {
    for (std::size_t i = 0; i < components.size(); i++)
        RunGuarded(components[i]->Type().name, [&] { components[i]->OnTreeMove(); });
}

Object* Object::Find(std::string_view path) const {
    std::size_t slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (auto& child : children)
        if (child->name == first) {
            if (slash == path.npos) return child.get();
            if (Object* found = child->Find(path.substr(slash + 1))) return found;
        }
    return nullptr;
}

Object* Object::FindDeep(std::string_view childName) const {
    for (auto& child : children) {
        if (child->name == childName) return child.get();
        if (Object* found = child->FindDeep(childName)) return found;
    }
    return nullptr;
}

// ---- active flags

void Object::SetActive(bool active) {
    if (activeSelf == active) return;
    activeSelf = active;
    RefreshActive();
}

void Object::MarkActive(bool parentActive, std::vector<Handle<Component>>& changed) {
    bool now = parentActive && activeSelf && !dying;
    if (now == activeInHierarchy) return;
    activeInHierarchy = now;
    if (!now) StopTasksOf(*this);
    for (auto& component : components) changed.push_back(*component);
    for (auto& child : children) child->MarkActive(now, changed);
}

void Object::RefreshActive() {
    std::vector<Handle<Component>> changed;
    MarkActive(!parent || parent->activeInHierarchy, changed);
    // All awake before any is enabled, so that neighbours can rely on each other.
    for (auto& component : changed)
        if (Component* alive = component.Get()) alive->Awake();
    for (auto& component : changed)
        if (Component* alive = component.Get()) alive->ApplyActive();
}

Component& Object::Add(const ComponentType& type) {
    std::unique_ptr<Component> component = type.create();
    Component& added = *component;
    added.owner = this;
    added.type = &type;
    components.push_back(std::move(component));
    RunGuarded(type.name, [&] { added.OnAttach(); });
    added.Awake();
    added.ApplyActive();
    return added;
}

// ---- transform

void Object::Dirty() {
    matrixVersion++;
    worldDirty = true;
    for (auto& child : children) child->Dirty();
}

void Object::SetLocalPosition(Vec3 position) {
    if (localPosition == position) return;
    localPosition = position;
    Dirty();
}

void Object::SetLocalRotation(const Quat& rotation) {
    if (localRotation == rotation) return;
    localRotation = rotation;
    Dirty();
}

void Object::SetLocalScale(Vec3 scale) {
    if (localScale == scale) return;
    localScale = scale;
    Dirty();
}

Quat Object::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

void Object::SetPosition(Vec3 position) { SetLocalPosition(parent ? parent->ToLocal(position) : position); }

void Object::SetRotation(const Quat& rotation) {
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

const Matrix& Object::WorldMatrix() const {
    if (worldDirty) {
        world = Matrix::Compose(localPosition, localRotation, localScale);
        if (parent) world = parent->WorldMatrix() * world;
        worldDirty = false;
    }
    return world;
}

// ---- end

namespace {
std::vector<std::unique_ptr<Object>> destroyedObjects;
std::vector<std::unique_ptr<Component>> destroyedComponents;
}

void Object::End() {
    if (dying) return;
    dying = true;
    for (std::size_t i = 0; i < children.size(); i++) children[i]->End();
    for (std::size_t i = 0; i < components.size(); i++) components[i]->End();
    activeInHierarchy = false;
    StopTasksOf(*this);
    Expire();
}

void Destroy(Object& object) {
    if (object.dying) return;
    object.End();
    destroyedObjects.push_back(object.Detach());
}

void Destroy(Component& component) {
    if (component.dying) return;
    component.End();
    auto& components = component.owner->components;
    auto place =
        std::find_if(components.begin(), components.end(), [&](auto& c) { return c.get() == &component; });
    destroyedComponents.push_back(std::move(*place));
    components.erase(place);
}

void DestroyAfter(Object& object, double gameSeconds) {
    CallAfter(Scene::Persistent(), gameSeconds, [target = Handle<Object>(object)] {
        if (target) Destroy(*target);
    });
}

void DestroyChildren(const Object& object) {
    std::vector<Handle<Object>> children; // one may take others with it
    for (auto& child : object.Children()) children.push_back(*child);
    for (auto& child : children)
        if (child) Destroy(*child);
}

void World::FreeDestroyed() {
    // Destructors may destroy more.
    while (!destroyedObjects.empty() || !destroyedComponents.empty()) {
        auto objects = std::move(destroyedObjects);
        auto components = std::move(destroyedComponents);
        destroyedObjects.clear();
        destroyedComponents.clear();
    }
}

}
