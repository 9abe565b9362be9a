// Makers can let two games play on one machine, with a small match server in one of them. This is what these
// send each other: a header of three numbers, then a record as an object graph (see ObjectGraph.h). Online
// matches send other frames: common/records/MatchFrames.h.
#pragma once
#include "common/records/CommonRecords.h"

#include <optional>
#include <string>
#include <string_view>

namespace game {

enum class RequestCommand : std::int32_t { None, MatchSearch, PrepareAdjust };
using ResponseCommand = RequestCommand;

struct MessageHeader {
    std::int32_t command = 0; // a RequestCommand
    std::int32_t msgId = 0;   // a digest of the record, by which a log tells frames apart
    std::int32_t status = 0;  // sent, but never read

    static constexpr std::size_t GetLength() { return 12; }
    bool IsCommand(RequestCommand wanted) const { return command == std::int32_t(wanted); }
    std::string GetHeaderBuffer() const;
};

// Has both, or neither if it was no such message: see BufferToData.
template <class T> struct Message {
    std::optional<MessageHeader> header;
    std::optional<T> body;

    Message() = default;
    Message(RequestCommand command, T body)
        : header(MessageHeader{.command = std::int32_t(command)}), body(std::move(body)) {}
    std::string ToBuffer() const;
};

struct UserAttr {
    PlayerInfo playerInfo;
    EquipItem ballItem, pinItem;
};
struct MatchSearchRequest {
    RequestPlayer requestPlayer;
    UserAttr userAttr;
    EMatchType matchType{};
    std::string tournamentUuid;
    std::int32_t betCoin = 0, sceneId = 0;
};
// A player moves the ball across the lane while preparing a throw.
struct PrepareAdjuestRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    std::int32_t roundIndex = 0, throwIndex = 0;
    float horizon = 0; // where the ball is
};
// A makers' button sends it in place of a search, with any values: the server must refuse it.
struct TestRequest {
    RequestPlayer requestPlayer;
    std::int32_t matchId = 0;
    std::string matchUuid;
    bool win = false;
    float position = 0;
};

// Two players who have searched hear of each other.
struct WebMatchResponse {
    std::string uuid;
    std::int32_t matchConfigId = 0;
    PlayerInfo opponentInfo;
    EquipItem ballItem, pinItem;
    bool isFirst = false;
};
// The opponent's PrepareAdjuestRequest. Games understand it, but the small server doesn't send it.
struct WebAdjustResponse {
    std::string userId, matchUuid;
    std::int32_t roundIndex = 0, throwIndex = 0;
    float horizon = 0;
};

namespace NetMsgHelper {

constexpr std::size_t kLargestTestFrame = 64 << 10; // bytes

// Nothing when no record follows the header.
std::optional<MessageHeader> GetMessageHeader(std::string_view frame);
// T: the record that is expected. Nothing when the frame is shorter than a header; a Message without header
// and body when it holds anything else. The log has an error then.
template <class T> std::optional<Message<T>> BufferToData(std::string_view frame);

}

}
