// JSON of anything with a field list (see Fields.h): records, and lists, maps and optionals of them.
#pragma once
#include "engine/base/Fields.h"

#include <string>
#include <string_view>

namespace engine {

struct JsonLimits {
    std::size_t size = 64 << 20; // bytes of the whole
    int depth = 64;
    int values = 1 << 24;        // in all lists and objects together: a short text can make large records
    std::size_t text = 64 << 20; // bytes of each text in a record
    std::size_t list = 1 << 24;  // items of each list in a record, unless they are plain numbers
};

// Converts to true when the text could be read; otherwise `error` says what was wrong and where.
struct JsonResult {
    std::string error;
    explicit operator bool() const { return error.empty(); }
};

// For code that is compiled once, whatever the type. On an error, the value may be half read.
template <class T> RecordRef JsonRef(const T& value) { // only ReadJsonInto changes it
    return {const_cast<T*>(&value),
            [](void* v, FieldVisitor& visitor) { visitor(nullptr, *static_cast<T*>(v)); }};
}
JsonResult ReadJsonInto(RecordRef value, std::string_view text, const JsonLimits& limits = {});

namespace detail {
std::string WriteJson(RecordRef value, bool isReadable);
}

// Compact pure ASCII, keys in declared order, enumerations as numbers, an empty optional as null.
// A number that JSON can't express (infinite, not a number) is a Fault.
template <class T> std::string WriteJson(const T& value) { return detail::WriteJson(JsonRef(value), false); }

// For files that people read: indented, texts in UTF-8.
template <class T> std::string WriteReadableJson(const T& value) {
    return detail::WriteJson(JsonRef(value), true);
}

// A missing key or a null leaves the field as it is, but a null empties an optional. Unknown keys are
// skipped. On an error `value` is unchanged.
template <class T> JsonResult ReadJson(std::string_view text, T& value, const JsonLimits& limits = {}) {
    T fresh = value;
    JsonResult result = ReadJsonInto(JsonRef(fresh), text, limits);
    if (result) value = std::move(fresh);
    return result;
}

}
