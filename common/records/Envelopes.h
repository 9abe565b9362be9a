// What every request and reply travels in, and how large they may be. The `data` of an envelope is a record
// of one of the other headers here, packed into a text by common/wire/NetMsgHelper.h.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/base/Fields.h"

namespace game {

// An envelope has another record in one of its texts, which is checked when that is read.
template <class T> constexpr bool kIsEnvelope = false;

// A record isn't read when one of its texts has more bytes, or a list more items, unless these are numbers.
// What players write and own is far less. Requests with longer texts set kLongestText<Request>.
constexpr std::size_t kAnyLength = 8 << 20;
template <class T> constexpr std::size_t kLongestText = kIsEnvelope<T> ? kAnyLength : 16 << 10;
constexpr std::size_t kLongestList = 2000;

// The header of requests and of the socket's handshake with the token of the sign-in. By it, the servers know
// who the player is.
constexpr const char* kTokenHeader = "X-Sign-In-Token";

// ---- game server

struct RequestParameter {
    std::string data;
    int msgId = 0;                        // another one each time the request is sent
    int requestId = 0;                    // the same each time the request is sent
    std::optional<std::string> extraData; // the record of a throw, which few requests bring
    FIELDS(data, msgId, requestId, extraData)
};
template <> inline constexpr bool kIsEnvelope<RequestParameter> = true;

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
template <> inline constexpr bool kIsEnvelope<RequestWrapper> = true;

struct ResponseWrapper {
    std::string action;
    EErrorCode status{};
    std::optional<std::string> data;
    int requestId = 0; // -1 answers every open request of the action
    int msgId = 0;
    std::optional<std::string> extraData;
    FIELDS(action, status, data, requestId, msgId, extraData)
};
template <> inline constexpr bool kIsEnvelope<ResponseWrapper> = true;

}
