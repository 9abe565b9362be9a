// What every request and reply travels in. The `data` of each is a record in the form of
// common/wire/NetMsgHelper.h.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/base/Fields.h"

namespace game {

// Of such a record, in bytes and items, or else it isn't read. What players write and own is far less.
template <class T> constexpr std::size_t kLongestText = 16 << 10;
constexpr std::size_t kLongestList = 2000;
constexpr std::size_t kAnyLength = 8 << 20; // for texts that have limits of their own

// The token of the sign-in, without which the servers know no player; also in the handshake of a socket.
constexpr const char* kTokenHeader = "X-Sign-In-Token";

// ---- game server

struct RequestParameter {
    std::string data;
    int msgId = 0;                        // of this very transfer
    int requestId = 0;                    // the same each time a request is sent again
    std::optional<std::string> extraData; // a throw record; the key is missing in other requests
    FIELDS(data, msgId, requestId, extraData)
};
template <> inline constexpr std::size_t kLongestText<RequestParameter> = kAnyLength;

template <class T> struct ServerMsg {
    EErrorCode status{};
    std::optional<T> data;
    FIELDS(status, data)
};

// ---- match server

struct RequestWrapper {
    std::string action; // the name of an EMessageType
    int msgId = 0;
    int requestId = 0;
    std::string data;
    std::optional<std::string> extraData;
    FIELDS(action, msgId, requestId, data, extraData)
};
template <> inline constexpr std::size_t kLongestText<RequestWrapper> = kAnyLength;

struct ResponseWrapper {
    std::string action;
    EErrorCode status{};
    std::optional<std::string> data;
    int requestId = 0; // -1 answers every open request of the action
    int msgId = 0;
    std::optional<std::string> extraData;
    FIELDS(action, status, data, requestId, msgId, extraData)
};
template <> inline constexpr std::size_t kLongestText<ResponseWrapper> = kAnyLength;

}
