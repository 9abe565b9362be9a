// What the makers' local match server and its players send: a header of three numbers, then one record as an
// object graph.
#pragma once
#include "common/records/CommonRecords.h"

#include <optional>
#include <string>
#include <string_view>

namespace game {

enum class RequestCommand : std::int32_t { None, MatchSearch, PrepareAdjust };
using ResponseCommand = RequestCommand;

struct MessageHeader {
    std::int32_t command = 0;
    std::int32_t msgId = 0;  // tells bodies apart in a log
    std::int32_t status = 0; // readers don't take it over

    static constexpr std::size_t GetLength() { return 12; }
    bool IsCommand(RequestCommand wanted) const { return command == std::int32_t(wanted); }
    std::string GetHeaderBuffer() const;
};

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
struct PrepareAdjuestRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    std::int32_t roundIndex = 0, throwIndex = 0;
    float horizon = 0; // where the ball was put while its throw was prepared
};
struct TestRequest {
    RequestPlayer requestPlayer;
    std::int32_t matchId = 0;
    std::string matchUuid;
    bool win = false;
    float position = 0;
};

struct WebMatchResponse {
    std::string uuid;
    std::int32_t matchConfigId = 0;
    PlayerInfo opponentInfo;
    EquipItem ballItem, pinItem;
    bool isFirst = false;
};
struct WebAdjustResponse {
    std::string userId, matchUuid;
    std::int32_t roundIndex = 0, throwIndex = 0;
    float horizon = 0;
};

namespace NetMsgHelper {

constexpr std::size_t kLargestTestFrame = 64 << 10;

std::optional<MessageHeader> GetMessageHeader(std::string_view frame); // nothing without a body behind it
// Of any record above. Nothing for what has no room for a header; without header and body for what holds
// another record, or none. Both are logged.
template <class T> std::optional<Message<T>> BufferToData(std::string_view frame);

}

}
