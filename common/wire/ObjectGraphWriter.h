// Writes a record as an object graph: Writer::Write(record). See ObjectGraph.h.
//
// Objects come after those that refer to them. So a reference only notes how its object is written (Later),
// and Finish writes one after the other. All notes refer to parts of the record, which stays as it is until
// Write returns.
#pragma once
#include "common/wire/ObjectGraph.h"

#include <deque>
#include <functional>
#include <span>
#include <unordered_map>

namespace game::graph {

class Writer {
public:
    template <class T> static std::string Write(const T& root) {
        Writer writer;
        writer.Begin();
        writer.Object(kRootId, root);
        writer.Finish();
        return std::move(writer.out);
    }

private:
    static constexpr std::int32_t kRootId = 1, kLibraryId = 2;

    void Begin();
    void Finish();
    void Put(const void* data, std::size_t size);
    void Type(RecordType type) { Put(&type, 1); }
    // The beginning of an object: its class, which is only described once.
    void ClassHead(std::int32_t id, const ClassInfo& info);
    // Writes a reference to an object, which `write` writes after all that already wait.
    void Later(std::function<void(std::int32_t id)> write);

    // ---- members of records, by their type

    template <class T> void Value(const T& value) {
        if constexpr (kInPlace<T>) {
            lastId++;
            Object(-lastId, value); // a negative id, since nothing refers to it
        } else {
            Later([this, &value](std::int32_t id) { Object(id, value); });
        }
    }
    template <PrimitiveValue T> void Value(const T& value) { Put(&value, sizeof value); }
    void Value(const std::string& value);
    template <class T> void Value(const std::optional<T>& value) {
        if (value)
            Value(*value);
        else
            Type(RecordType::Null);
    }
    template <class T> void Value(const std::vector<T>& list) {
        Later([this, &list](std::int32_t id) {
            ClassHead(id, ListInfoOf<T>());
            Later([this, &list](std::int32_t items) { Items(items, list); });
            Value(std::int32_t(list.size()));
            Value(std::int32_t(list.size())); // how often it was changed
        });
    }
    template <class T> void Value(const std::vector<std::optional<T>>& array) { Slots<T>(array); }
    template <class T, std::size_t N> void Value(const std::array<std::optional<T>, N>& array) {
        Slots<T>(array);
    }

    // ---- objects

    template <class T> void Object(std::int32_t id, const T& object) {
        ClassHead(id, InfoOf<T>());
        if constexpr (std::is_enum_v<T>)
            Value(std::int32_t(object));
        else
            std::apply([&](const auto&... member) { (Value(object.*member.field), ...); },
                       ObjectClass<T>::members);
    }
    template <class T> void Slots(std::span<const std::optional<T>> array) {
        Later([this, array](std::int32_t id) {
            ArrayHead(id, array.size(), TypeOf<T>::Get());
            for (const std::optional<T>& slot : array) Value(slot);
        });
    }
    template <class T> void Items(std::int32_t id, const std::vector<T>& list) {
        ArrayHead(id, list.size(), TypeOf<T>::Get());
        for (const T& item : list) {
            if constexpr (PrimitiveValue<T>)
                Value(item);
            else
                Later([this, &item](std::int32_t itemId) { Object(itemId, item); });
        }
    }
    void ArrayHead(std::int32_t id, std::size_t size, const MemberType& element);

    std::string out;
    std::int32_t lastId = kLibraryId;
    std::deque<std::function<void()>> waiting;                    // write objects that were referred to
    std::unordered_map<const ClassInfo*, std::int32_t> described; // the object that has described each class
};

}
