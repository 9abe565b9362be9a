#pragma once
#include "common/wire/NetMsgHelper.h"

namespace game::NetMsgHelper {

// As DecodePayload, for what anybody may send to a server: nothing that unpacks to more than any request has.
std::optional<std::string> DecodeRequest(std::string_view payload);

namespace detail {
bool ReadRequest(engine::RecordRef value, std::string_view json, std::size_t longestText);
}

// As Deserialize, but malformed text isn't logged as an error: anybody may send some.
template <class T> std::optional<T> ReadRequest(std::string_view json) {
    std::optional<T> record;
    if (!detail::ReadRequest(engine::JsonRef(record), json, kLongestText<T>)) record.reset();
    return record;
}

// The record that a frame to the match server carries.
template <class T> std::optional<T> DecodeBody(const RequestWrapper& request) {
    const auto text = DecodeRequest(request.data);
    return text ? ReadRequest<T>(*text) : std::nullopt;
}

}
