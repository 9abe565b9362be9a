// Records as object graphs, in the binary format MS-NRBF. This is what ObjectGraphWriter.h and
// ObjectGraphReader.h share: how types are described. ObjectGraph.cpp has what isn't a template in all three.
//
// A graph is a row of objects with ids. Where a record holds another one, there is only its id, and the other
// one follows later; small values stand in place. A type takes part if there is an ObjectClass for it, which
// names its members in their order (see ObjectClasses.h). A vector becomes a "generic list" of the format,
// and an array or vector of optionals a plain array, which may have gaps.
#pragma once
#include "engine/base/Log.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

namespace game::graph {

// Numbers of the format.
enum class RecordType : std::uint8_t { // what comes next
    Header = 0,
    ClassWithId = 1,
    SystemClass = 4,
    Class = 5,
    String = 6,
    Array = 7,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    Nulls256 = 13,
    Nulls = 14,
    PrimitiveArray = 15,
};
enum class TypeKind : std::uint8_t { // the type of a member
    Primitive = 0,
    String = 1,
    SystemClass = 3,
    Class = 4,
    PrimitiveArray = 7
};
enum class Primitive : std::uint8_t { None = 0, Boolean = 1, Int16 = 7, Int32 = 8, Int64 = 9, Single = 11 };

constexpr const char* kGameLibrary = "Lanecrest, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";
constexpr const char* kSystemLibrary =
    "mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";

// A member's type, as the graph declares it.
struct MemberType {
    TypeKind kind;
    Primitive primitive = Primitive::None;
    std::string className = {};
};
struct ClassInfo {
    struct Member {
        std::string name;
        MemberType type;
    };
    bool isSystem = false;
    std::string name;
    std::vector<Member> members;
};
// The bytes that describe a class where it first appears, from its name on.
std::string Describe(const ClassInfo& info, std::int32_t library);
// The same for the elements of an array.
std::string DescribeElement(const MemberType& type, std::int32_t library);

template <class C, class T> struct Member {
    const char* name;
    T C::* field;
};
template <class C, class T> Member(const char*, T C::*) -> Member<C, T>;

// Has `static std::string Name()` and `static constexpr std::tuple members`, of Member.
template <class T> struct ObjectClass;

// Whether the object stands where it is used, instead of its id. Set beside the ObjectClass of T.
template <class T> constexpr bool kInPlace = std::is_enum_v<T>;

// An enum without an ObjectClass, which is sent as a number.
template <class T>
concept PlainEnum = std::is_enum_v<T> && !requires { ObjectClass<T>::Name(); };

template <class T> constexpr Primitive kPrimitive = PlainEnum<T> ? Primitive::Int32 : Primitive::None;
template <> inline constexpr Primitive kPrimitive<bool> = Primitive::Boolean;
template <> inline constexpr Primitive kPrimitive<std::int16_t> = Primitive::Int16;
template <> inline constexpr Primitive kPrimitive<std::int32_t> = Primitive::Int32;
template <> inline constexpr Primitive kPrimitive<std::int64_t> = Primitive::Int64;
template <> inline constexpr Primitive kPrimitive<float> = Primitive::Single;
template <class T>
concept PrimitiveValue = kPrimitive<T> != Primitive::None;

// "Name, library", as generic names hold their argument.
template <class T> std::string QualifiedName() {
    if constexpr (std::is_same_v<T, float>)
        return engine::Concat("System.Single, ", kSystemLibrary);
    else if constexpr (std::is_same_v<T, std::int32_t>)
        return engine::Concat("System.Int32, ", kSystemLibrary);
    else
        return engine::Concat(ObjectClass<T>::Name(), ", ", kGameLibrary);
}
template <class T> std::string ListName() {
    return engine::Concat("System.Collections.Generic.List`1[[", QualifiedName<T>(), "]]");
}

// A plain array of T.
template <class T> MemberType ArrayType() {
    if constexpr (PrimitiveValue<T>)
        return {TypeKind::PrimitiveArray, kPrimitive<T>};
    else
        return {TypeKind::Class, Primitive::None, engine::Concat(ObjectClass<T>::Name(), "[]")};
}

template <class T> struct TypeOf {
    static MemberType Get() {
        if constexpr (PrimitiveValue<T>)
            return {TypeKind::Primitive, kPrimitive<T>};
        else if constexpr (std::is_same_v<T, std::string>)
            return {TypeKind::String};
        else
            return {TypeKind::Class, Primitive::None, ObjectClass<T>::Name()};
    }
};
template <class T> struct TypeOf<std::optional<T>> : TypeOf<T> {};
template <class T> struct TypeOf<std::vector<T>> {
    static MemberType Get() { return {TypeKind::SystemClass, Primitive::None, ListName<T>()}; }
};
template <class T> struct TypeOf<std::vector<std::optional<T>>> {
    static MemberType Get() { return ArrayType<T>(); }
};
template <class T, std::size_t N> struct TypeOf<std::array<std::optional<T>, N>> {
    static MemberType Get() { return ArrayType<T>(); }
};

// The description of T, and that of a generic list of T.
template <class T> const ClassInfo& InfoOf() {
    static const ClassInfo info = [] {
        ClassInfo made{false, ObjectClass<T>::Name(), {}};
        if constexpr (std::is_enum_v<T>)
            made.members.push_back({"value__", TypeOf<std::int32_t>::Get()});
        else
            std::apply(
                [&]<class... C, class... F>(const Member<C, F>&... member) {
                    (made.members.push_back({member.name, TypeOf<F>::Get()}), ...);
                },
                ObjectClass<T>::members);
        return made;
    }();
    return info;
}
template <class T> const ClassInfo& ListInfoOf() {
    static const ClassInfo info{true,
                                ListName<T>(),
                                {{"_items", ArrayType<T>()},
                                 {"_size", TypeOf<std::int32_t>::Get()},
                                 {"_version", TypeOf<std::int32_t>::Get()}}};
    return info;
}

}
