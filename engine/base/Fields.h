// Each record, table row, tuning asset and component lists its fields once:
//     struct Price { int coins = 0; std::string text; FIELDS(coins, text) };
// Whoever reads or writes such types in some format, such as JSON or layouts, derives from FieldVisitor. So a
// type's list is compiled once, whatever the formats.
#pragma once
#include "engine/base/Entity.h"
#include "engine/math/Vectors.h"

#include <cstdint>
#include <initializer_list>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

class Curve;
class FieldVisitor;
class Object;

template <class T>
concept Record = requires(T& record, FieldVisitor& visitor) { record.VisitFields(visitor); };

// Is given each field with its name, and the items of a list with a null name. Readers assign to the values,
// writers read them.
class FieldVisitor {
public:
    virtual ~FieldVisitor() = default;

    virtual void operator()(const char* name, bool& value) = 0;
    virtual void operator()(const char* name, std::int32_t& value) = 0;
    virtual void operator()(const char* name, std::int64_t& value) = 0;
    virtual void operator()(const char* name, float& value) = 0;
    virtual void operator()(const char* name, double& value) = 0;
    virtual void operator()(const char* name, std::string& value) = 0;
    // By default these are visited as records; layouts write them shorter.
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
        if (number != before) value = E(number); // only a reader changes it: writers may visit a constant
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
            for (std::size_t i = 0; i < size; i++) { // its items are bits, to which nothing can refer
                bool item = list[i];
                (*this)(nullptr, item);
                if (item != list[i]) list[i] = item;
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
        for (const std::string& key : keys) (*this)(key.c_str(), map[key]); // readers keep the others
        Leave();
    }
    // An empty optional is written as null.
    template <class T> void operator()(const char* name, std::optional<T>& value) {
        bool isPresent = value.has_value();
        if (!Presence(name, isPresent)) return;
        if (!isPresent) {
            value.reset();
            return;
        }
        if (!value) value.emplace();
        (*this)(name, *value);
    }
    // A reference to an object of the same layout, or to one of its components. Object.h has FindComponent.
    template <class T> void operator()(const char* name, Handle<T>& handle) {
        EntityId id = handle.Id();
        Reference(name, id,
                  [](Object& object) -> Entity* { return FindComponent(object, static_cast<T*>(nullptr)); });
        if (id != handle.Id()) handle = Handle<T>(static_cast<T*>(Entity::Find(id)));
    }

protected:
    // Begin a record, list or map, which Leave ends. False: the reader has none, and the value is kept.
    virtual bool Enter(const char* name) = 0;
    virtual bool EnterList(const char* name, std::size_t& size) = 0;             // readers set the size
    virtual bool EnterMap(const char* name, std::vector<std::string>& keys) = 0; // and the keys
    virtual void Leave() = 0;
    // Of an optional: readers set `isPresent`, writers write the null. False: as in Enter.
    virtual bool Presence(const char* name, bool& isPresent) = 0;
    // Readers set the id of what `find` gives for the object that is named there.
    using FindOnObject = Entity* (*)(Object&);
    virtual void Reference(const char* name, EntityId& id, FindOnObject find);
    // An enum, by default as its number.
    virtual void Choice(const char* name, std::int32_t& value, std::span<const char* const> names);

private:
    void VisitParts(const char* name, std::initializer_list<std::pair<const char*, float*>> parts);
};

// A record of any type, for code that is compiled once. Valid as long as the record.
struct RecordRef {
    void* record;
    void (*visit)(void*, FieldVisitor&);
};
template <Record R> RecordRef RefTo(R& record) {
    return {&record, [](void* r, FieldVisitor& visitor) { static_cast<R*>(r)->VisitFields(visitor); }};
}

}

// FIELDS(a, b, c) inside a record: visits each member under its own name, in this order.
// DERIVED_FIELDS(Base, a, b): the record's own fields first, then those of its base, as they are sent.
//
// The preprocessor expands no macro within itself. So FIELDS_EACH takes one field and leaves FIELDS_AGAIN for
// the rest, and FIELDS_X0 has the result read again some hundred times: more than any record has fields.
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
#define FIELDS_VISIT(...) FIELDS_X0(FIELDS_EACH(visitor __VA_OPT__(, ) __VA_ARGS__))
#define FIELDS(...)                                                                                          \
    void VisitFields(::engine::FieldVisitor& visitor) { FIELDS_VISIT(__VA_ARGS__) }
#define DERIVED_FIELDS(Base, ...)                                                                            \
    void VisitFields(::engine::FieldVisitor& visitor) {                                                      \
        FIELDS_VISIT(__VA_ARGS__)                                                                            \
        Base::VisitFields(visitor);                                                                          \
    }
// For components: COMPONENT_FIELDS() in the class, DEFINE_FIELDS(Class, a, b) in its .cpp.
#define COMPONENT_FIELDS() void VisitFields(::engine::FieldVisitor& visitor) override;
#define DEFINE_FIELDS(Class, ...)                                                                            \
    void Class::VisitFields(::engine::FieldVisitor& visitor) { FIELDS_VISIT(__VA_ARGS__) }
// The same, after the fields of a base component.
#define DEFINE_DERIVED_FIELDS(Class, Base, ...)                                                              \
    void Class::VisitFields(::engine::FieldVisitor& visitor) {                                               \
        Base::VisitFields(visitor);                                                                          \
        FIELDS_VISIT(__VA_ARGS__)                                                                            \
    }
