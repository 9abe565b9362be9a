#include "common/wire/MatchTestFrames.h"

#include "common/wire/ObjectClasses.h"
#include "common/wire/ObjectGraphReader.h"
#include "common/wire/ObjectGraphWriter.h"

namespace game::graph {

OBJECT_CLASS(EMatchType, "Data.Net.EMatchType");
OBJECT_CLASS(ClubInfo, "Data.Net.ClubInfo", Member{"clubId", &Self::clubId},
             Member{"clubIcon", &Self::clubIcon}, Member{"clubName", &Self::clubName},
             Member{"clubIntroduce", &Self::clubIntroduce},
             Member{"clubAnnouncement", &Self::clubAnnouncement}, Member{"membersCount", &Self::membersCount},
             Member{"maxMembers", &Self::maxMembers}, Member{"conditionNone", &Self::conditionNone},
             Member{"conditionVerify", &Self::conditionVerify},
             Member{"conditionEloScore", &Self::conditionEloScore}, Member{"buffLevel", &Self::buffLevel},
             Member{"clubIntegral", &Self::clubIntegral});
OBJECT_CLASS(PlayerInfo, "Data.Net.PlayerInfo", Member{"name", &Self::name}, Member{"userId", &Self::userId},
             Member{"facebookId", &Self::facebookId}, Member{"facebookName", &Self::facebookName},
             Member{"nationId", &Self::nationId}, Member{"eloScore", &Self::eloScore},
             Member{"avatarId", &Self::avatarId}, Member{"avatarUrl", &Self::avatarUrl},
             Member{"clubInfo", &Self::clubInfo});
OBJECT_CLASS(RequestPlayer, "Data.Net.RequestPlayer", Member{"userId", &Self::userId},
             Member{"deviceId", &Self::deviceId}, Member{"platform", &Self::platform},
             Member{"countryCode", &Self::countryCode}, Member{"configVersion", &Self::configVersion},
             Member{"characterId", &Self::characterId}, Member{"version", &Self::version},
             Member{"channel", &Self::channel}, Member{"adjust_adid", &Self::adjust_adid},
             Member{"adjust_idfa", &Self::adjust_idfa}, Member{"adjust_gps_adid", &Self::adjust_gps_adid});

// `requestPlayer` comes last: on the wire, members of a base follow the record's own.
OBJECT_CLASS(UserAttr, "Network.UserAttr", Member{"playerInfo", &Self::playerInfo},
             Member{"ballItem", &Self::ballItem}, Member{"pinItem", &Self::pinItem});
OBJECT_CLASS(MatchSearchRequest, "Network.MatchSearchRequest", Member{"userAttr", &Self::userAttr},
             Member{"matchType", &Self::matchType}, Member{"tournamentUuid", &Self::tournamentUuid},
             Member{"betCoin", &Self::betCoin}, Member{"sceneId", &Self::sceneId},
             Member{"requestPlayer", &Self::requestPlayer});
OBJECT_CLASS(PrepareAdjuestRequest, "Network.PrepareAdjuestRequest", Member{"horizon", &Self::horizon},
             Member{"matchUuid", &Self::matchUuid}, Member{"roundIndex", &Self::roundIndex},
             Member{"throwIndex", &Self::throwIndex}, Member{"requestPlayer", &Self::requestPlayer});
OBJECT_CLASS(TestRequest, "Network.TestRequest", Member{"matchId", &Self::matchId},
             Member{"matchUuid", &Self::matchUuid}, Member{"win", &Self::win},
             Member{"position", &Self::position}, Member{"requestPlayer", &Self::requestPlayer});
OBJECT_CLASS(WebMatchResponse, "Network.WebMatchResponse", Member{"uuid", &Self::uuid},
             Member{"matchConfigId", &Self::matchConfigId}, Member{"opponentInfo", &Self::opponentInfo},
             Member{"ballItem", &Self::ballItem}, Member{"pinItem", &Self::pinItem},
             Member{"isFirst", &Self::isFirst});
OBJECT_CLASS(WebAdjustResponse, "Network.WebAdjustResponse", Member{"userId", &Self::userId},
             Member{"matchUuid", &Self::matchUuid}, Member{"roundIndex", &Self::roundIndex},
             Member{"throwIndex", &Self::throwIndex}, Member{"horizon", &Self::horizon});

}

namespace game {

std::string MessageHeader::GetHeaderBuffer() const {
    const std::int32_t numbers[] = {command, msgId, status};
    static_assert(sizeof numbers == GetLength());
    return {reinterpret_cast<const char*>(numbers), sizeof numbers};
}

template <class T> std::string Message<T>::ToBuffer() const {
    const std::string graph = graph::Writer::Write(body.value());
    MessageHeader sent = header.value();
    sent.msgId = std::int32_t(std::hash<std::string>()(graph));
    return sent.GetHeaderBuffer() + graph;
}

std::optional<MessageHeader> NetMsgHelper::GetMessageHeader(std::string_view frame) {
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
        if (frame.size() > kLargestTestFrame) throw engine::Fault("too much data");
        message.body = graph::Reader::Read<T>(frame.substr(MessageHeader::GetLength()));
        message.header = GetMessageHeader(frame);
    } catch (const std::exception& error) {
        engine::LogError("Buffer to data error ", error.what());
    }
    return message;
}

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
