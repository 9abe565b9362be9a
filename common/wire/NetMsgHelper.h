// How records travel between game and servers. A record becomes JSON; the JSON is compressed, scrambled and
// written as letters and digits. That text, the payload, stands in an envelope (common/records/Envelopes.h).
// All of this may be called on any thread.
#pragma once
#include "common/records/Envelopes.h"
#include "engine/base/Json.h"

#include <optional>

namespace game::NetMsgHelper {

// ---- JSON and payloads

std::string GetEncryptedData(std::string_view json); // the payload; this hides it from nobody
// Nothing when the text isn't a payload, or would become too large.
std::optional<std::string> DecodePayload(std::string_view payload);
// As DecodePayload, but returns the text itself when it isn't a payload: some answers come as plain JSON.
std::string GetDecryptedData(std::string_view payload);

// ---- records, as games read and write them

namespace detail {
std::string Serialize(engine::RecordRef value);
bool Deserialize(engine::RecordRef value, std::string_view json, std::size_t longestText, bool isEnvelope);
bool ReadRequest(engine::RecordRef value, std::string_view json, std::size_t longestText);
}

// Empty, with an error in the log, when a number in the record isn't finite.
template <class T> std::string Serialize(const T& record) {
    return detail::Serialize(engine::JsonRef(record));
}
template <class T> std::string SerializeAndEncrypt(const T& record) {
    return GetEncryptedData(Serialize(record));
}

// Reads what a server has sent, and holds it to the bounds of common/records/ServerLine.h. Nothing for
// "null". Nothing, with an error in the log, when it is no such record or far too large.
template <class T> std::optional<T> Deserialize(std::string_view json) {
    std::optional<T> record;
    if (!detail::Deserialize(engine::JsonRef(record), json, kLongestText<T>, kIsEnvelope<T>)) record.reset();
    return record;
}

// The record in a frame; nothing when there is none, or another one.
template <class T> std::optional<T> GetResponseData(const ResponseWrapper& frame) {
    if (frame.data.value_or("").empty()) return {};
    return Deserialize<T>(GetDecryptedData(*frame.data));
}

// ---- the same for servers, to which anybody may send anything

// As DecodePayload, but nothing when it becomes larger than any request of a game.
std::optional<std::string> DecodeRequest(std::string_view payload);

// Nothing when it is no such record, which isn't worth an error in the log.
template <class T> std::optional<T> ReadRequest(std::string_view json) {
    std::optional<T> record;
    if (!detail::ReadRequest(engine::JsonRef(record), json, kLongestText<T>)) record.reset();
    return record;
}

// The record in a frame to the match server.
template <class T> std::optional<T> DecodeBody(const RequestWrapper& request) {
    const auto text = DecodeRequest(request.data);
    return text ? ReadRequest<T>(*text) : std::nullopt;
}

}
