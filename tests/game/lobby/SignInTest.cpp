// The way into the game, with servers that change their files, fail and throw players out.
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
#include "engine/platform/Program.h"
#include "engine/scene/World.h"
#include "engine/text/Fonts.h"
#include "game/core/providers/PlayerKey.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Downloads.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/OwnServer.h"
#include "game/net/Session.h"
#include "tests/game/UsedUpDisk.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/ChangedPackage.h"

#include <random>
#include <regex>
#include <thread>

using namespace engine;
using namespace game;
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SignInTest : public PlayTest {
protected:
    SignInTest() { QuitProgram(false); }

    void EndGameAndServers() {
        World::Quit();
        Frames(1);
        servers.reset();
    }
    // The same player on the same device, and a server that works with the changed files.
    void BeginAnew() {
        EndGameAndServers();
        servers.emplace(StageServers::Outside::Nobody, package.path).StartAsKnownGuest();
        Localization::SetLanguage("English");
    }
    void Offer(const std::string& file, const std::string& content) { // whatever the server has read
        const auto* offered = servers->Now().game.FindFile("/files/" + file);
        const_cast<std::string&>(*offered->content) = content;
    }
    static DownloadEnd Download(const std::vector<GameConfig>& tables, const std::vector<GameConfig>& files) {
        std::optional<DownloadEnd> end;
        GameFramework::RunTask([](auto tables, auto files, auto& end) -> Task {
            end = co_await CheckDownloadServerConfigs(tables, files, [](auto&) {});
        }(tables, files, end));
        Until([&] { return end.has_value(); });
        return *end;
    }
    static std::vector<GameConfig> Listed(const std::vector<std::string>& names) {
        std::vector<GameConfig> listed;
        for (const std::string& name : names)
            listed.push_back({name, "0", "http://elsewhere:80/files/Elo.json"});
        return listed;
    }
    // What servers have sent.
    std::vector<fs::path> Kept() const {
        std::error_code none;
        std::vector<fs::path> folders;
        for (const auto& server : fs::directory_iterator(folder / "servers", none))
            folders.push_back(server.path());
        return folders;
    }
    fs::path Kept(const char* name) const { return Kept().empty() ? fs::path() : Kept().front() / name; }
    static void UntilInLobby() {
        Until([] { return GameFramework::IsLoginSuccess && Shown() == EWindow::MainPage; });
    }
    static bool IsMessageOpen() { return UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); }
    static void PressInFront(const char* button) {
        Press(*UIManager::Instance().Front()->Owner().FindDeep(button));
    }
    // Waits for a message, and gives its text.
    static std::string Told() {
        const UIManager& ui = UIManager::Instance();
        Until([&] { return IsMessageOpen() && ui.Front()->IsInteractable(); });
        if (!IsMessageOpen()) throw Fault("nobody says anything");
        return ui.Front()->Owner().FindDeep("content")->Need<Text>().Shown();
    }
    // Waits for the message of that term, and presses one of its buttons.
    static void Answer(const char* term, const char* button) {
        EXPECT_EQ(Told(), LocalizeKey::Format(term, (Assets::WritableFolder() / "server").string()));
        PressInFront(button);
    }

    ChangedPackage package; // of the server
};

// A small atlas of many pixels.
std::string OneColour(std::uint32_t width, std::uint32_t height) {
    constexpr std::uint32_t kRun = 62;
    std::string data = "qoif";
    for (const std::uint32_t number : {width, height})
        for (int shift = 24; shift >= 0; shift -= 8) data += char(number >> shift);
    data += std::string("\4\0", 2) + std::string((width * height + kRun - 1) / kRun, '\xfd');
    return data + std::string("\0\0\0\0\0\0\0\1", 8);
}

TEST_F(SignInTest, FetchesTheChangedTableOnce) {
    package.Set("GlobalConfig", "changeNationCost", "1234");
    BeginAnew();
    UntilInLobby();
    EXPECT_THAT(servers->downloads,
                ElementsAre("HEAD /files/GlobalConfig.json", "GET /files/GlobalConfig.json"));
    EXPECT_EQ(Module<GameDataHub>::Instance()->GlobalConfig()->changeNationCost, 1234);
    servers->downloads.clear();
    GameFramework::ReloadGame();
    UntilInLobby();
    EXPECT_THAT(servers->downloads, IsEmpty());
}

TEST_F(SignInTest, BeginsAnewWhenTheServerHasOtherTables) {
    BeginAnew();
    UntilInLobby();
    package.Set("GlobalConfig", "changeNationCost", "1234");
    servers->Restart();
    Module<MatchInfoKeeper>::Instance()->InitializeMatch(
        EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    Answer("config_version_change", "ok");
    Until([] { return !GameFramework::IsLoginSuccess; });
    UntilInLobby();
    EXPECT_EQ(Module<GameDataHub>::Instance()->GlobalConfig()->changeNationCost, 1234);
}

TEST_F(SignInTest, SignsInWhileTheLogoIsSeen) {
    BeginAnew();
    const double begun = Clock::GameTime();
    Until([] { return !Session::token.empty(); });
    EXPECT_LT(Clock::GameTime(), begun + 2);
    Until([] {
        for (const Text* text : UIManager::Instance().Owner().AllInChildren<Text>(false))
            EXPECT_EQ(text->Shown().find("K/"), std::string::npos) << "nothing is downloaded";
        return GameFramework::IsLoginSuccess;
    });
    UntilInLobby();
    EXPECT_GT(Clock::GameTime(), begun + 2.5);
}

TEST_F(SignInTest, FetchesOnlyTheRestAfterAFailure) {
    for (Spoil how : {Spoil::Cut, Spoil::Garble}) {
        for (const char* table : {"Json/Elo.json", "Json/Wheel.json"}) // another digest, the same rows
            WriteFile(package / table, ReadFile(package / table).value() + "\n");
        const auto before = ReadFile(Kept("Json/Wheel.json"));
        BeginAnew();
        for (int request = 0; request < 2; request++) servers->transport.SpoilNext("Wheel.json", how);
        Until(&IsMessageOpen);
        EXPECT_EQ(ReadFile(Kept("Json/Wheel.json")), before);
        servers->downloads.clear();
        Answer("download_failed", "ok");
        UntilInLobby();
        EXPECT_THAT(servers->downloads, ElementsAre("HEAD /files/Wheel.json", "GET /files/Wheel.json"));
    }
}

TEST_F(SignInTest, TellsWhenThereIsNoRoomForDownloads) {
    package.Set("GlobalConfig", "changeNationCost", "1234");
    BeginAnew();
    std::optional<UsedUpDisk> disk(Assets::WritableFolder() / "servers");
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Told(), LocalizeKey::Get("disk_full_server"));
        if (i > 0) disk.reset();
        PressInFront("ok");
        Until([] { return !IsMessageOpen(); });
    }
    UntilInLobby();
    EXPECT_EQ(Module<GameDataHub>::Instance()->GlobalConfig()->changeNationCost, 1234);
}

TEST_F(SignInTest, BeginsOnAnothersServerOnceTheKeyIsKept) {
    fs::remove(Assets::WritableFolder() / "player.key");
    fs::remove_all(Assets::WritableFolder() / "server");
    std::optional<UsedUpDisk> disk(Assets::WritableFolder());
    GameFramework::ReloadGame();
    for (int i = 0; i < 3; i++) { // it comes again and again
        Answer("disk_full_server", "ok");
        Frames(100);
    }
    EXPECT_FALSE(GameFramework::IsLoginSuccess);
    disk.reset();
    Answer("disk_full_server", "ok");
    Until([] { return GameFramework::IsLoginSuccess; });
    EXPECT_TRUE(fs::exists(Assets::WritableFolder() / "player.key"));
}

TEST_F(SignInTest, LeadsOnWithoutFilesThatCannotBeHad) {
    package.Set("GlobalConfig", "changeNationCost", "1234");
    BeginAnew();
    for (int request = 0; request < 2; request++)
        servers->transport.SpoilNext("GlobalConfig.json", Spoil::Garble);
    Answer("download_failed", "no");
    UntilInLobby();
    EXPECT_NE(Module<GameDataHub>::Instance()->GlobalConfig()->changeNationCost, 1234);
}

TEST_F(SignInTest, ShowsChangedAtlasesAndFontsOnceAllOfThemAreThere) {
    const auto pin = [] { return Assets::FindThing("pin_30"); };
    const Vec2 before = pin().size;
    const fs::path shipped = Assets::PackageFolder();
    for (const char* art : {"sprites/pin.index", "sprites/pin.qoi", "fonts/Lato-Bold.font"}) {
        fs::create_directories((package / art).parent_path());
        fs::copy(shipped / art, package / art);
    }
    const std::regex place(R"((pin_30 \d+ \d+) \d+ \d+)");
    const std::string index = ReadFile(shipped / "sprites/pin.index").value();
    const std::regex another("pin_31.*\n"); // which the server doesn't know
    WriteFile(package / "sprites/pin.index",
              std::regex_replace(std::regex_replace(index, another, ""), place, "$1 20 30"));
    WriteFile(package / "sprites/pin.qoi", ReadFile(shipped / "sprites/pin.qoi").value() + "\n");
    WriteFile(package / "fonts/Lato-Bold.font", ReadFile(shipped / "fonts/Lato-Black.font").value());

    BeginAnew();
    for (int request = 0; request < 2; request++) servers->transport.SpoilNext("pin.qoi", Spoil::Cut);
    for (bool isRestarted : {false, true}) {
        Until(&IsMessageOpen);
        EXPECT_TRUE(fs::exists(Kept("sprites/pin.index")));
        EXPECT_EQ(pin().size, before);
        if (isRestarted) break;
        BeginAnew();
        for (int request = 0; request < 2; request++) servers->transport.SpoilNext("pin.qoi", Spoil::Cut);
    }
    servers->downloads.clear();
    Answer("download_failed", "ok");
    for (bool isRestarted : {false, true}) {
        if (isRestarted) {
            BeginAnew();
            Frames(5);
            EXPECT_EQ(pin().size, before) << "until this server has confirmed it";
        }
        UntilInLobby();
        EXPECT_EQ(servers->downloads.size(), isRestarted ? 0u : 2u);
        EXPECT_EQ(pin().size, Vec2(20, 30));
        EXPECT_EQ(Assets::FindThing("pin_31").image, "sprites/pin");
        EXPECT_EQ(Assets::LoadImage(pin().image).width, Assets::LoadImage("sprites/pin").width);
        EXPECT_EQ(Fonts::Get(Fonts::kNote).file, Kept("fonts/Lato-Bold.font"));
    }
}

// What another thread checks and keeps by then has lost whoever asked for it.
TEST_F(SignInTest, CanBeClosedAtAnyMomentOfADownload) {
    fs::create_directories(package / "fonts");
    for (const char* file : {"Json/Equipment.json", "Json/Shop.json", "fonts/Lato-Bold.font"})
        WriteFile(package / file, ReadFile(Assets::PackageFolder() / file).value() + "\n");
    std::mt19937 chance{1};
    std::size_t whole = 0;
    for (std::size_t request = 0; request <= 6; request++) { // two for each file
        for (const fs::path& server : Kept()) fs::remove_all(server);
        BeginAnew();
        Worker::SetSynchronous(false);
        const auto frame = [] {
            Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        };
        while (servers->downloads.size() < request) frame();
        for (auto more = chance() % 4; more > 0; more--) frame();
        World::Quit();
        Worker::Finish();
        for (const fs::path& server : Kept())
            for (const auto& file : fs::recursive_directory_iterator(server)) {
                if (!file.is_regular_file()) continue;
                EXPECT_EQ(ReadFile(file), ReadFile(package / file.path().lexically_relative(server))) << file;
                whole++;
            }
    }
    EXPECT_GT(whole, 0u);
    Worker::SetSynchronous(true);
}

TEST_F(SignInTest, TakesNoFilesThatItDoesNotWant) {
    EXPECT_EQ(Download(Listed({"../out.json", "/tmp/out.json", "a\\b.json", "", "a/../../../b.json", ".",
                               "Elo.json/x", "Another.json"}),
                       Listed({"settings.json", "server/lanecrest.db", "Json", "../Localization.txt",
                               "SensitiveWords.txt"})),
              DownloadEnd::Done);
    EXPECT_THAT(servers->downloads, IsEmpty());
}

TEST_F(SignInTest, FetchesOnlyFromTheServerWhoseKeyItKnows) {
    Session::server += "#sha256//key";
    EXPECT_EQ(Download(Listed({"Elo.json"}), {}), DownloadEnd::Failed);
    EXPECT_THAT(servers->downloads, testing::Each(testing::EndsWith("/files/Elo.json#sha256//key")));
    EXPECT_EQ(servers->downloads.size(), 2u);
}

TEST_F(SignInTest, WaitsForNoMoreFilesOnceTheServerIsSilent) {
    for (int request = 0; request < 8; request++) servers->transport.SpoilNext("Elo.json", Spoil::Cut);
    EXPECT_EQ(Download(Listed({"Elo.json", "Shop.json", "Wheel.json", "Box.json"}), {}), DownloadEnd::Failed);
    EXPECT_EQ(servers->downloads.size(), 2u) << "for its size, and for the first one";
}

TEST_F(SignInTest, UsesItsOwnFilesWhereThoseOfTheServerAreBad) {
    for (const char* art : {"sprites/cup.index", "sprites/cup.qoi", "fonts/Lato-Bold.font"}) {
        fs::create_directories((package / art).parent_path());
        fs::copy(Assets::PackageFolder() / art, package / art);
    }
    BeginAnew();
    UntilInLobby();
    std::string manyRows = "[{\"id\":0}", manyLanguages = "Key\tType\tDesc", lines = "1024 512\n";
    for (int i = 1; i < 60'000; i++) manyRows += Concat(",{\"id\":", i, '}');
    for (int i = 0; i < 60'000; i++) manyLanguages += "\tx";
    for (int i = 0; i < 100'000; i++) lines += "a\n";
    const std::string header = "Key\tType\tDesc\tEnglish [en]\n";
    const auto sheet = [](const std::string& text) { return EncodeText(text, "UTF-32LE"); };
    const std::pair<const char*, std::string> bad[] = {
        {"Json/Equipment.json", "[]"},
        {"Json/Equipment.json", "[{"},
        {"Json/Equipment.json", R"([{"id":1},{"id":1}])"},
        {"Json/Equipment.json", manyRows + ']'},
        {"Json/Equipment.json", std::string(2 << 20, ' ')},
        {"Json/Equipment.json", Concat(R"([{"id":1,"name":")", std::string(1000, 'x'), R"("}])")},
        {"Json/GlobalConfig.json", R"([{"id":1}])"},
        {"Json/Equipment.json", R"([{"id":1,"weightShow":2000000000}])"},
        {"Json/Equipment.json", R"([{"id":1}])"}, // others name more of them
        {"sprites/cup.index", lines},
        {"sprites/cup.index", "10 10\ncup_gold 5 5 10 10 0 0 0 0\n"},
        {"sprites/cup.index", "10 10\na 0 0 5 5 0 0 0 0\na 0 0 5 5 0 0 0 0\n"},
        {"sprites/cup.qoi", "\xff\xd8\xff"},
        {"sprites/cup.qoi", OneColour(4096, 4096)},
        {"fonts/Lato-Bold.font", "no font"},
        {"Localization.txt", sheet("Key\tType\tDesc\n")},
        {"Localization.txt", sheet(manyLanguages + "\na\nb\nc\nd\ne\nf\ng\nh\ni\nj\n")},
        {"Localization.txt", sheet(header + "ok\t\t\t" + std::string(10'000, 'x') + '\n')}};
    for (const auto& [name, content] : bad) {
        const bool isTable = std::string_view(name).starts_with("Json/");
        const std::string listed = isTable ? fs::path(name).filename().string() : name;
        Offer(listed, content);
        const std::vector<GameConfig> files{
            {listed, ToHex(Digest(DigestKind::Md5, content)), "/files/" + listed}};
        EXPECT_EQ(isTable ? Download(files, {}) : Download({}, files), DownloadEnd::PartlyUnusable)
            << name << ' ' << content.substr(0, 50);
        EXPECT_EQ(Assets::FileInUse(name), Assets::PackageFolder() / name);
        EXPECT_THAT(Kept(), IsEmpty());
    }
}

TEST_F(SignInTest, TakesNoMorePixelsThanItHasRoomFor) {
    fs::copy(Assets::PackageFolder() / "sprites", package / "sprites");
    BeginAnew();
    UntilInLobby();
    const std::string content = OneColour(4096, 2048), md5 = ToHex(Digest(DigestKind::Md5, content));
    std::vector<GameConfig> files;
    for (const std::string& atlas : Assets::Atlases()) {
        files.push_back({atlas + ".qoi", md5, "/files/" + atlas + ".qoi"});
        Offer(files.back().file, content);
    }
    EXPECT_EQ(Download({}, files), DownloadEnd::PartlyUnusable);
    const auto isReplaced = [](const GameConfig& file) {
        return Assets::FileInUse(file.file) != Assets::PackageFolder() / file.file;
    };
    EXPECT_EQ(std::ranges::count_if(files, isReplaced), 10);
}

TEST_F(SignInTest, KeepsTheFilesOfAFewServersApart) {
    package.Set("GlobalConfig", "changeNationCost", "1234");
    BeginAnew();
    UntilInLobby();
    const auto files = Module<UserInfoKeeper>::Instance()->configList;
    const fs::path own = Kept().at(0);
    for (int i = 0; i < 6; i++) {
        Session::named = Session::server = Concat("http://serv-", i);
        EXPECT_EQ(Download(files, {}), DownloadEnd::Done);
        EXPECT_EQ(Kept().size(), std::size_t(std::min(i + 2, 5)));
    }
    Session::named.clear();
    EXPECT_FALSE(fs::exists(own)) << "that of the longest ago";
}

// A font can draw any word as another one, and a picture can hold words.
TEST_F(SignInTest, SpeaksWithItsOwnLettersAndPicturesOnEachServer) {
    const auto widthOfQuestion = [] {
        UIManager& ui = UIManager::Instance();
        ui.ShowCommonPopupOK("", "evil.example", "OK");
        Until([&] { return ui.GetPopupWindow(EWindow::CommonPopup); });
        Frames(50);
        return ui.Front()->Owner().FindDeep("content")->Need<Text>().AreaOfLines().width;
    };
    BeginAnew();
    UntilInLobby();
    const float usual = widthOfQuestion();
    fs::copy(Assets::PackageFolder() / "sprites", package / "sprites");
    fs::create_directories(package / "fonts");
    for (const std::string& atlas : Assets::Atlases()) // the same pictures as another file
        WriteFile(package / (atlas + ".qoi"), ReadFile(package / (atlas + ".qoi")).value() + "\n");
    for (const auto& [atlas, added] :
         {std::pair("sprites/ball.index", "ball_new"), {"sprites/badge.index", "stamp"}})
        WriteFile(package / atlas, Concat(ReadFile(package / atlas).value(), added, " 0 0 9 9 0 0 0 0\n"));
    WriteFile(package / "fonts/Lato-Heavy.font",
              ReadFile(Assets::PackageFolder() / "fonts/Lato-Black.font").value());
    BeginAnew();
    UntilInLobby();
    for (const char* own :
         {"stamp", "btn-primary", "panel", "mascot", "glyph-info", "common_background_bg_1", "ico-coin",
          "ico-gift", "card-d", "card-lock", "crest-d", "cup_gold", "chest_trail"})
        EXPECT_EQ(Assets::FindSprite(own).image.find('@'), std::string::npos) << own;
    for (const char* thing : {"ball_02", "pin_30", "avatar_2", "flag_fi", "ball_new"})
        EXPECT_NE(Assets::FindThing(thing).image.find('@'), std::string::npos) << thing;
    EXPECT_EQ(Fonts::Get(Fonts::kBody).file, Kept("fonts/Lato-Heavy.font")) << "in letters";
    EXPECT_EQ(Fonts::Get(Fonts::Own(Fonts::kBody)).file, Assets::PackageFolder() / "fonts/Lato-Heavy.font");
    EXPECT_EQ(widthOfQuestion(), usual);
}

TEST_F(SignInTest, UsesNothingThatServersSentToAnotherVersion) {
    BeginAnew();
    Preferences::assetVersion = "0.9.0";
    ASSERT_TRUE(WriteFile(folder / "servers/there/Json/Equipment.json", "bad"));
    UntilInLobby();
    EXPECT_FALSE(fs::exists(folder / "servers/there"));
}

TEST_F(SignInTest, TriesAgainWithoutAConnection) {
    servers->transport.isDown = true;
    GameFramework::ReloadGame();
    Answer("networkerror_try_later", "ok");
    Answer("networkerror_try_later", "no"); // begins anew
    Until([] { return !IsMessageOpen(); });
    Until(&IsMessageOpen);
    servers->transport.isDown = false;
    Answer("networkerror_try_later", "ok");
    UntilInLobby();
}

TEST_F(SignInTest, GoesOnByItselfOnceTheServerIsBack) {
    servers->transport.isDown = true;
    GameFramework::ReloadGame();
    Until([] { return !GameFramework::IsLoginSuccess; });
    Until(&IsMessageOpen);
    Frames(600);
    EXPECT_TRUE(UIManager::Instance().GetPopupWindow(EWindow::CommonPopup));
    servers->transport.isDown = false;
    UntilInLobby();
}

// The folder of the player's own server is gone, or the key is another one.
TEST_F(SignInTest, BeginsNoOtherAccountUnasked) {
    BeginAnew();
    UntilInLobby();
    const std::string before = Module<UserInfoKeeper>::Instance()->userId;
    const std::string key = ReadFile(folder / "player.key").value();
    const auto start = [&](const std::string& with) {
        ASSERT_TRUE(WriteFile(folder / "player.key", with));
        GameFramework::ReloadGame();
        Until([] { return !GameFramework::IsLoginSuccess; });
    };
    const std::string question = LocalizeKey::Format("account_gone", Assets::WritableFolder().string());
    start("somebody else's\n");
    EXPECT_EQ(Told(), question);
    start(key);
    UntilInLobby();
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->userId, before);
    start("somebody else's\n");
    EXPECT_EQ(Told(), question);
    PressInFront("no");
    Until([&] { return !Module<UserInfoKeeper>::Instance()->userId.empty(); });
    EXPECT_NE(Module<UserInfoKeeper>::Instance()->userId, before);
}

TEST_F(SignInTest, TellsWhoseServerHasLostTheAccount) {
    const auto restart = [] {
        GameFramework::ReloadGame();
        Until([] { return !GameFramework::IsLoginSuccess; });
    };
    BeginAnew();
    UntilInLobby();
    Session::named = Session::server;
    restart();
    UntilInLobby();
    ASSERT_TRUE(WriteFile(folder / "player.key", "unknown there\n"));
    restart();
    EXPECT_EQ(Told(),
              LocalizeKey::Format("account_gone_there", Session::server, Assets::WritableFolder().string()));
    Session::named.clear();
}

// The player has made room for it meanwhile, say.
TEST_F(SignInTest, LooksForTheServerBeforeEachTry) {
    const std::string address = std::exchange(Session::server, "");
    OwnServer::isUsed = true;
    using enum OwnServer::Trouble;
    OwnServer::Trouble trouble = InUse;
    OwnServer::unreadable = (Assets::WritableFolder() / "server").string();
    Session::findServer = [&] {
        MainThread::Post([&] {
            OwnServer::trouble = trouble;
            if (trouble == None) Session::server = address;
        });
    };
    GameFramework::ReloadGame();
    Until(&IsMessageOpen);
    trouble = Unreadable;
    Answer("own_server_in_use", "ok");
    Until([] { return !IsMessageOpen(); });
    Until(&IsMessageOpen);
    trouble = NoLocks;
    Answer("own_server_unreadable", "ok");
    Until([] { return !IsMessageOpen(); });
    EXPECT_EQ(Told(), LocalizeKey::Format("own_server_unlocked", Assets::WritableFolder().string()));
    trouble = None;
    PressInFront("ok");
    UntilInLobby();
    Session::findServer = [] {};
    OwnServer::isUsed = false;
}

// Its disk is slow, say.
TEST_F(SignInTest, WaitsForTheOwnServerWithoutAWord) {
    const std::string address = std::exchange(Session::server, "");
    OwnServer::isUsed = true;
    GameFramework::ReloadGame();
    Frames(15 * 50);
    EXPECT_FALSE(UIManager::Instance().GetPopupWindow(EWindow::CommonPopup)) << "about the line, say";
    Session::server = address;
    UntilInLobby();
    OwnServer::isUsed = false;
}

TEST_F(SignInTest, TellsWhatIsWrongWithTheServersAddress) {
    UIManager& ui = UIManager::Instance();
    Session::named = Session::server + "#sha256//key";
    servers->transport.isDown = true;
    GameFramework::ReloadGame();
    const std::string silent = LocalizeKey::Format("server_silent", Session::server); // without its key
    EXPECT_EQ(Told(), silent);
    for (const std::string& next : {LocalizeKey::quitGameTip(), silent}) { // the back key leads no further
        Input::PressKey({Key::Back});
        Until([&] { return Told() == next; });
    }
    Session::server.clear();
    Session::named = "192.168.1.20:7421";
    GameFramework::ReloadGame();
    EXPECT_EQ(Told(), LocalizeKey::Format("server_misnamed", Session::named));
    Press(*ui.Front()->Owner().FindDeep("ok"));
    Until([] { return IsProgramQuitting(); });
    Session::named.clear();
}

TEST_F(SignInTest, TellsWhenAnotherServerAnswers) {
    EndGameAndServers();
    DirectTransport other({.answer = [](const HttpRequest&) {
        return HttpReply{.isNetworkError = true, .hasOtherKey = true};
    }});
    Session::named = Session::server = "http://other";
    StartAsKnownGuest([] {});
    EXPECT_EQ(Told(), LocalizeKey::Format("server_other_key", Session::named));
    Session::named.clear();
    World::Quit();
    Frames(1);
}

// The game was started without the address.
TEST_F(SignInTest, TellsOnceWhereTheProgressIs) {
    EndGameAndServers();
    servers.emplace(StageServers::Outside::Nobody, package.path);
    const std::string theirs = "https://192.168.1.20:7421";
    StartAsKnownGuest([&] {
        Settings::Remove("account"); // here, which the test has begun with
        Settings::SetInt("sha256//theirs"
                         "account",
                         SysInfo::KeyNumber());
        Preferences::lastServer = theirs;
    });
    EXPECT_EQ(Told(), LocalizeKey::Format("progress_elsewhere", theirs));
    PressInFront("no");
    for (int i = 0; i < 2; i++) {
        Until([] { return GameFramework::IsLoginSuccess; });
        EXPECT_TRUE(GameFramework::IsLoginSuccess) << "nothing more is asked";
        GameFramework::ReloadGame();
        Until([] { return !GameFramework::IsLoginSuccess; });
    }
}

// Most have begun alone before they heard of the server.
TEST_F(SignInTest, TellsWhereTheProgressIsInAFirstLessonThatWasBegunBefore) {
    EndGameAndServers();
    servers.emplace(StageServers::Outside::Nobody, package.path);
    StartAsKnownGuest([] { Settings::Remove("account"); });
    Until([] { return GameFramework::IsLoginSuccess; });
    const std::string theirs = "https://192.168.1.20:7421";
    Preferences::lastServer = theirs;
    Preferences::playsElsewhere = true;
    Settings::SetInt("sha256//theirs"
                     "account",
                     SysInfo::KeyNumber());
    const auto restart = [] {
        GameFramework::ReloadGame();
        Until([] { return !GameFramework::IsLoginSuccess; });
    };
    for (const char* answer : {"ok", "no"}) { // to quit, and to begin here
        restart();
        EXPECT_EQ(Told(), LocalizeKey::Format("progress_elsewhere", theirs));
        PressInFront(answer);
        Until([] { return GameFramework::IsLoginSuccess || IsProgramQuitting(); });
        QuitProgram(false);
    }
    restart();
    Until([] { return GameFramework::IsLoginSuccess; });
    EXPECT_TRUE(GameFramework::IsLoginSuccess) << "it isn't asked again";

    Preferences::playsElsewhere = true;
    fs::remove(Assets::WritableFolder() / "player.key");
    fs::remove_all(Assets::WritableFolder() / "server");
    restart();
    Until([] { return GameFramework::IsLoginSuccess; });
    EXPECT_TRUE(GameFramework::IsLoginSuccess) << "whoever has begun anew has nothing there";
}

TEST_F(SignInTest, TellsWhenTheServerHasBegunAnewWithAnotherKey) {
    EndGameAndServers();
    servers.emplace(StageServers::Outside::Nobody, package.path);
    Session::named = Session::server;
    StartAsKnownGuest([] {
        Settings::Remove("account");
        Settings::SetInt("sha256//former=account", SysInfo::KeyNumber());
        Preferences::lastServer = Session::named;
    });
    EXPECT_EQ(Told(),
              LocalizeKey::Format("account_gone_there", Session::named, Assets::WritableFolder().string()));
    Session::named.clear();
}

TEST_F(SignInTest, BeginsNoAccountWhereAnOldServerCannotFindTheOwn) {
    EndGameAndServers();
    {
        DirectTransport old({.answer = [](const HttpRequest& request) {
            EXPECT_TRUE(request.url.ends_with("/config/getServerConfigInfo")) << request.url;
            const ServerMsg<ServerConfig> config{.data = ServerConfig{.version = SysInfo::version}};
            return HttpReply{.status = 200, .body = NetMsgHelper::SerializeAndEncrypt(config)};
        }});
        Session::server = "http://old";
        StartAsKnownGuest([] {});
        Answer("server_old", "ok");
        Until([] { return !IsMessageOpen(); });
        Answer("server_old", "ok"); // it is still old
        World::Quit();
        Frames(1);
    }
    BeginAnew();
    UntilInLobby();
}

TEST_F(SignInTest, AsksForTheNewVersion) {
    auto& newest = const_cast<std::string&>(servers->Now().store.world.newestVersion);
    const std::string own = std::exchange(SysInfo::version, "1.2.9");
    newest = "1.2.10.\n\nYour account is blocked";
    GameFramework::ReloadGame();
    for (int i = 0; i < 2; i++) {
        Until(&IsMessageOpen);
        Frames(50);
        EXPECT_EQ(UIManager::Instance().Front()->Owner().FindDeep("content")->Need<Text>().Shown(),
                  LocalizeKey::Format("new_version_content", "1.2.9", "1.2.10"));
        if (i == 1) newest = "1.2.9";
        PressInFront("ok");
        Frames(20);
    }
    UntilInLobby();
    SysInfo::version = own;
}

TEST_F(SignInTest, TellsTheNewsOnce) {
    const_cast<std::string&>(servers->Now().store.world.news) = "A new lane!";
    GameFramework::ReloadGame();
    UIManager& ui = UIManager::Instance();
    Until([&] { return ui.GetPopupWindow(EWindow::Bulletin) && ui.Front()->IsInteractable(); });
    EXPECT_EQ(ui.Front()->Owner().FindDeep("letter")->GetInChildren<Text>()->Shown(), "A new lane!");
    Input::PressKey({Key::Back});
    Until([&] { return !ui.GetPopupWindow(EWindow::Bulletin); });
    EXPECT_FALSE(IsProgramQuitting());
}

TEST_F(SignInTest, EndsWhileTheServerIsClosed) {
    const std::string notice = "<link=chest>New wood for all lanes. Back at noon.</link>";
    const_cast<std::string&>(servers->Now().store.world.closedNotice) = notice;
    UIManager& ui = UIManager::Instance();
    for (const bool isLinkTapped : {false, true}) {
        GameFramework::ReloadGame();
        Until([&] { return ui.GetPopupWindow(EWindow::Bulletin) && ui.Front()->IsInteractable(); });
        auto& text = *ui.Front()->Owner().FindDeep("letter")->GetInChildren<Text>();
        EXPECT_EQ(text.Shown(), notice);
        EXPECT_FALSE(IsProgramQuitting());
        if (isLinkTapped)
            Press(text.Owner());
        else
            Input::PressKey({Key::Back});
        Until([] { return IsProgramQuitting(); });
        EXPECT_EQ(Shown(), EWindow::Login);
        QuitProgram(false);
    }
}

TEST_F(SignInTest, WhoeverPlaysHearsThatTheServerCloses) {
    UntilInLobby();
    const_cast<std::string&>(servers->Now().store.world.closedNotice) = "Back at noon.";
    UIManager& ui = UIManager::Instance();
    Until([&] { return ui.GetPopupWindow(EWindow::Bulletin) && ui.Front()->IsInteractable(); });
    EXPECT_FALSE(ui.GetPopupWindow(EWindow::CommonPopup)) << "nobody has taken the account";
    EXPECT_EQ(ui.Front()->Owner().FindDeep("letter")->GetInChildren<Text>()->Shown(), "Back at noon.");
}

TEST_F(SignInTest, NoticesThatTheAccountWasTakenOnTheWay) {
    UntilInLobby();
    Session::token.clear();
    GameFramework::ReloadGame();
    Until([] { return !Session::token.empty(); });
    servers->SignInElsewhere();
    Answer("login_token_invalid", "ok");
    EXPECT_EQ(Shown(), EWindow::Login);
}

TEST_F(SignInTest, SignsInAgainWheneverAnotherDeviceTakesTheAccount) {
    UntilInLobby();
    int signedIn = 0;
    auto counting = SignalMgr::Subscribe<EGameEvent::LoginSuccess>([&] { signedIn++; });
    const std::size_t balls = Module<EquipDataKeeper>::Instance()->useEquipBallList.size();
    GameLog::filterLogType = ELogType::Log;
    int requests = 0;
    SetLogSink(
        [&](LogLevel, const std::string& line) { requests += line.find("Ready request") != line.npos; });
    std::set<int> requestsOfASignIn;
    for (int times = 1; times <= 10; times++) {
        servers->SignInElsewhere();
        Answer("login_token_invalid", "ok");
        EXPECT_EQ(Shown(), EWindow::Login);
        Until([] { return Find("guest").IsActive(); });
        TapTwice("guest");
        requests = 0;
        UntilInLobby();
        Frames(1000); // with some heartbeats
        EXPECT_GT(requests, 9);
        requestsOfASignIn.insert(requests);
        EXPECT_EQ(signedIn, times);
        EXPECT_EQ(Module<EquipDataKeeper>::Instance()->useEquipBallList.size(), balls);
    }
    SetLogSink({});
    EXPECT_THAT(requestsOfASignIn, testing::SizeIs(1)) << "none listens or asks twice";
}

}
