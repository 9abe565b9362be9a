// One field list for each record, table row, tuning asset and component. JSON, layouts and tools read it
// through FieldVisitor, so that a type's list is compiled once, whatever the formats.
#pragma once
#include "engine/base/Entity.h"
#include "engine/math/Vectors.h"

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

namespace engine {

class Curve;
class FieldVisitor;
class Object;

template <class T>
concept Record = requires(T& record, FieldVisitor& visitor) { record.VisitFields(visitor); };

// Readers assign to the values they are given, writers read them. A null name is the next list element.
class FieldVisitor {
public:
    virtual ~FieldVisitor() = default;

    virtual void operator()(const char* name, bool& value) = 0;
    virtual void operator()(const char* name, std::int32_t& value) = 0;
    virtual void operator()(const char* name, std::int64_t& value) = 0;
    virtual void operator()(const char* name, float& value) = 0;
    virtual void operator()(const char* name, double& value) = 0;
    virtual void operator()(const char* name, std::string& value) = 0;
    // By default the types below are visited as records; layouts write them shorter.
    virtual void operator()(const char* name, Vec2& value);
    virtual void operator()(const char* name, Vec3& value);
    virtual void operator()(const char* name, Vec4& value);
    virtual void operator()(const char* name, Quat& value);
    virtual void operator()(const char* name, Color& value);
    virtual void operator()(const char* name, Curve& value);

    // An enum with a function NamesOf(E) beside it is written by name in layouts.
    template <class E>
        requires std::is_enum_v<E>
    void operator()(const char* name, E& value) {
        const auto before = std::int32_t(value);
        auto number = before;
        if constexpr (requires { NamesOf(value); })
            Choice(name, number, NamesOf(value));
        else
            (*this)(name, number);
        if (number != before) value = E(number); // a writer may visit a constant
    }
    template <Record R> void operator()(const char* name, R& record) {
        if (!Enter(name)) return;
        record.VisitFields(*this);
        Leave();
    }
    template <class T> void operator()(const char* name, std::vector<T>& list) {
        std::size_t size = list.size();
        if (!EnterList(name, size)) return;
        list.resize(size);
        if constexpr (std::is_same_v<T, bool>) {
            for (std::size_t i = 0; i < size; i++) {
                bool item = list[i];
                (*this)(nullptr, item);
                list[i] = item;
            }
        } else {
            for (T& item : list) (*this)(nullptr, item);
        }
        Leave();
    }
    template <class T> void operator()(const char* name, std::map<std::string, T>& map) {
        std::vector<std::string> keys;
        for (auto& [key, item] : map) keys.push_back(key);
        if (!EnterMap(name, keys)) return;
        for (const std::string& key : keys) (*this)(key.c_str(), map[key]);
        Leave();
    }
    // An empty optional is an absent value: "null" on the wire.
    template <class T> void operator()(const char* name, std::optional<T>& value) {
        bool present = value.has_value();
        if (!Presence(name, present)) return;
        if (!present) {
            value.reset();
            return;
        }
        if (!value) value.emplace();
        (*this)(name, *value);
    }
    // References to objects and components of a layout, by path. `find` picks the component off the object.
    using FindOnObject = Entity* (*)(Object&);
    template <class T> void operator()(const char* name, Handle<T>& handle) {
        EntityId id = handle.Id();
        Reference(name, id,
                  [](Object& object) -> Entity* { return FindComponent(object, static_cast<T*>(nullptr)); });
        handle = Handle<T>(static_cast<T*>(Entity::Find(id)));
    }

protected:
    virtual bool Enter(const char* name) = 0;
    virtual bool EnterList(const char* name, std::size_t& size) = 0;
    virtual bool EnterMap(const char* name, std::vector<std::string>& keys) = 0;
    virtual void Leave() = 0;
    // Readers set `present`; writers write the null themselves. False: no such key, leave the value alone.
    virtual bool Presence(const char* name, bool& present) = 0;
    virtual void Reference(const char* name, EntityId& id, FindOnObject find);
    virtual void Choice(const char* name, std::int32_t& value, std::span<const char* const> names);
};

// A record of any type, for code that is compiled once.
struct RecordRef {
    void* record;
    void (*visit)(void*, FieldVisitor&);
};
template <Record R> RecordRef RefTo(R& record) {
    return {&record, [](void* r, FieldVisitor& visitor) { static_cast<R*>(r)->VisitFields(visitor); }};
}

}

// FIELDS(a, b, c) inside a record: visits each member under its own name, in this order.
// DERIVED_FIELDS(Base, a, b): the record's own fields first, then those of its base.
#define FIELDS_AGAIN() FIELDS_EACH
#define FIELDS_PAREN ()
#define FIELDS_EACH(visitor, field, ...)                                                                     \
    visitor(#field, field);                                                                                  \
    __VA_OPT__(FIELDS_AGAIN FIELDS_PAREN(visitor, __VA_ARGS__))
#define FIELDS_X4(...) __VA_ARGS__
#define FIELDS_X3(...) FIELDS_X4(FIELDS_X4(FIELDS_X4(FIELDS_X4(__VA_ARGS__))))
#define FIELDS_X2(...) FIELDS_X3(FIELDS_X3(FIELDS_X3(FIELDS_X3(__VA_ARGS__))))
#define FIELDS_X1(...) FIELDS_X2(FIELDS_X2(FIELDS_X2(FIELDS_X2(__VA_ARGS__))))
#define FIELDS_X0(...) FIELDS_X1(FIELDS_X1(FIELDS_X1(FIELDS_X1(__VA_ARGS__))))
#define FIELDS(...)                                                                                          \
    void VisitFields(::engine::FieldVisitor& visitor) {                                                      \
        FIELDS_X0(FIELDS_EACH(visitor __VA_OPT__(, ) __VA_ARGS__))                                           \
    }
#define DERIVED_FIELDS(Base, ...)                                                                            \
    void VisitFields(::engine::FieldVisitor& visitor) {                                                      \
        FIELDS_X0(FIELDS_EACH(visitor, __VA_ARGS__))                                                         \
        Base::VisitFields(visitor);                                                                          \
    }
// For components: COMPONENT_FIELDS() in the class, DEFINE_FIELDS(Class, a, b) in its .cpp.
#define COMPONENT_FIELDS() void VisitFields(::engine::FieldVisitor& visitor) override;
#define DEFINE_FIELDS(Class, ...)                                                                            \
    void Class::VisitFields(::engine::FieldVisitor& visitor) { FIELDS_X0(FIELDS_EACH(visitor, __VA_ARGS__)) }
// The same, after the fields of a base component.
#define DEFINE_DERIVED_FIELDS(Class, Base, ...)                                                              \
    void Class::VisitFields(::engine::FieldVisitor& visitor) {                                               \
        Base::VisitFields(visitor);                                                                          \
        FIELDS_X0(FIELDS_EACH(visitor, __VA_ARGS__))                                                         \
    }
