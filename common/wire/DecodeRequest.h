#pragma once
#include "common/wire/NetMsgHelper.h"

namespace game::NetMsgHelper {

// As DecodePayload, for what anybody may send to a server: nothing that unpacks to more than any request has.
std::optional<std::string> DecodeRequest(std::string_view payload);

// The record that a frame to the match server carries.
template <class T> std::optional<T> DecodeBody(const RequestWrapper& request) {
    const auto text = DecodeRequest(request.data);
    return text ? Deserialize<T>(*text) : std::nullopt;
}

}
