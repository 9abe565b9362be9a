/*
 * Turns the records of test matches into binary frames and back. ToBuffer writes the record as an
 * object graph and puts a header of 12 bytes before it; BufferToData cuts the header off, reads
 * the graph and fills a Message. The OBJECT_CLASS entries describe the records for both
 * directions, so a change to one changes what both games must understand.
 */
#include "common/wire/MatchTestFrames.h"

#include "common/wire/ObjectClasses.h"
#include "common/wire/ObjectGraphReader.h"
#include "common/wire/ObjectGraphWriter.h"

namespace game::graph {

OBJECT_CLASS(EMatchType, "Data.Net.EMatchType");
OBJECT_CLASS(ClubInfo, "Data.Net.ClubInfo",
             MEMBERS(clubId, clubIcon, clubName, clubIntroduce, clubAnnouncement, membersCount, maxMembers,
                     conditionNone, conditionVerify, conditionEloScore, buffLevel, clubIntegral));
OBJECT_CLASS(PlayerInfo, "Data.Net.PlayerInfo",
             MEMBERS(name, userId, facebookId, facebookName, nationId, eloScore, avatarId, avatarUrl,
                     clubInfo));
OBJECT_CLASS(RequestPlayer, "Data.Net.RequestPlayer",
             MEMBERS(userId, deviceId, platform, countryCode, configVersion, characterId, version, channel,
                     adjust_adid, adjust_idfa, adjust_gps_adid));

// `requestPlayer` comes last: on the wire, members of a base follow the record's own.
OBJECT_CLASS(UserAttr, "Network.UserAttr", MEMBERS(playerInfo, ballItem, pinItem));
OBJECT_CLASS(MatchSearchRequest, "Network.MatchSearchRequest",
             MEMBERS(userAttr, matchType, tournamentUuid, betCoin, sceneId, requestPlayer));
OBJECT_CLASS(PrepareAdjuestRequest, "Network.PrepareAdjuestRequest",
             MEMBERS(horizon, matchUuid, roundIndex, throwIndex, requestPlayer));
OBJECT_CLASS(TestRequest, "Network.TestRequest", MEMBERS(matchId, matchUuid, win, position, requestPlayer));
OBJECT_CLASS(WebMatchResponse, "Network.WebMatchResponse",
             MEMBERS(uuid, matchConfigId, opponentInfo, ballItem, pinItem, isFirst));
OBJECT_CLASS(WebAdjustResponse, "Network.WebAdjustResponse",
             MEMBERS(userId, matchUuid, roundIndex, throwIndex, horizon));

}

namespace game {

std::string MessageHeader::GetHeaderBuffer() const {
    const std::int32_t numbers[] = {command, msgId, status};
    // Stops the build when a number is added here but not to GetLength, by which BufferToData
    // finds the start of the graph.
    static_assert(sizeof numbers == GetLength());
    return {reinterpret_cast<const char*>(numbers), sizeof numbers};
}

// Throws std::bad_optional_access for a Message without body or header, as BufferToData may
// return. The digest goes into a copy of the header, so the message itself keeps its msgId.
template <class T> std::string Message<T>::ToBuffer() const {
    const std::string graph = graph::Writer::Write(body.value());
    MessageHeader sent = header.value();
    sent.msgId = std::int32_t(std::hash<std::string>()(graph));
    return sent.GetHeaderBuffer() + graph;
}

std::optional<MessageHeader> NetMsgHelper::GetMessageHeader(std::string_view frame) {
    // A bare header of 12 bytes gives nothing too: the least is 13. `status` isn't copied and
    // stays 0.
    if (frame.size() <= MessageHeader::GetLength()) return {};
    MessageHeader header;
    std::memcpy(&header.command, frame.data(), sizeof header.command);
    std::memcpy(&header.msgId, frame.data() + sizeof header.command, sizeof header.msgId);
    return header;
}

template <class T> std::optional<Message<T>> NetMsgHelper::BufferToData(std::string_view frame) {
    if (frame.size() < MessageHeader::GetLength()) {
        engine::LogError("[WebSocket] data null or length error");
        return {};
    }
    Message<T> message;
    try {
        // The limit counts the header, so a graph may have 65536 - 12 = 65524 bytes. Throwing
        // leads to the same log entry and empty Message as a malformed graph.
        if (frame.size() > kLargestTestFrame) throw engine::Fault("too much data");
        // The body comes first: if reading it throws, the header isn't set either, and the Message
        // has neither.
        message.body = graph::Reader::Read<T>(frame.substr(MessageHeader::GetLength()));
        message.header = GetMessageHeader(frame);
    } catch (const std::exception& error) {
        engine::LogError("Buffer to data error ", error.what());
    }
    return message;
}

// The templates' bodies are in this source file, so others can link only to the types listed
// below. UserAttr needs no line, as it travels inside MatchSearchRequest.
#define FRAME(Type)                                                                                          \
    template std::string Message<Type>::ToBuffer() const;                                                    \
    template std::optional<Message<Type>> NetMsgHelper::BufferToData<Type>(std::string_view)
FRAME(MatchSearchRequest);
FRAME(PrepareAdjuestRequest);
FRAME(TestRequest);
FRAME(WebMatchResponse);
FRAME(WebAdjustResponse);
#undef FRAME

}
