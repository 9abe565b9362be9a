#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game::NetMsgHelper {

// As DecodePayload, for what anybody may send to a server: nothing that unpacks to more than any request has.
std::optional<std::string> DecodeRequest(std::string_view payload);

}
