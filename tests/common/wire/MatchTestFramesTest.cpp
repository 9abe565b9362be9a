#include "common/wire/MatchTestFrames.h"

#include <gmock/gmock.h>

using namespace game;
using namespace testing;

namespace {

const MatchSearchRequest kSearch{
    .requestPlayer = {.userId = "ada", .version = "1.0"},
    .userAttr = {.playerInfo = {.name = "Ada", .userId = "ada", .clubInfo = ClubInfo{.clubName = "Pins"}},
                 .ballItem = {.uuid = "ball", .remainDuration = -1, .curAttr = EquipAttribute::Aim},
                 .pinItem = {.uuid = "pin", .level = 3}},
    .matchType = EMatchType::BigWin,
    .tournamentUuid = "cup",
    .betCoin = 500,
    .sceneId = 2};

std::string Frame() { return game::Message(RequestCommand::MatchSearch, kSearch).ToBuffer(); }
bool IsRead(std::string_view frame) {
    const auto message = NetMsgHelper::BufferToData<MatchSearchRequest>(frame);
    return message && message->header && message->body;
}

}

TEST(MatchTestFrames, CarryARecordBehindThreeNumbers) {
    const std::string frame = Frame();
    EXPECT_EQ(frame.substr(0, 4), std::string("\1\0\0\0", 4));
    EXPECT_EQ(frame.substr(8, 5), std::string(5, '\0')) << "no status, then the graph's head";
    const auto message = NetMsgHelper::BufferToData<MatchSearchRequest>(frame);
    ASSERT_TRUE(message && message->header && message->body);
    EXPECT_TRUE(message->header->IsCommand(RequestCommand::MatchSearch));
    const MatchSearchRequest& read = *message->body;
    EXPECT_EQ(read.requestPlayer.version, "1.0");
    EXPECT_EQ(read.userAttr.playerInfo.clubInfo.value().clubName, "Pins");
    EXPECT_EQ(read.userAttr.ballItem.curAttr, EquipAttribute::Aim);
    EXPECT_EQ(read.userAttr.pinItem.level, 3);
    EXPECT_EQ(read.matchType, EMatchType::BigWin);
    EXPECT_EQ(std::tuple(read.tournamentUuid, read.betCoin, read.sceneId), std::tuple("cup", 500, 2));
}

TEST(MatchTestFrames, RefuseWhateverElseComes) {
    const std::string frame = Frame();
    for (std::size_t size = 0; size < frame.size(); size++) {
        const std::string_view cut(frame.data(), size);
        EXPECT_FALSE(IsRead(cut)) << size;
        EXPECT_EQ(NetMsgHelper::BufferToData<MatchSearchRequest>(cut).has_value(), size >= 12) << size;
        EXPECT_EQ(NetMsgHelper::GetMessageHeader(cut).has_value(), size > 12) << size;
    }
    EXPECT_FALSE(IsRead(frame + "x"));
    EXPECT_FALSE(IsRead(game::Message(RequestCommand::MatchSearch, TestRequest{}).ToBuffer()));
    MatchSearchRequest large = kSearch;
    large.tournamentUuid.assign(NetMsgHelper::kLargestTestFrame, 'x');
    EXPECT_FALSE(IsRead(game::Message(RequestCommand::MatchSearch, large).ToBuffer()));
    for (std::size_t i = 12; i < frame.size(); i++) { // any byte may be wrong: nothing breaks
        std::string changed = frame;
        changed[i] = char(0xff);
        NetMsgHelper::BufferToData<MatchSearchRequest>(changed);
    }
}
