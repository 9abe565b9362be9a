// What every request has in common, whatever it asks for: who sends it, and whether it has come before.
#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

using GameServerTest = NewPlayerTest;

// What games of version 1.0 ask for, as they write it. Newer routes needn't stand here.
constexpr std::string_view kKeys =
    "AchievementList AchievementReceive ActivityRefresh ActivityRewrad AdLog AnswerQuest "
    "BattleGetOpponentEmojiList BattleGetOpponentThrowData BattleGetWaitTime BattleLeaveMatch "
    "BattleOpenCard BattleRoundThrow BattleSendEmoji BattleSettleScore BattleThrowBegin CancelMatch "
    "Challenge ClubDashboard ClubOperation ClubRankAward CreateClub DailyChallengeInfo EditClub "
    "EquipmentAddPinDuration EquipmentApplyBall EquipmentApplyPin EquipmentLock EquipmentResetAttr "
    "EquipmentUpLevel EquipmentUpStage EventLog Feedback FragmentCompoundStage FriendList FriendOperation "
    "FriendSearchPlayer FunPlayInfo FunPlayWatchAd FunplayStart FunplayUploadResult GetInviteAward "
    "GetSkyFallPackage Heartbeat InboxDeleteEmail InboxList InboxReadEmail InboxReceiveEmail InviteFriend "
    "InviteGift InviteRefesh JoinApply LimitFreeGiftBag LimitGiftBag LuckyTreasureChange "
    "MatchEnterTournament MatchGetSeasonInfo MatchGetTournamentInfo MatchPlayer MatchResetLastTournament "
    "OpenClubFreeBox QuerySubscription QuitClub RankInfo Rate RecommendClub RefreshSubscription "
    "RewardFreeCoinInfo RewardReceiveBonusDouble RewardReceiveDailyReward RewardReceiveFreeCoin "
    "RewardReceiveTaskReward SearchClub SeasonResult SettleDailyChallenge ShopBuyCoin ShopBuyMaterial "
    "ShopBuyPackage ShopInfo ShopOrderVerify ShopUnlockBox SkyFallPackage SpinInfo SpinReceive "
    "StartDailyChallenge StartSingleGame TokenAward TokenRefresh UploadAntiUserId UploadCheckpoint "
    "UploadCheckpointDouble UploadResetLastRound UploadSetting UserCareerInfo UserCheckAccount "
    "UserFinishTutorial UserGetLuckyReward UserGetPlayerInfo UserLogin UserSyncData UserTriggerLuckyReward "
    "UserUpdateHeadPic UserUpdateName UserUpdateNation";

// The routes come from the server's own list, so a new one is tested without a change here. The
// fixed list of keys only makes sure that none of the older ones disappears.
TEST_F(GameServerTest, AnswersEveryRoute) {
    const auto config =
        Ask<ServerConfig>(client, "config/getServerConfigInfo", ServerConfigRequest{.version = "1.2"}).data;
    ASSERT_TRUE(config);
    EXPECT_EQ(config->version, "1.2"); // nothing newer
    std::vector<std::string> known;
    for (const auto& [key, address] : config->routeDict) {
        known.push_back(key);
        EXPECT_EQ(address, "http://here/prod/Bowling/" + key);
        // An empty object leaves every field of the request at its default, and the routes have to
        // cope with that.
        const std::string empty = NetMsgHelper::GetEncryptedData("{}");
        // Compared as text, because the data has another type for each route.
        const std::string answer = NetMsgHelper::DecodePayload(AnswerTo(client, key, 1, empty)).value();
        // Nobody could vouch for another service's id.
        EXPECT_EQ(answer.starts_with(R"({"status":500,)"), key == "UserCheckAccount") << key;
        EXPECT_THAT(answer, Not(StartsWith(R"({"status":401,)"))) << key;
        // A success has to bring data, even if there is little to tell.
        EXPECT_THAT(answer, Not(StartsWith(R"({"status":0,"data":null)"))) << key;
    }
    EXPECT_THAT(known, IsSupersetOf(engine::Split(kKeys, " ")));
}

TEST_F(GameServerTest, RefusesWhatItDoesNotUnderstand) {
    const auto encrypted = [](const std::string& text) { return NetMsgHelper::GetEncryptedData(text); };
    // Each case differs from the sound request in one thing, so its status can only come from
    // that. The megabyte is valid JSON, 1,048,576 blanks between braces, and small once packed:
    // the limit has to hold for the unpacked size. 9999999999 is more than 32 bits can hold, which
    // end at 2147483647.
    const struct {
        const char* what;
        std::string_view route;
        std::string payload;
        EErrorCode status;
    } cases[] = {
        {"a sound request", "UserSyncData", encrypted("{}"), EErrorCode::None},
        {"no such route", "UserSyncDatas", encrypted("{}"), EErrorCode::Unknow},
        {"not encrypted", "UserSyncData", "{}", EErrorCode::DeserializeFailed},
        {"no JSON", "UserSyncData", encrypted("["), EErrorCode::DeserializeFailed},
        {"a megabyte, packed small", "UserSyncData", encrypted('{' + std::string(1 << 20, ' ') + '}'),
         EErrorCode::DeserializeFailed},
        {"too large a number", "UploadCheckpoint", encrypted("{\"levelId\":9999999999}"),
         EErrorCode::DeserializeFailed},
    };
    for (const auto& [what, route, payload, status] : cases) {
        EXPECT_EQ(Answered<EmptyResponse>(AnswerTo(client, route, 1, payload)).status, status) << what;
    }
}

// As long as the game lets players type.
TEST_F(GameServerTest, TakesTheLongestTexts) {
    const auto repeat = [](std::string_view part, int count) {
        std::string text;
        while (count-- > 0) text += part;
        return text;
    };
    // The number is the length in UTF-16 units. The astronaut is one character to the eye but has
    // 2 + 1 + 2 = 5 units: a woman, a joiner and a rocket. A name may have 14 of them, 70 units,
    // while a letter is filled up to 2000 units, with 400.
    for (const auto& [character, units] :
         std::initializer_list<std::pair<const char*, int>>{{"中", 1}, {"é", 1}, {"👩\u200D🚀", 5}}) {
        const std::string name = repeat(character, 14), letter = repeat(character, 2000 / units);
        EXPECT_EQ(StatusOf<EmptyResponse>(client, "UserUpdateName",
                                          UploadFacebookInfoRequest{.facebookName = name}),
                  EErrorCode::None);
        // Signing in again reads the name back from the server, which shows that it wasn't cut.
        EXPECT_EQ(SignIn(client).data->name, name);
        EXPECT_EQ(StatusOf<EmptyResponse>(client, "Feedback", ContactRequest{.content = letter}),
                  EErrorCode::None);
        // Each turn of the loop writes one more letter, so the highest id is the one just sent.
        EXPECT_THAT(servers->store.database.Text(
                        "SELECT json_extract(record, '$.content') FROM letter ORDER BY id DESC"),
                    Optional(letter));
    }
    // 60,000 characters are refused as a whole, not shortened to a name that fits.
    const std::string endless = repeat(". ", 30'000);
    EXPECT_EQ(
        StatusOf<EmptyResponse>(client, "UserUpdateName", UploadFacebookInfoRequest{.facebookName = endless}),
        EErrorCode::DeserializeFailed);
}

TEST_F(GameServerTest, KnowsPlayersByTheirSignInOnly) {
    // The second one names a device but doesn't sign in, so it has no token to show.
    Client stranger{"other"}, nobody{"device"};
    SignIn(stranger);
    EXPECT_NE(Ask<HeartbeatResponse>(stranger, "Heartbeat", HeartbeatRequest{}).data->token, client.token);
    // The header of a request says nothing about who sends it.
    const SyncDataRequest lie{.requestPlayer = {.userId = me.userId, .deviceId = client.device}};
    EXPECT_EQ(StatusOf<SyncDataResponse>(nobody, "UserSyncData", lie), EErrorCode::NetworkError);
}

TEST_F(GameServerTest, EndsASignInByTheNextOne) {
    // The copy takes the new token, while `client` keeps the former one and stands for the game
    // that was left open elsewhere.
    Client again = client;
    EXPECT_EQ(SignIn(again).data->userId, me.userId);
    EXPECT_EQ(StatusOf<SyncDataResponse>(client, "UserSyncData", SyncDataRequest{}),
              EErrorCode::NetworkError);
    const auto beat = Ask<HeartbeatResponse>(client, "Heartbeat", HeartbeatRequest{}).data.value();
    // A game whose sign-in has ended still gets a token with its heartbeat. It must not be that of
    // the newer sign-in, or the old game could go on as that player.
    EXPECT_THAT(beat.token, AllOf(Not(IsEmpty()), Ne(client.token), Ne(again.token)));
    Open();
    // The newer sign-in outlives a restart of the server.
    EXPECT_EQ(Owned(again).coin, me.coin);
}

TEST_F(GameServerTest, WritesNowhereWhatSignsPlayersIn) {
    Open();
    // Reads the raw bytes of whatever lies in the folder, so a journal beside the database counts
    // as much as the database.
    for (const auto& entry : std::filesystem::directory_iterator(folder.path)) {
        const std::string bytes = engine::ReadFile(entry).value_or("");
        EXPECT_THAT(bytes, Not(AnyOf(HasSubstr(client.token), HasSubstr("device device")))) << entry;
    }
}

TEST_F(GameServerTest, GivesWhoBeginsAnewAnotherNumber) {
    LoseDisk();
    // The same device signs in first on an empty disk again. If ids were counted up from a fixed
    // number, it would get its old one back.
    Open(2);
    EXPECT_NE(SignIn(client).data->userId, me.userId)
        << "their game would take it for the account that it knows";
}

TEST_F(GameServerTest, SignsInAlikeWhenTheRequestComesTwice) {
    const auto twice =
        Repeat<LoginResponse>(client, "UserLogin", LoginRequest{.deviceId = client.device}).data.value();
    // Taken for a new sign-in, the second request would bring another token and end the first
    // one's.
    EXPECT_EQ(twice.token, me.token);
    EXPECT_EQ(twice.userId, me.userId);
}

TEST_F(GameServerTest, TakesOnlyTheSameRequestForARepeatedOne) {
    // Differs from the nation that the account has, or else the change couldn't be seen.
    const int first = me.nationId + 1;
    for (int nation : {first, first, first + 1, first}) // under one number
        EXPECT_EQ(Repeat<ChangeNationResponse>(client, "UserUpdateNation", ChangeNationRequest{{}, nation})
                      .data->nationId,
                  nation);
    // The last of the four was carried out, not answered from a reply kept for the first:
    // otherwise the nation of the third would have stayed.
    EXPECT_EQ(SignIn(client).data->nationId, first);
}

TEST_F(GameServerTest, SellsNothingToGamesThatShowOtherPrices) {
    const auto buy = [&](const std::string& tables) {
        return StatusOf<BuyShopCurrencyResponse>(client, "ShopBuyCoin",
                                                 BuyShopCurrencyRequest{{.configVersion = tables}, 1});
    };
    EXPECT_EQ(buy("former"), EErrorCode::ConfigChanged);
    // The refusal comes before anything is paid.
    EXPECT_EQ(Owned(client).cash, me.cash);
    EXPECT_EQ(buy(me.configVersion), EErrorCode::None);
}

TEST_F(GameServerTest, TakesWhatWasPlayedWithFormerTables) {
    // A purchase with former tables is refused, but a level is already played when its result
    // arrives, so the same header must not cost the player the win.
    PassLevelRequest won{.levelId = 0, .score = servers->store.tables.Level(0)->completeScore};
    won.requestPlayer.configVersion = "former";
    EXPECT_EQ(StatusOf<PassLevelResponse>(client, "UploadCheckpoint", won), EErrorCode::None);
}

TEST_F(GameServerTest, SellsOnceHoweverLateTheGameAsksAgain) {
    // Made once, so that each repetition is the same request to the last field.
    const BuyShopCurrencyRequest order{{.configVersion = me.configVersion}, 1};
    const auto buy = [&](const Client& buyer) {
        return Repeat<BuyShopCurrencyResponse>(buyer, "ShopBuyCoin", order).status;
    };
    // Repeat sends under the client's present number and doesn't move it on, so the purchase needs
    // a number of its own first.
    client.lastRequest++;
    // The copy holds on to that number while `client` goes on asking other things.
    const Client asking = client; // its answer is lost
    EXPECT_EQ(buy(asking), EErrorCode::None);
    const auto cash = Owned(client).cash;
    // The times add up: 500 seconds, then 30 hours more, then 40 days more. Both servers take a
    // step after each, so that whatever they clear away with time is gone when the game asks
    // again. The cash has to stay the same even if no reply is left to repeat.
    for (const double later : {500., 30. * 3600, 40. * kDay}) {
        now += later;
        servers->game.Step();
        servers->match.Step();
        EXPECT_EQ(buy(asking), EErrorCode::None);
        EXPECT_EQ(Owned(client).cash, cash) << later;
    }
}

TEST_F(GameServerTest, KeepsFewReplies) {
    const auto kept = [&] { return servers->store.database.Number("SELECT count(*) FROM reply").value(); };
    const auto rate = [&] { return Repeat<EmptyResponse>(client, "Rate", RateRequest{}).status; };
    // Counting up the number makes 200 different requests of it, each with a reply to keep.
    for (int i = 0; i < 200; i++, client.lastRequest++) rate();
    // Old replies already go while the game keeps asking, but at least the latest 50 or so stay
    // for a game that repeats itself.
    EXPECT_THAT(kept(), AllOf(Ge(50), Lt(200)));
    now += 500;
    servers->match.Step();
    EXPECT_THAT(kept(), AllOf(Ge(1), Lt(10))) << "of a game that has fallen silent";
    for (int i = 0; i < 20; i++, client.lastRequest++) rate();
    // A new sign-in clears away most of the 20 replies just added, without any time passing.
    SignIn(client);
    EXPECT_THAT(kept(), AllOf(Ge(1), Lt(10))) << "that the line may have lost";
    now += 2 * kDay;
    servers->game.Step();
    EXPECT_EQ(kept(), 0);
}

TEST_F(GameServerTest, TellsPlayersWhoseProgressWasSetBack) {
    // The bulletin depends on the device named in the request, not on the client that asks.
    const auto news = [&](const char* device) {
        return Ask<ServerConfig>(client, "config/getServerConfigInfo",
                                 ServerConfigRequest{.deviceId = device})
            .data->gameBulletin->content;
    };
    const std::int64_t coins = Owned(client).coin;
    Open();
    EXPECT_EQ(news("device"), "");
    // What a bad disk does, while the server runs
    servers->store.database.Run("UPDATE state SET record = '[' || record WHERE topic = 'wallet'");
    // With a bracket put before it, the wallet's record is no longer JSON. The player is turned
    // away rather than given an empty wallet.
    EXPECT_FALSE(SignIn(client).data);
    // The next start finds the damage and goes back to an earlier state, here one with the same
    // coins.
    Open();
    EXPECT_THAT(news("device"), HasSubstr("set back"));
    EXPECT_TRUE(SignIn(client).data);
    EXPECT_EQ(Owned(client).coin, coins);
    EXPECT_EQ(news("device"), "") << "once";
    EXPECT_THAT(MailsOf(client).back().content, HasSubstr("set back")) << "to read later";
    // A device that hasn't signed in since still gets the notice, until it ends for all within 25
    // hours.
    EXPECT_THAT(news("another"), HasSubstr("set back"));
    servers->game.Step();
    now += 25 * 3600;
    EXPECT_EQ(news("another"), "");
}

TEST_F(GameServerTest, OffersItsTablesWhateverReplacesTheirFiles) {
    const std::filesystem::path original = engine::Assets::PackageFolder();
    // Links stand in for everything but the tables. Those are copied, since the test writes over
    // one, and through a link it would change the real file.
    const engine::TempFolder package; // that an update can change
    for (const auto& each : std::filesystem::directory_iterator(original))
        if (each.path().filename() != "Json")
            std::filesystem::create_symlink(each.path(), package / each.path().filename());
    std::filesystem::copy(original / "Json", package / "Json");
    engine::Assets::SetFolders(package.path, {});
    Open();
    // The folders are set for the whole process, so they go back as soon as the server has read
    // its tables.
    engine::Assets::SetFolders(original, {});
    // Written after the start: from here on, the file on disk differs from what the server has
    // loaded and must go on offering.
    engine::WriteFile(package / "Json/Unlock.json", "of an update");

    const std::string server = "http://here";
    const auto files = SignIn(client).data->configList;
    EXPECT_THAT(files, Contains(Field(&GameConfig::file, "Unlock.json")));
    for (const GameConfig& offered : files) {
        // The rest of the address is cut off by length below, which is only right if it begins
        // with the server's own.
        ASSERT_TRUE(offered.url.starts_with(server + "/"));
        const OfferedFile* file = servers->game.FindFile(offered.url.substr(server.size()));
        ASSERT_TRUE(file) << offered.url;
        // The sum in the offer has to be that of the content served, not of the file as it is now.
        EXPECT_EQ(engine::ToHex(engine::Digest(engine::DigestKind::Md5, *file->content)), offered.md5);
    }
    const auto download = [&] {
        return servers->game.AnswerHttp("GET", {.path = "/files/Unlock.json"}).body;
    };
    const auto content = download();
    EXPECT_EQ(download(), content) << "one copy, however many receive it";
}

TEST_F(GameServerTest, OffersNoOtherFiles) {
    // The path would lead out of the offered files to the database beside them.
    EXPECT_EQ(servers->game.FindFile("/files/../server.db"), nullptr);
}

}

}
