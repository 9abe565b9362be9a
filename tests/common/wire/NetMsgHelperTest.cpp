#include "common/wire/NetMsgHelper.h"

#include "common/records/CommonRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/MailRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/wire/PlainFrames.h"

#include <gmock/gmock.h>

using namespace game;

namespace {

std::string Repeated(int times, const std::string& part) {
    std::string text;
    for (int i = 0; i < times; i++) text += part;
    return text;
}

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

TEST(NetMsgHelper, RefusesAPayloadThatWouldGrowTooLarge) {
    const std::string bomb = NetMsgHelper::GetEncryptedData(std::string(50 << 20, ' '));
    EXPECT_EQ(NetMsgHelper::DecodePayload(bomb), std::nullopt);
}

TEST(PlainFrames, HoldTheRecordItself) {
    const RequestWrapper request{.action = "RoundEnter",
                                 .requestId = 7,
                                 .data = NetMsgHelper::SerializeAndEncrypt(MaterialItem{.id = 5, .num = 3}),
                                 .extraData = "a record"};
    const std::string scrambled = engine::WriteJson(request), plain = NetMsgHelper::ToPlainFrame(scrambled);
    EXPECT_THAT(plain, testing::HasSubstr(R"("data":{"id":5,"num":3})"));
    EXPECT_TRUE(NetMsgHelper::IsPlainFrame(plain));
    EXPECT_FALSE(NetMsgHelper::IsPlainFrame(scrambled));
    EXPECT_EQ(NetMsgHelper::FromPlainFrame(plain), scrambled);
}

TEST(PlainFrames, OnlyTheFramesOwnDataCounts) {
    const std::string frame = R"({"a":{"data":{}},"b":"\"data\":{", "data" : {"x":[1,"}"]} ,"c":2})";
    EXPECT_EQ(NetMsgHelper::ToPlainFrame(NetMsgHelper::FromPlainFrame(frame)), frame);
}

TEST(PlainFrames, OthersStayAsTheyAre) {
    const std::string deep = R"({"data": {"a":)" + std::string(100'000, '[');
    for (const std::string& other : {std::string(R"({"data":null})"), std::string(R"({"data": {)"), deep}) {
        EXPECT_EQ(NetMsgHelper::FromPlainFrame(other), other);
        EXPECT_EQ(NetMsgHelper::ToPlainFrame(other), other);
    }
}

template <class T> std::optional<T> SendAndRead(const T& record) {
    return NetMsgHelper::Deserialize<T>(NetMsgHelper::Serialize(record));
}

TEST(ServerRecords, HaveListsOfBoundedLength) {
    EXPECT_TRUE(SendAndRead(std::vector<PlayerInfo>(1'000)));
    EXPECT_FALSE(SendAndRead(std::vector<PlayerInfo>(5'000)));
    EXPECT_FALSE(NetMsgHelper::Deserialize<std::vector<PlayerInfo>>("[{}" + Repeated(300'000, ",{}") + "]"));
    EXPECT_TRUE(SendAndRead(std::vector<int>(90'000))) << "a throw's record";
}

TEST(ServerRecords, HaveTextsOfBoundedLength) {
    EXPECT_TRUE(SendAndRead(PlayerInfo{.name = std::string(5'000, 'x')}));
    EXPECT_FALSE(SendAndRead(PlayerInfo{.name = std::string(50'000, 'x')}));
}

TEST(ServerRecords, HaveNamesThatFitTheirPlaces) {
    const auto read = [](const std::string& name) {
        return SendAndRead(PlayerInfo{.name = name}).value().name;
    };
    const std::string longest = Repeated(14, "👨‍👩‍👧‍👦"); // that players have
    EXPECT_EQ(read(longest), longest);
    EXPECT_EQ(read(Repeated(90, "x")), Repeated(24, "x")) << "it goes into questions";
}

TEST(ServerRecords, HaveTitlesOfOneLineAndWholeLetters) {
    const std::string title = Repeated(14, "Wide letters "),
                      letter = Repeated(200, "A long letter,\nin lines.\n");
    const ServerMsg<std::vector<Mail>> sent{.data = {{{.title = title, .content = letter}}}};
    const Mail mail = SendAndRead(sent).value().data.value().at(0);
    EXPECT_EQ(mail.title, title.substr(0, 160));
    EXPECT_EQ(mail.content, letter);
    EXPECT_EQ(SendAndRead(Mail{.title = "One\ntwo\x07"}).value().title, "One two");
}

TEST(ServerRecords, HaveAnnouncementsAsLongAsPlayersMayWrite) {
    const auto read = [](const std::string& announcement) {
        return SendAndRead(ClubInfo{.clubAnnouncement = announcement}).value().clubAnnouncement;
    };
    const std::string longest = Repeated(80, "👨‍👩‍👧‍👦");
    EXPECT_EQ(read(longest), longest);
    EXPECT_LT(read(Repeated(2000, "x")).size(), 1100u);
}

TEST(ServerRecords, KeepLongAddresses) {
    const std::string address = "https://" + Repeated(300, "a");
    const auto config = SendAndRead(ServerConfig{.routeDict = {{"UserLogin", address}}}).value();
    EXPECT_EQ(config.routeDict.at("UserLogin"), address);
}

TEST(ServerRecords, HaveNumbersThatCanBeAddedUp) {
    const auto read = [](int num) { return std::int64_t(SendAndRead(MaterialItem{.num = num}).value().num); };
    constexpr int kHighest = std::numeric_limits<int>::max(), kLowest = std::numeric_limits<int>::min();
    EXPECT_LE(read(kHighest) * 4, kHighest);
    EXPECT_GE(read(kLowest) * 4, kLowest);
    EXPECT_EQ(read(500'000'000), 500'000'000) << "coins";
}

TEST(ServerRecords, AreRepliesOrNothing) {
    const auto read = NetMsgHelper::Deserialize<ServerMsg<MaterialItem>>;
    const auto reply = read(R"({"data":{"num":3,"id":7},"status":701})");
    ASSERT_TRUE(reply && reply->data);
    EXPECT_EQ(reply->status, EErrorCode::CoinNotEnough);
    EXPECT_EQ(reply->data->num, 3);
    const auto empty = read(R"({"status":0,"data":null})");
    ASSERT_TRUE(empty);
    EXPECT_FALSE(empty->data);
    for (const char* text :
         {"", "null", "[]", R"({"status":"0"})", R"({"data":{"num":99999999999}})", "{\"status\":0"})
        EXPECT_FALSE(read(text)) << text;
}

TEST(NetMsgHelper, WritesNoNumberWithoutAnEnd) {
    EXPECT_EQ(NetMsgHelper::Serialize(engine::Vec2{0, INFINITY}), "");
}

}
