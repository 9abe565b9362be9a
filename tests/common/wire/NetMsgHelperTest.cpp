#include "common/wire/NetMsgHelper.h"

#include "common/records/CommonRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/MailRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/wire/PlainFrames.h"

#include <gmock/gmock.h>

using namespace game;

namespace {

TEST(NetMsgHelper, DecodesWhatItEncodes) {
    for (const std::string& text :
         {std::string(), std::string("{\"a\":1}"), std::string(100'000, 'x'), std::string("ä中\0z", 7)}) {
        const std::string payload = NetMsgHelper::GetEncryptedData(text);
        EXPECT_FALSE(payload.empty());
        EXPECT_EQ(payload.find_first_of("+/=\"\\"), payload.npos);
        EXPECT_EQ(NetMsgHelper::GetDecryptedData(payload), text);
    }
}

TEST(NetMsgHelper, GivesBackWhatWasNeverEncoded) {
    std::string cut = NetMsgHelper::GetEncryptedData("{\"status\":0}");
    cut.resize(cut.size() / 2);
    for (const std::string& text : {std::string(), std::string("{\"status\":0}"), std::string("abcd"), cut}) {
        EXPECT_EQ(NetMsgHelper::GetDecryptedData(text), text);
        EXPECT_EQ(NetMsgHelper::DecodePayload(text), std::nullopt);
    }
}

TEST(NetMsgHelper, ReadsFramesThatArePlainOnTheirWay) {
    using namespace NetMsgHelper;
    const std::string before =
        engine::WriteJson(RequestWrapper{.action = "RoundEnter",
                                         .requestId = 7,
                                         .data = SerializeAndEncrypt(MaterialItem{.id = 5, .num = 3}),
                                         .extraData = "a record"});
    const std::string plain = ToPlainFrame(before);
    EXPECT_THAT(plain, testing::HasSubstr(R"("data":{"id":5,"num":3})"));
    EXPECT_TRUE(IsPlainFrame(plain));
    EXPECT_FALSE(IsPlainFrame(before));
    EXPECT_EQ(FromPlainFrame(plain), before);
    EXPECT_EQ(
        ToPlainFrame(FromPlainFrame(R"({"a":{"data":{}},"b":"\"data\":{", "data" : {"x":[1,"}"]} ,"c":2})")),
        R"({"a":{"data":{}},"b":"\"data\":{", "data" : {"x":[1,"}"]} ,"c":2})");
    std::string deep = R"({"data": {"a":)";
    for (int i = 0; i < 100'000; i++) deep += '[';
    for (const std::string& other : {std::string(R"({"data":null})"), std::string(R"({"data": {)"), deep}) {
        EXPECT_EQ(FromPlainFrame(other), other);
        EXPECT_EQ(ToPlainFrame(other), other);
    }
}

TEST(NetMsgHelper, RefusesWhatWouldGrowTooLarge) {
    const std::string bomb = NetMsgHelper::GetEncryptedData(std::string(50 << 20, ' '));
    EXPECT_EQ(NetMsgHelper::DecodePayload(bomb), std::nullopt);
    std::string list = "[{}";
    for (int i = 0; i < 300'000; i++) list += ",{}";
    EXPECT_FALSE(NetMsgHelper::Deserialize<std::vector<PlayerInfo>>(list + "]"));
    const auto isRead = [](std::size_t length) {
        const PlayerInfo named{.name = std::string(length, 'x')};
        return NetMsgHelper::Deserialize<PlayerInfo>(NetMsgHelper::Serialize(named)).has_value();
    };
    EXPECT_TRUE(isRead(5'000));
    EXPECT_FALSE(isRead(50'000));
    const auto areRead = [](auto list) {
        return NetMsgHelper::Deserialize<decltype(list)>(NetMsgHelper::Serialize(list)).has_value();
    };
    EXPECT_TRUE(areRead(std::vector<PlayerInfo>(1'000)));
    EXPECT_FALSE(areRead(std::vector<PlayerInfo>(5'000)));
    EXPECT_TRUE(areRead(std::vector<int>(90'000))) << "a throw's record";
}

TEST(NetMsgHelper, HoldsTheTextsOfAServerToWhatTheirPlacesHaveRoomFor) {
    const auto times = [](int count, const std::string& part) {
        std::string text;
        for (int i = 0; i < count; i++) text += part;
        return text;
    };
    const std::string family = "👨‍👩‍👧‍👦",
                      letter = times(200, "A long letter,\nin lines.\n");
    const std::string title = times(14, "Wide letters ");
    const auto read = [](const auto& record) {
        return *NetMsgHelper::Deserialize<std::decay_t<decltype(record)>>(NetMsgHelper::Serialize(record));
    };
    const Mail mail =
        read(ServerMsg<std::vector<Mail>>{.data = {{{.title = title, .content = letter}}}}).data->at(0);
    EXPECT_EQ(mail.title, title.substr(0, 160));
    EXPECT_EQ(mail.content, letter);
    EXPECT_EQ(read(Mail{.title = "One\ntwo\x07"}).title, "One two");
    EXPECT_EQ(read(PlayerInfo{.name = times(14, family)}).name, times(14, family))
        << "the longest that players have";
    EXPECT_EQ(read(PlayerInfo{.name = times(90, "x")}).name, times(24, "x")) << "it goes into questions";
    EXPECT_EQ(read(ClubInfo{.clubAnnouncement = times(80, family)}).clubAnnouncement, times(80, family));
    EXPECT_LT(read(ClubInfo{.clubAnnouncement = times(2000, "x")}).clubAnnouncement.size(), 1100u);
    const auto config = read(ServerConfig{.routeDict = {{"UserLogin", "https://" + times(300, "a")}}});
    EXPECT_EQ(config.routeDict.at("UserLogin").size(), 308u);
}

TEST(NetMsgHelper, HoldsTheNumbersOfAServerToWhatCanBeAddedUp) {
    const auto read = [](int num) {
        const std::string text = NetMsgHelper::Serialize(MaterialItem{.num = num});
        return std::int64_t(NetMsgHelper::Deserialize<MaterialItem>(text)->num);
    };
    constexpr int kHighest = std::numeric_limits<int>::max(), kLowest = std::numeric_limits<int>::min();
    EXPECT_LE(read(kHighest) * 4, kHighest);
    EXPECT_GE(read(kLowest) * 4, kLowest);
    EXPECT_EQ(read(500'000'000), 500'000'000) << "coins";
}

TEST(NetMsgHelper, ReadsRepliesOnly) {
    const auto read = NetMsgHelper::Deserialize<ServerMsg<MaterialItem>>;
    const auto reply = read(R"({"data":{"num":3,"id":7},"status":701})");
    ASSERT_TRUE(reply && reply->data);
    EXPECT_EQ(reply->status, EErrorCode::CoinNotEnough);
    EXPECT_EQ(reply->data->num, 3);
    EXPECT_FALSE(read(R"({"status":0,"data":null})")->data);
    for (const char* text :
         {"", "null", "[]", R"({"status":"0"})", R"({"data":{"num":99999999999}})", "{\"status\":0"})
        EXPECT_FALSE(read(text)) << text;
    EXPECT_EQ(NetMsgHelper::Serialize(engine::Vec2{0, INFINITY}), "");
}

}
