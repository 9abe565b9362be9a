// Reads what others send. It accepts only the classes that the wanted record is made of, each described
// exactly as the writer does, and each object once: there are no cycles, no shared parts and no depth beyond
// the types' own. Whatever else comes is a Fault.
#pragma once
#include "common/wire/ObjectGraph.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <cstring>
#include <functional>
#include <span>
#include <string_view>
#include <unordered_map>

namespace game::graph {

class Reader {
public:
    template <class T> static T Read(std::string_view bytes) {
        T root;
        Reader reader(bytes);
        reader.Expect(reader.Begin(),
                      [&](RecordType type, std::int32_t id) { reader.Object(type, id, root); });
        reader.Finish();
        return root;
    }

private:
    static constexpr std::size_t kMaxObjects = 1 << 16;
    static constexpr std::int32_t kMaxLength = 1 << 13; // of an array
    using ReadObject = std::function<void(RecordType type, std::int32_t id)>;

    explicit Reader(std::string_view bytes) : rest(bytes) {}

    std::int32_t Begin(); // the root's id
    void Finish();        // reads all that is still expected
    std::string_view Take(std::size_t size);
    template <class T> T Raw() {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        return value;
    }
    std::string_view TakeString();
    void Skip(std::string_view wanted, std::string_view what);
    void ClassHead(RecordType type, std::int32_t id, const ClassInfo& info);
    // The array's length, its type and id being read.
    std::int32_t ArrayHead(RecordType type, const MemberType& element);
    // Calls back with the index and the id of each slot that isn't null.
    void Slots(std::int32_t length, const std::function<void(std::int32_t index, std::int32_t id)>& used);
    void Expect(std::int32_t id, ReadObject read);
    std::optional<std::int32_t> Reference(); // nothing for a null

    void Value(bool& value);
    void Value(float& value);
    void Value(std::int16_t& value) { value = Raw<std::int16_t>(); }
    void Value(std::int32_t& value) { value = Raw<std::int32_t>(); }
    void Value(std::int64_t& value) { value = Raw<std::int64_t>(); }
    void Value(std::string& value);
    template <PlainEnum T> void Value(T& value) { value = T(Raw<std::int32_t>()); }
    template <class T> void Value(T& value) {
        if constexpr (kInPlace<T>) {
            const auto type = Raw<RecordType>();
            Object(type, Raw<std::int32_t>(), value);
        } else {
            const auto id = Reference();
            if (!id) throw engine::Fault("a record is missing");
            ExpectObject(*id, value);
        }
    }
    template <class T> void Value(std::optional<T>& value) {
        if (const auto id = Reference()) ExpectObject(*id, value.emplace());
    }
    template <class T> void Value(std::vector<T>& list) {
        if (const auto id = Reference())
            Expect(*id, [this, &list](RecordType type, std::int32_t id) { List(type, id, list); });
    }
    template <class T> void Value(std::vector<std::optional<T>>& array) {
        Array<T>([&array](std::int32_t length) {
            array.resize(length);
            return std::span(array);
        });
    }
    template <class T, std::size_t N> void Value(std::array<std::optional<T>, N>& array) {
        Array<T>([&array](std::int32_t length) {
            if (length != N) throw engine::Fault(engine::Concat("an array of ", length, " in place of ", N));
            return std::span(array);
        });
    }

    template <class T> void ExpectObject(std::int32_t id, T& object) {
        Expect(id, [this, &object](RecordType type, std::int32_t id) { Object(type, id, object); });
    }
    template <class T> void Object(RecordType type, std::int32_t id, T& object) {
        ClassHead(type, id, InfoOf<T>());
        if constexpr (std::is_enum_v<T>)
            object = T(Raw<std::int32_t>());
        else
            std::apply([&](const auto&... member) { (Value(object.*member.field), ...); },
                       ObjectClass<T>::members);
    }
    template <class T> void List(RecordType type, std::int32_t id, std::vector<T>& list) {
        ClassHead(type, id, ListInfoOf<T>());
        const auto items = Reference();
        const auto size = Raw<std::int32_t>();
        Raw<std::int32_t>(); // how often the list was changed
        if (!items) throw engine::Fault("a list without items");
        Expect(*items, [this, &list, size](RecordType type, std::int32_t) {
            const std::int32_t capacity = ArrayHead(type, TypeOf<T>::Get());
            if (size < 0 || size > capacity)
                throw engine::Fault(engine::Concat("a list of ", size, " items"));
            if constexpr (PrimitiveValue<T>) {
                list.resize(capacity);
                for (T& item : list) Value(item);
                list.resize(size);
            } else {
                list.resize(size);
                std::int32_t used = 0;
                Slots(capacity, [&](std::int32_t index, std::int32_t id) {
                    if (index != used++ || index >= size) throw engine::Fault("a gap in a list");
                    ExpectObject(id, list[index]);
                });
                if (used != size) throw engine::Fault("a list with too few items");
            }
        });
    }
    template <class T, class Resize> void Array(Resize resize) {
        const auto id = Reference();
        if (!id) throw engine::Fault("an array is missing");
        Expect(*id, [this, resize](RecordType type, std::int32_t) {
            const std::int32_t length = ArrayHead(type, TypeOf<T>::Get());
            const std::span<std::optional<T>> slots = resize(length);
            Slots(length,
                  [&](std::int32_t index, std::int32_t id) { ExpectObject(id, slots[index].emplace()); });
        });
    }

    std::string_view rest;
    std::int32_t library = 0;
    std::size_t objects = 0;
    std::unordered_map<std::int32_t, ReadObject> expected;
    std::unordered_map<std::int32_t, const ClassInfo*>
        described; // by the object that carries the description
    std::unordered_map<std::int32_t, std::string> strings;
};

}
