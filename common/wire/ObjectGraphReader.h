// Reads a record from an object graph: Reader::Read<PlaybackData>(bytes). Others may have sent it, so this
// accepts only what the Writer would write for such a record: the same classes, described in the same way,
// and each object once. So nothing can contain itself, or be nested deeper than the record's type. Anything
// else throws a Fault. But numbers and enums are as they were sent: whoever uses them has to check them.
//
// Objects come after those that refer to them. So a reference only notes what to do once its object comes
// (Expect), and Finish reads one object after the other. All notes refer to parts of the record that Read
// returns, which stay where they are: each vector has its final size before any of its items is expected.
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

    std::int32_t Begin(); // returns the id of the root
    void Finish();        // reads all objects that are expected
    void Expect(std::int32_t id, ReadObject read);

    // ---- parts of the format, each of which is taken from `rest`

    std::string_view Take(std::size_t size);
    template <class T> T Raw() {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        return value;
    }
    std::string_view TakeString();
    // Throws a Fault, which names `what`, if the wanted bytes don't come next.
    void Skip(std::string_view wanted, std::string_view what);
    std::optional<std::int32_t> Reference(); // the id of an object; nothing for a null
    // The heads of an object and of an array, of which `type` and id were taken before. Returns the array's
    // length.
    void ClassHead(RecordType type, std::int32_t id, const ClassInfo& info);
    std::int32_t ArrayHead(RecordType type, const MemberType& element);
    // The references in an array. Calls `used` with the index and the id of each that isn't null.
    void Slots(std::int32_t length, const std::function<void(std::int32_t index, std::int32_t id)>& used);

    // ---- members of records, by their type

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

    // ---- objects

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

    std::string_view rest;    // what hasn't been read yet
    std::int32_t library = 0; // the id under which the graph names the game's classes
    std::size_t objects = 0;  // expected so far
    // All by the ids of objects: what to do when they come, the classes that they have described, and texts.
    std::unordered_map<std::int32_t, ReadObject> expected;
    std::unordered_map<std::int32_t, const ClassInfo*> described;
    std::unordered_map<std::int32_t, std::string> strings;
};

}
