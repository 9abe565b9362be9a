#include "engine/scene/Object.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Task.h"

namespace engine {

Object& Object::Create(std::string name, Object* parent, bool active) {
    std::unique_ptr<Object> object(new Object(std::move(name)));
    Object& created = *object;
    created.isActiveSelf = active;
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

// ---- place in the tree

std::vector<std::unique_ptr<Object>>& Object::Siblings() const {
    if (!parent && !scene) throw Fault(Concat("object \"", name, "\" has been destroyed"));
    return parent ? parent->children : scene->roots;
}

std::unique_ptr<Object> Object::Detach() {
    auto& siblings = Siblings();
    const auto place = siblings.begin() + SiblingIndex();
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
    attached.MarkMoved();
    attached.TellTreeMove();
    attached.UpdateActive();
}

void Object::SetParent(Object* newParent, bool keepWorldPlace) {
    if (newParent == parent && parent) return; // a root may still get to another scene
    for (Object* above = newParent; above; above = above->parent)
        if (above == this) throw Fault(Concat("object \"", name, "\" can't be moved below itself"));
    const Vec3 position = Position(), scale = WorldScale();
    const Quat rotation = Rotation();
    Attach(Detach(), newParent, newParent ? nullptr : &Scene::Active());
    if (!keepWorldPlace) return;
    SetWorldScale(scale);
    SetPosition(position);
    SetRotation(rotation);
}

int Object::SiblingIndex() const {
    const auto& siblings = Siblings();
    const auto self = std::ranges::find_if(siblings, [this](auto& sibling) { return sibling.get() == this; });
    return int(self - siblings.begin());
}

void Object::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    const int from = SiblingIndex(), to = std::clamp(index, 0, int(siblings.size()) - 1);
    const auto first = siblings.begin();
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
    MarkMoved();
    TellTreeMove();
}

void Object::TellTreeMove() {
    for (std::size_t i = 0; i < components.size(); i++) // by index: one may add others
        components[i]->CallGuarded(&Component::OnTreeMove);
}

Object* Object::Find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view childName = path.substr(0, slash);
    for (auto& child : children) {
        if (child->name != childName) continue;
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

// ---- whether it is switched on

void Object::SetActive(bool active) {
    if (isActiveSelf == active) return;
    isActiveSelf = active;
    UpdateActive();
}

void Object::UpdateActive() {
    std::vector<Handle<Object>> changed; // whatever is called below may destroy others
    CollectChanged(!parent || parent->isActive, changed);
    std::vector<Handle<Component>> parts;
    for (auto& object : changed) {
        if (!object) continue;
        for (auto& component : object->components) parts.push_back(*component);
        if (!object->isActive) StopTasksOf(*object);
    }
    // All awake before any is enabled, so that neighbours can rely on each other.
    for (auto& component : parts)
        if (component) component->AwakeIfDue();
    for (auto& component : parts)
        if (component) component->UpdateActive();
}

void Object::CollectChanged(bool isParentActive, std::vector<Handle<Object>>& changed) {
    const bool shouldBeActive = isParentActive && isActiveSelf && !isEnding;
    if (shouldBeActive == isActive) return;
    isActive = shouldBeActive;
    changed.push_back(*this);
    for (auto& child : children) child->CollectChanged(shouldBeActive, changed);
}

// ---- components

Component& Object::Add(const ComponentType& type) {
    std::unique_ptr<Component> component = type.create();
    Component& added = *component;
    added.owner = this;
    added.type = &type;
    components.push_back(std::move(component));
    added.CallGuarded(&Component::OnAttach);
    added.AwakeIfDue();
    added.UpdateActive();
    return added;
}

// ---- place in the world

void Object::MarkMoved() {
    matrixVersion++;
    isMatrixCurrent = false;
    for (auto& child : children) child->MarkMoved();
}

template <class T> void Object::SetLocal(T& part, const T& value) {
    if (part == value) return;
    part = value;
    MarkMoved();
}

void Object::SetLocalPosition(Vec3 position) { SetLocal(localPosition, position); }
void Object::SetLocalRotation(const Quat& rotation) { SetLocal(localRotation, rotation); }
void Object::SetLocalScale(Vec3 scale) { SetLocal(localScale, scale); }

Quat Object::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

void Object::SetPosition(Vec3 position) { SetLocalPosition(parent ? parent->ToLocal(position) : position); }

void Object::SetRotation(const Quat& rotation) {
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

Vec3 Object::WorldScale() const {
    const Matrix& m = WorldMatrix();
    return {m.Direction(Vec3::Right()).Length(), m.Direction(Vec3::Up()).Length(),
            m.Direction(Vec3::Forward()).Length()};
}

// Mirrored axes stay so.
void Object::SetWorldScale(Vec3 scale) {
    const auto inParent = [](float wanted, float ofParent, float before) {
        return std::copysign(ofParent > 0 ? wanted / ofParent : 1, before);
    };
    const Vec3 outer = parent ? parent->WorldScale() : Vec3::One();
    SetLocalScale({inParent(scale.x, outer.x, localScale.x), inParent(scale.y, outer.y, localScale.y),
                   inParent(scale.z, outer.z, localScale.z)});
}

const Matrix& Object::WorldMatrix() const {
    if (!isMatrixCurrent) {
        worldMatrix = Matrix::Compose(localPosition, localRotation, localScale);
        if (parent) worldMatrix = parent->WorldMatrix() * worldMatrix;
        isMatrixCurrent = true;
    }
    return worldMatrix;
}

// ---- end

// They are freed when the frame ends.
static std::vector<std::unique_ptr<Object>> destroyedObjects;
static std::vector<std::unique_ptr<Component>> destroyedComponents;

void Object::End() {
    if (isEnding) return;
    isEnding = true;
    const auto endAll = [](auto& owned) {
        while (true) { // the end of one may add or destroy others
            const auto next = std::ranges::find_if(owned, [](auto& each) { return !each->isEnding; });
            if (next == owned.end()) return;
            (*next)->End();
        }
    };
    endAll(children);
    endAll(components);
    endAll(children); // those that the components have added
    isActive = false;
    StopTasksOf(*this);
    Expire();
}

void Destroy(Object& object) {
    if (object.isEnding) return;
    object.End();
    destroyedObjects.push_back(object.Detach());
}

void Destroy(Component& component) {
    if (component.isEnding) return;
    component.End();
    auto& components = component.owner->components;
    const auto place = std::ranges::find_if(components, [&](auto& each) { return each.get() == &component; });
    destroyedComponents.push_back(std::move(*place));
    components.erase(place);
}

void DestroyAfter(Object& object, double gameSeconds) {
    CallAfter(Scene::Persistent(), gameSeconds, [target = Handle<Object>(object)] {
        if (target) Destroy(*target);
    });
}

void DestroyChildren(const Object& object) {
    std::vector<Handle<Object>> children; // the end of one may destroy others
    for (auto& child : object.Children()) children.push_back(*child);
    for (auto& child : children)
        if (child) Destroy(*child);
}

void World::FreeDestroyed() {
    while (!destroyedObjects.empty() || !destroyedComponents.empty()) {
        // Freed at the end of this round; what their destructors destroy, in the next.
        const auto objects = std::exchange(destroyedObjects, {});
        const auto components = std::exchange(destroyedComponents, {});
    }
}

}
