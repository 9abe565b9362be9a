#include "tests/server/ServerTest.h"

#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"

using namespace testing;

namespace game::server {

namespace {

class GameServerTest : public ServerTest {};

// Fills a request: all that could be an id is `id`, and all numbers besides are `choice`.
class Naming final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    Naming(int id, int choice) : id(id), choice(choice) {}

    void operator()(const char*, bool& value) override { value = choice % 2; }
    void operator()(const char* name, std::int32_t& value) override { value = IsId(name) ? id : choice; }
    void operator()(const char* name, std::int64_t& value) override { value = IsId(name) ? id : choice; }
    void operator()(const char*, float& value) override { value = float(choice); }
    void operator()(const char*, double& value) override { value = choice; }
    void operator()(const char*, std::string& value) override { value = std::to_string(id); }

private:
    static bool IsId(const char* name) { // or one of a list
        return !name || std::string_view(name).ends_with("Id") || std::string_view(name) == "id";
    }
    bool Enter(const char* name) override { return !name || std::string_view(name) != "requestPlayer"; }
    bool EnterList(const char*, std::size_t& size) override {
        size = 1;
        return true;
    }
    bool EnterMap(const char*, std::vector<std::string>& keys) override {
        keys = {std::to_string(id)};
        return true;
    }
    void Leave() override {}
    bool Presence(const char*, bool& present) override { return present = true; }

    const int id, choice;
};

// What games of version 1.0 ask for, as they write it. Newer routes needn't stand here.
constexpr std::string_view kKeys =
    "AchievementList AchievementReceive ActivityRefresh ActivityRewrad AdLog AnswerQuest "
    "BattleGetOpponentEmojiList BattleGetOpponentThrowData BattleGetWaitTime BattleLeaveMatch BattleOpenCard "
    "BattleRoundThrow BattleSendEmoji BattleSettleScore BattleThrowBegin CancelMatch Challenge ClubDashboard "
    "ClubOperation ClubRankAward CreateClub DailyChallengeInfo EditClub EquipmentAddPinDuration "
    "EquipmentApplyBall EquipmentApplyPin EquipmentLock EquipmentResetAttr EquipmentUpLevel EquipmentUpStage "
    "EventLog Feedback FragmentCompoundStage FriendList FriendOperation FriendSearchPlayer FunPlayInfo "
    "FunPlayWatchAd FunplayStart FunplayUploadResult GetInviteAward GetSkyFallPackage Heartbeat "
    "InboxDeleteEmail InboxList InboxReadEmail InboxReceiveEmail InviteFriend InviteGift InviteRefesh "
    "JoinApply LimitFreeGiftBag LimitGiftBag LuckyTreasureChange MatchEnterTournament MatchGetSeasonInfo "
    "MatchGetTournamentInfo MatchPlayer MatchResetLastTournament OpenClubFreeBox QuerySubscription QuitClub "
    "RankInfo Rate RecommendClub RefreshSubscription RewardFreeCoinInfo RewardReceiveBonusDouble "
    "RewardReceiveDailyReward RewardReceiveFreeCoin RewardReceiveTaskReward SearchClub SeasonResult "
    "SettleDailyChallenge "
    "ShopBuyCoin ShopBuyMaterial ShopBuyPackage ShopInfo ShopOrderVerify ShopUnlockBox SkyFallPackage "
    "SpinInfo "
    "SpinReceive StartDailyChallenge StartSingleGame TokenAward TokenRefresh UploadAntiUserId "
    "UploadCheckpoint "
    "UploadCheckpointDouble UploadResetLastRound UploadSetting UserCareerInfo UserCheckAccount "
    "UserFinishTutorial UserGetLuckyReward UserGetPlayerInfo UserLogin UserSyncData UserTriggerLuckyReward "
    "UserUpdateHeadPic UserUpdateName UserUpdateNation";

TEST_F(GameServerTest, TellsPlayersWhoseProgressWasSetBack) {
    Client client{"device"};
    const auto news = [&](const char* device = "device") {
        return Ask<ServerConfig>(client, "config/getServerConfigInfo",
                                 ServerConfigRequest{.deviceId = device})
            .data->gameBulletin->content;
    };
    Open();
    SignIn(client);
    const std::int64_t coins = Owned(client).coin;
    Open();
    EXPECT_EQ(news(), "");
    // What a bad disk does, while the server runs
    servers->store.database.Run("UPDATE state SET record = '[' || record WHERE topic = 'wallet'");
    EXPECT_FALSE(SignIn(client).data);
    Open();
    EXPECT_THAT(news(), HasSubstr("set back"));
    EXPECT_TRUE(SignIn(client).data);
    EXPECT_EQ(Owned(client).coin, coins);
    EXPECT_EQ(news(), "") << "once";
    const auto mails = *Ask<std::vector<Mail>>(client, "InboxList", RequestPlayer{}).data;
    EXPECT_THAT(mails.back().content, HasSubstr("set back")) << "to read later";
    EXPECT_THAT(news("another"), HasSubstr("set back"));
    servers->game.Step();
    now += 25 * 3600;
    EXPECT_EQ(news("another"), "");
}

TEST_F(GameServerTest, AnswersEveryRoute) {
    Open();
    Client client{"device"};
    const auto config =
        Ask<ServerConfig>(client, "config/getServerConfigInfo", ServerConfigRequest{.version = "1.2"}).data;
    SignIn(client);
    std::vector<std::string> known;
    for (auto& [key, address] : config->routeDict) {
        known.push_back(key);
        EXPECT_EQ(address, "http://here/prod/Bowling/" + key);
        const std::string empty = NetMsgHelper::GetEncryptedData("{}");
        const std::string answer = NetMsgHelper::DecodePayload(Send(client, key, 1, empty)).value();
        // Nobody could vouch for another service's id.
        EXPECT_EQ(answer.starts_with(R"({"status":500,)"), key == "UserCheckAccount") << key;
        EXPECT_THAT(answer, Not(StartsWith(R"({"status":401,)"))) << key;
        EXPECT_THAT(answer, Not(StartsWith(R"({"status":0,"data":null)"))) << key;
    }
    EXPECT_THAT(known, IsSupersetOf(engine::Split(kKeys, " ")));
    EXPECT_EQ(config->version, "1.2"); // nothing newer
}

// Or else anybody could fill the disk.
TEST_F(GameServerTest, KeepsNothingAboutWhoDoesNotExist) {
    constexpr int kNobody = 987'654'321, kChoices = 16;
    Open();
    Client client{"device"}, other{"other"};
    SignIn(other);
    const std::string mine = engine::Concat("state ", SignIn(client).data->userId, ' ');
    const auto rows = [&] {
        std::vector<std::string> all;
        Database& database = servers->store.database;
        for (const std::string& table :
             database.Texts("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT IN ('reply', "
                            "'written') AND name NOT LIKE 'sqlite_%'")) {
            std::string columns;
            for (const std::string& column : database.Texts("SELECT name FROM pragma_table_info(?)", {table}))
                columns += " || ' ' || " + column;
            for (const std::string& row :
                 database.Texts(engine::Concat("SELECT ''", columns, " FROM ", table).c_str()))
                all.push_back(table + row);
        }
        std::ranges::sort(all);
        return all;
    };
    std::vector<std::string> before = rows();
    for (Routes part : AllRoutes())
        for (const Route& route : part)
            for (int choice = 0; choice < kChoices; choice++) {
                Naming fill(kNobody, choice);
                client.lastRequest++;
                Send(client, route.key, client.lastRequest,
                     NetMsgHelper::GetEncryptedData(route.rule.sample(fill)));
                std::vector<std::string> after = rows(), added;
                std::ranges::set_difference(after, before, std::back_inserter(added));
                for (const std::string& row : added) {
                    const bool hasTheirWords =
                        row.starts_with("letter ") || row.starts_with(mine + "profile ");
                    const bool isAboutNobody = row.find(std::to_string(kNobody)) != row.npos;
                    EXPECT_TRUE(hasTheirWords || (row.starts_with(mine) && !isAboutNobody))
                        << route.key << " leaves " << row;
                }
                before = std::move(after);
            }
}

TEST_F(GameServerTest, RefusesWhatItDoesNotUnderstand) {
    Open();
    Client client{"device"};
    SignIn(client);
    const auto status = [&](std::string_view route, const std::string& payload) {
        const auto answer = NetMsgHelper::DecodePayload(Send(client, route, 1, payload));
        return NetMsgHelper::Deserialize<ServerMsg<EmptyResponse>>(answer.value())->status;
    };
    const std::string empty = NetMsgHelper::GetEncryptedData("{}");
    EXPECT_EQ(status("UserSyncData", empty), EErrorCode::None);
    EXPECT_EQ(status("UserSyncDatas", empty), EErrorCode::Unknow);
    EXPECT_EQ(status("UserSyncData", "{}"), EErrorCode::DeserializeFailed);
    EXPECT_EQ(status("UserSyncData", NetMsgHelper::GetEncryptedData("[")), EErrorCode::DeserializeFailed);
    const std::string inflated = '{' + std::string(1 << 20, ' ') + '}';
    EXPECT_EQ(status("UserSyncData", NetMsgHelper::GetEncryptedData(inflated)),
              EErrorCode::DeserializeFailed);
    EXPECT_EQ(status("UploadCheckpoint", NetMsgHelper::GetEncryptedData("{\"levelId\":9999999999}")),
              EErrorCode::DeserializeFailed);
}

// As long as the game lets players type.
TEST_F(GameServerTest, TakesTheLongestTexts) {
    Open();
    Client client{"device"};
    SignIn(client);
    const auto repeat = [](std::string_view part, int count) {
        std::string text;
        while (count-- > 0) text += part;
        return text;
    };
    for (const auto& [character, units] :
         std::initializer_list<std::pair<const char*, int>>{{"中", 1}, {"é", 1}, {"👩\u200D🚀", 5}}) {
        const std::string name = repeat(character, 14), letter = repeat(character, 2000 / units);
        EXPECT_EQ(
            Ask<EmptyResponse>(client, "UserUpdateName", UploadFacebookInfoRequest{.facebookName = name})
                .status,
            EErrorCode::None);
        EXPECT_EQ(SignIn(client).data->name, name);
        EXPECT_EQ(Ask<EmptyResponse>(client, "Feedback", ContactRequest{.content = letter}).status,
                  EErrorCode::None);
        EXPECT_THAT(servers->store.database.Text(
                        "SELECT json_extract(record, '$.content') FROM letter ORDER BY id DESC"),
                    Optional(letter));
    }
    const std::string endless = repeat(". ", 30'000);
    EXPECT_EQ(Ask<EmptyResponse>(client, "UserUpdateName", UploadFacebookInfoRequest{.facebookName = endless})
                  .status,
              EErrorCode::DeserializeFailed);
}

TEST_F(GameServerTest, KnowsPlayersByTheirSignInOnly) {
    Open();
    Client phone{"device"}, stranger{"other"};
    const auto first = SignIn(phone).data.value();
    SignIn(stranger);
    EXPECT_NE(Ask<HeartbeatResponse>(stranger, "Heartbeat", HeartbeatRequest{}).data->token, phone.token);

    // The header of a request says nothing about who sends it.
    const SyncDataRequest lie{.requestPlayer = {.userId = first.userId, .deviceId = "device"}};
    Client nobody{"device"};
    EXPECT_EQ(Ask<SyncDataResponse>(nobody, "UserSyncData", lie).status, EErrorCode::NetworkError);

    Client again = phone;
    EXPECT_EQ(SignIn(again).data->userId, first.userId);
    EXPECT_EQ(Ask<SyncDataResponse>(phone, "UserSyncData", SyncDataRequest{}).status,
              EErrorCode::NetworkError);
    const auto beat = Ask<HeartbeatResponse>(phone, "Heartbeat", HeartbeatRequest{}).data.value();
    EXPECT_THAT(beat.token, AllOf(Not(IsEmpty()), Ne(phone.token), Ne(again.token)));

    Open();
    EXPECT_EQ(Owned(again).coin, first.coin);
    // Neither file gives away what signs players in.
    for (auto& entry : std::filesystem::directory_iterator(folder.path)) {
        const std::string bytes = engine::ReadFile(entry).value_or("");
        EXPECT_THAT(bytes, Not(AnyOf(HasSubstr(again.token), HasSubstr("device device"))));
    }
}

TEST_F(GameServerTest, GivesWhoBeginsAnewAnotherNumber) {
    std::set<std::string> numbers;
    for (const std::uint64_t start : {1, 2}) {
        Open(start);
        Client client{"device"};
        numbers.insert(SignIn(client).data->userId);
        servers.reset();
        for (auto& entry : std::filesystem::directory_iterator(folder.path))
            std::filesystem::remove_all(entry);
    }
    EXPECT_EQ(numbers.size(), 2u) << "their game would take it for the account that it knows";
}

TEST_F(GameServerTest, SignsInAlikeWhenTheRequestComesTwice) {
    Open();
    Client client{"device"};
    const auto once = SignIn(client).data.value();
    const auto twice =
        Repeat<LoginResponse>(client, "UserLogin", LoginRequest{.deviceId = "device"}).data.value();
    EXPECT_EQ(once.token, twice.token);
    EXPECT_EQ(once.userId, twice.userId);
}

TEST_F(GameServerTest, TakesOnlyTheSameRequestForARepeatedOne) {
    Open();
    Client client{"device"};
    const int first = SignIn(client).data->nationId + 1;
    for (int nation : {first, first, first + 1, first}) // under one number
        EXPECT_EQ(Repeat<ChangeNationResponse>(client, "UserUpdateNation", ChangeNationRequest{{}, nation})
                      .data->nationId,
                  nation);
    EXPECT_EQ(SignIn(client).data->nationId, first);
}

TEST_F(GameServerTest, SellsNothingToGamesThatShowOtherPrices) {
    Open();
    Client client{"device"};
    const LoginResponse account = SignIn(client).data.value();
    const auto buy = [&](const std::string& tables) {
        return Ask<BuyShopCurrencyResponse>(client, "ShopBuyCoin",
                                            BuyShopCurrencyRequest{{.configVersion = tables}, 1})
            .status;
    };
    EXPECT_EQ(buy("former"), EErrorCode::ConfigChanged);
    EXPECT_EQ(Owned(client).cash, account.cash);
    EXPECT_EQ(buy(account.configVersion), EErrorCode::None);

    // Nobody loses what was played for before.
    PassLevelRequest won{.levelId = 0, .score = servers->store.tables.Level(0)->completeScore};
    won.requestPlayer.configVersion = "former";
    EXPECT_EQ(Ask<PassLevelResponse>(client, "UploadCheckpoint", won).status, EErrorCode::None);
}

TEST_F(GameServerTest, SellsOnceHoweverLateTheGameAsksAgain) {
    Open();
    Client client{"device"};
    const BuyShopCurrencyRequest order{{.configVersion = SignIn(client).data->configVersion}, 1};
    const auto buy = [&](const Client& buyer) {
        return Repeat<BuyShopCurrencyResponse>(buyer, "ShopBuyCoin", order).status;
    };
    client.lastRequest++;
    const Client asking = client; // its answer is lost
    EXPECT_EQ(buy(asking), EErrorCode::None);
    const auto cash = Owned(client).cash;
    for (const double later : {500, 30 * 3600, 40 * 24 * 3600}) {
        now += later;
        servers->game.Step();
        servers->match.Step();
        EXPECT_EQ(buy(asking), EErrorCode::None);
        EXPECT_EQ(Owned(client).cash, cash) << later;
    }
}

TEST_F(GameServerTest, KeepsFewReplies) {
    Open();
    Client client{"device"};
    SignIn(client);
    const auto kept = [&] { return servers->store.database.Number("SELECT count(*) FROM reply").value(); };
    const auto rate = [&] { return Repeat<EmptyResponse>(client, "Rate", RateRequest{}).status; };
    for (int i = 0; i < 200; i++, client.lastRequest++) rate();
    EXPECT_THAT(kept(), AllOf(Ge(50), Lt(200)));
    now += 500;
    servers->match.Step();
    EXPECT_THAT(kept(), AllOf(Ge(1), Lt(10))) << "of a game that has fallen silent";
    for (int i = 0; i < 20; i++, client.lastRequest++) rate();
    SignIn(client);
    EXPECT_THAT(kept(), AllOf(Ge(1), Lt(10))) << "that the line may have lost";
    now += 2 * 24 * 3600;
    servers->game.Step();
    EXPECT_EQ(kept(), 0);
}

TEST_F(GameServerTest, LetsNoAddressBeginAccountsWithoutEnd) {
    Open();
    const auto begin = [&](int device, std::string_view from) {
        const std::string body =
            engine::WriteJson(RequestParameter{.data = NetMsgHelper::SerializeAndEncrypt(LoginRequest{
                                                   .deviceId = "device " + std::to_string(device)}),
                                               .requestId = device});
        const std::string answer = servers->game.Answer(
            {.path = "/prod/Bowling/UserLogin", .token = "", .body = body, .address = "", .from = from});
        return NetMsgHelper::Deserialize<ServerMsg<LoginResponse>>(
                   NetMsgHelper::DecodePayload(answer).value())
                   ->status == EErrorCode::None;
    };
    EXPECT_TRUE(begin(0, "10.0.0.1"));
    int begun = 1;
    while (servers->store.lobby.newAccounts.Take("10.0.0.1", now)) begun++;
    EXPECT_THAT(begun, AllOf(Ge(600), Le(1000))) << "a whole school waits for nothing";
    EXPECT_TRUE(begin(0, "10.0.0.1")) << "who has an account";
    EXPECT_FALSE(begin(1000, "10.0.0.1"));
    EXPECT_TRUE(begin(1000, "10.0.0.2"));
    now += 5;
    EXPECT_TRUE(begin(1001, "10.0.0.1"));
    EXPECT_FALSE(begin(1002, "10.0.0.1"));
    int hog = 2000;
    const auto begunIn = [&](double seconds) { // by one who never stops
        int got = 0;
        for (const double end = now + seconds; now < end; now += 0.1) got += begin(hog++, "10.0.0.1");
        return got;
    };
    EXPECT_EQ(begunIn(2), 0);
    EXPECT_FALSE(begin(1002, "10.0.0.1"));
    EXPECT_EQ(begunIn(5), 0) << "a classmate has waited";
    EXPECT_TRUE(begin(1002, "10.0.0.1"));
}

TEST_F(GameServerTest, LetsNoLineBeginAccountsWithoutEndWhateverNetworksItHas) {
    Open();
    const auto begin = [&](int subnet, int times, const char* line = "2001:db8:1:") {
        int begun = 0;
        for (int i = 0; i < times; i++)
            begun += servers->store.lobby.newAccounts.Take(
                engine::Concat(line, engine::ToHex(std::string(1, char(subnet))), "::"), now);
        return begun;
    };
    int campus = 0;
    for (int subnet = 1; subnet <= 60; subnet++) campus += begin(subnet, 50);
    EXPECT_EQ(campus, 3000) << "nobody waits at a campus";
    int home = 0;
    for (int subnet = 0; subnet < 256; subnet++) home += begin(subnet, 1000, "2001:db8:2:");
    EXPECT_LE(home, 4000);
    EXPECT_EQ(begin(1, 1, "2001:db8:3:"), 1) << "a neighbour";
}

TEST_F(GameServerTest, LetsNobodyWriteLettersWithoutEnd) {
    Open();
    const auto write = [&](const std::string& device, int letters) {
        Client client{.device = device, .from = "10.0.0.1"};
        SignIn(client);
        int written = 0;
        while (letters-- > 0)
            written += Ask<EmptyResponse>(client, "Feedback", ContactRequest{.content = "Hello"}).status ==
                       EErrorCode::None;
        return written;
    };
    EXPECT_EQ(write("flood", 150), 5);
    int written = 0;
    for (int i = 0; i < 50; i++) written += write(engine::Concat("flood ", i), 10);
    EXPECT_EQ(written, 50 + 100 - 4) << "after the first letters";
    EXPECT_EQ(write("classmate", 2), 1);
}

TEST_F(GameServerTest, KeepsNothingEndlessOfSignIns) {
    Open();
    Client client{"device"};
    const auto signIn = [&](std::size_t length) {
        const std::string text(length, 'x');
        return Ask<LoginResponse>(client, "UserLogin",
                                  LoginRequest{.deviceId = "device", .country = text, .language = text})
            .status;
    };
    EXPECT_EQ(signIn(1000), EErrorCode::Unknow);
    EXPECT_EQ(signIn(10), EErrorCode::None);
}

TEST_F(GameServerTest, OffersItsTablesWhateverReplacesTheirFiles) {
    const std::filesystem::path before = engine::Assets::PackageFolder();
    const engine::TempFolder package;
    for (const auto& each : std::filesystem::directory_iterator(before))
        if (each.path().filename() != "Json")
            std::filesystem::create_symlink(each.path(), package / each.path().filename());
    std::filesystem::copy(before / "Json", package / "Json");
    engine::Assets::SetFolders(package.path, {});
    Open();
    engine::Assets::SetFolders(before, {});
    engine::WriteFile(package / "Json/Unlock.json", "of an update");
    Client client{"device"};
    const auto files = SignIn(client).data->configList;
    EXPECT_THAT(files, Contains(Field(&GameConfig::file, "Unlock.json")));
    for (const GameConfig& offered : files) {
        ASSERT_TRUE(offered.url.starts_with("http://here/"));
        const OfferedFile* file = servers->game.FindFile(offered.url.substr(11));
        ASSERT_TRUE(file) << offered.url;
        EXPECT_EQ(engine::ToHex(engine::Digest(engine::DigestKind::Md5, *file->content)), offered.md5);
    }
    EXPECT_EQ(servers->game.FindFile("/files/../server.db"), nullptr);
    const auto download = [&] {
        return servers->game.AnswerHttp("GET", {.path = "/files/Unlock.json"}).body;
    };
    const auto content = download();
    EXPECT_EQ(download(), content) << "one copy, however many receive it";
}

// ---- many clients, lost replies, and a server that dies

// What one player must own: each level's reward once, and once doubled.
struct Ledger {
    std::set<int> passed, doubled;
    std::int64_t coin = 0, cash = 0;
};

class Playground : public ServerTest {
protected:
    void Play(unsigned seed) {
        std::mt19937 random(seed);
        Open(seed);
        std::vector<Client> clients{{"a"}, {"b"}, {"c"}};
        std::vector<Ledger> ledgers(clients.size());
        for (std::size_t i = 0; i < clients.size(); i++) {
            const auto begun = SignIn(clients[i]).data.value();
            ledgers[i].coin = begun.coin;
            ledgers[i].cash = begun.cash;
        }
        for (int step = 0; step < 100; step++) {
            const std::size_t i = random() % clients.size();
            Client& client = clients[i];
            Ledger& ledger = ledgers[i];
            const int level = int(random() % (ledger.passed.size() + 2));
            client.lastRequest++;
            now += 120; // to play it
            const bool isDouble = random() % 3 == 0;
            const int score = servers->store.tables.Level(level)->completeScore;
            const auto send = [&] {
                return isDouble ? Repeat<PassLevelResponse>(client, "UploadCheckpointDouble",
                                                            DoubleGetLevelRewardRequest{.levelId = level})
                                : Repeat<PassLevelResponse>(
                                      client, "UploadCheckpoint",
                                      PassLevelRequest{.levelId = level, .passResult = true, .score = score});
            };
            // The reply may be lost once the server has acted, and the server may go down before the next
            // try.
            const int losses = int(random() % 3);
            for (int lost = 0; lost < losses; lost++) {
                send();
                if (random() % 2) Open(random());
                now += 5;
            }
            const auto reply = send();
            if (random() % 10 == 0) SignIn(client);
            if (reply.status != EErrorCode::None) continue;
            (isDouble ? ledger.doubled : ledger.passed).insert(level);
        }
        for (std::size_t i = 0; i < clients.size(); i++) {
            Ledger& ledger = ledgers[i];
            for (const auto* rewarded : {&ledger.passed, &ledger.doubled})
                for (int level : *rewarded) {
                    const auto* row = servers->store.tables.Find<SingleGameRewardData>(level);
                    ASSERT_TRUE(row);
                    (row->rewardType == CurrencyType::Cash ? ledger.cash : ledger.coin) += row->rewardNum;
                }
            EXPECT_FALSE(ledger.passed.empty());
            EXPECT_EQ(Owned(clients[i]).coin, ledger.coin);
            EXPECT_EQ(Owned(clients[i]).cash, ledger.cash);
        }
    }
};

TEST_F(Playground, PaysEverythingOnce) {
    const char* chosen = std::getenv("LANECREST_SEED");
    const unsigned first = chosen ? unsigned(std::atoi(chosen)) : 1;
    for (unsigned seed = first; seed < first + (chosen ? 1 : 3); seed++) {
        SCOPED_TRACE(seed);
        servers.reset();
        for (const auto& file : std::filesystem::directory_iterator(folder.path)) // and its copies
            std::filesystem::remove(file);
        Play(seed);
    }
}

}

}
