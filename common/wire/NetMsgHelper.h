// Records as both servers take and send them: JSON, compressed, scrambled and written as text. Any thread.
#pragma once
#include "common/records/Envelopes.h"
#include "engine/base/Json.h"

#include <optional>

namespace game::NetMsgHelper {

std::string GetEncryptedData(std::string_view json);
// Nothing for a text that isn't a payload, or would grow too large.
std::optional<std::string> DecodePayload(std::string_view payload);
// The same, but gives back what it can't decode: some answers come as plain JSON.
std::string GetDecryptedData(std::string_view payload);

namespace detail {
std::string Serialize(engine::RecordRef value);
bool Deserialize(engine::RecordRef value, std::string_view json, std::size_t longestText);
}

// Empty, and logged, for a record with a number that isn't finite.
template <class T> std::string Serialize(const T& record) {
    return detail::Serialize(engine::JsonRef(record));
}
template <class T> std::string SerializeAndEncrypt(const T& record) {
    return GetEncryptedData(Serialize(record));
}

// Nothing for "null", and for whatever isn't such a record or is far larger than one: that is logged.
template <class T> std::optional<T> Deserialize(std::string_view json) {
    std::optional<T> record;
    if (!detail::Deserialize(engine::JsonRef(record), json, kLongestText<T>)) record.reset();
    return record;
}

// Of a frame; nothing when it has none, or not such a one.
template <class T> std::optional<T> GetResponseData(const ResponseWrapper& frame) {
    if (frame.data.value_or("").empty()) return {};
    return Deserialize<T>(GetDecryptedData(*frame.data));
}

}
