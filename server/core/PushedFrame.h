#pragma once
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"

namespace game::server {

// A frame that the match server sends by itself, and not as an answer. `record`: of a throw.
template <class T> ResponseWrapper PushedFrame(EMessageType type, const T& data, std::string record = {}) {
    ResponseWrapper frame{.action = GetString(type), .data = NetMsgHelper::SerializeAndEncrypt(data)};
    if (!record.empty()) frame.extraData = std::move(record);
    return frame;
}

}
