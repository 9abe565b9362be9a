#include "common/wire/MatchTestFrames.h"

#include <gmock/gmock.h>

using namespace game;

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

template <class T> std::string FrameOf(const T& record) {
    return Message(RequestCommand::MatchSearch, record).ToBuffer();
}
bool HasSearch(std::string_view frame) {
    const auto message = NetMsgHelper::BufferToData<MatchSearchRequest>(frame);
    return message && message->header && message->body;
}

TEST(MatchTestFrames, BeginWithThreeNumbers) {
    const std::string frame = FrameOf(kSearch);
    EXPECT_EQ(frame.substr(0, 4), std::string("\1\0\0\0", 4)) << "the command";
    EXPECT_EQ(frame.substr(8, 5), std::string(5, '\0')) << "no status, then the graph's head";
}

TEST(MatchTestFrames, CarryARecord) {
    const auto message = NetMsgHelper::BufferToData<MatchSearchRequest>(FrameOf(kSearch));
    ASSERT_TRUE(message && message->header && message->body);
    EXPECT_TRUE(message->header->IsCommand(RequestCommand::MatchSearch));
    const MatchSearchRequest& read = *message->body;
    EXPECT_EQ(read.requestPlayer.version, "1.0");
    EXPECT_EQ(read.userAttr.playerInfo.clubInfo.value().clubName, "Pins");
    EXPECT_EQ(read.userAttr.ballItem.curAttr, EquipAttribute::Aim);
    EXPECT_EQ(read.userAttr.pinItem.level, 3);
    EXPECT_EQ(read.matchType, EMatchType::BigWin);
    EXPECT_EQ(read.tournamentUuid, "cup");
    EXPECT_EQ(read.betCoin, 500);
    EXPECT_EQ(read.sceneId, 2);
}

TEST(MatchTestFrames, RefuseWhatIsCutOff) {
    const std::string frame = FrameOf(kSearch);
    constexpr std::size_t kHeader = MessageHeader::GetLength();
    for (std::size_t size = 0; size < frame.size(); size++) {
        const std::string_view cut(frame.data(), size);
        EXPECT_FALSE(HasSearch(cut)) << size;
        EXPECT_EQ(NetMsgHelper::BufferToData<MatchSearchRequest>(cut).has_value(), size >= kHeader) << size;
        EXPECT_EQ(NetMsgHelper::GetMessageHeader(cut).has_value(), size > kHeader) << size;
    }
}

TEST(MatchTestFrames, RefuseWhateverElseComes) {
    EXPECT_FALSE(HasSearch(FrameOf(kSearch) + "x"));
    EXPECT_FALSE(HasSearch(FrameOf(TestRequest{})));
    MatchSearchRequest large = kSearch;
    large.tournamentUuid.assign(NetMsgHelper::kLargestTestFrame, 'x');
    EXPECT_FALSE(HasSearch(FrameOf(large)));
}

TEST(MatchTestFrames, AnyByteMayBeWrong) {
    const std::string frame = FrameOf(kSearch);
    for (std::size_t i = MessageHeader::GetLength(); i < frame.size(); i++) {
        std::string changed = frame;
        changed[i] = char(0xff);
        EXPECT_NO_THROW(NetMsgHelper::BufferToData<MatchSearchRequest>(changed)) << i;
    }
}

}
