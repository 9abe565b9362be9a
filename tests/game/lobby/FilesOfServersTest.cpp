// Tables, pictures and fonts that a server has changed, and that the game fetches before it begins.
#include "engine/base/Digest.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/text/Fonts.h"
#include "game/core/settings/Preferences.h"
#include "game/data/Downloads.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/UsedUpDisk.h"
#include "tests/game/lobby/SignInTest.h"

#include <random>
#include <regex>
#include <thread>

using namespace engine;
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

namespace game {

class FilesOfServersTest : public SignInTest {
protected:
    void TakeShipped(std::initializer_list<fs::path> files) { // which the copy leaves out
        for (const fs::path& file : files) {
            fs::create_directories((package / file).parent_path());
            fs::copy(Assets::PackageFolder() / file, package / file);
        }
    }
    // Their contents mean the same, but have another digest.
    void ChangeDigest(std::initializer_list<fs::path> files) {
        for (const fs::path& file : files) WriteFile(package / file, ReadFile(package / file).value() + "\n");
    }
    void Offer(const std::string& file, const std::string& content) { // whatever the server has read
        const auto* offered = servers->Now().game.FindFile("/files/" + file);
        const_cast<std::string&>(*offered->content) = content;
    }
    void SpoilEachTry(const char* file, Spoil how) {
        for (int request = 0; request < 2; request++) servers->transport.SpoilNext(file, how);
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
    // The folders of what servers have sent.
    std::vector<fs::path> Kept() const {
        std::error_code none;
        std::vector<fs::path> folders;
        for (const auto& server : fs::directory_iterator(folder / "servers", none))
            folders.push_back(server.path());
        return folders;
    }
    fs::path Kept(const char* name) const { return Kept().empty() ? fs::path() : Kept().front() / name; }
};

// A small atlas of many pixels.
static std::string OneColour(std::uint32_t width, std::uint32_t height) {
    constexpr std::uint32_t kRun = 62;
    std::string data = "qoif";
    for (const std::uint32_t number : {width, height})
        for (int shift = 24; shift >= 0; shift -= 8) data += char(number >> shift);
    data += std::string("\4\0", 2) + std::string((width * height + kRun - 1) / kRun, '\xfd');
    return data + std::string("\0\0\0\0\0\0\0\1", 8);
}

TEST_F(FilesOfServersTest, FetchesTheChangedTableOnce) {
    SetPrice("1234");
    BeginAnew();
    UntilInLobby();
    EXPECT_THAT(servers->downloads,
                ElementsAre("HEAD /files/GlobalConfig.json", "GET /files/GlobalConfig.json"));
    EXPECT_EQ(PriceInUse(), 1234);
    servers->downloads.clear();
    Restart();
    UntilInLobby();
    EXPECT_THAT(servers->downloads, IsEmpty());
}

TEST_F(FilesOfServersTest, FetchesOnlyTheRestAfterAFailure) {
    for (Spoil how : {Spoil::Cut, Spoil::Garble}) {
        ChangeDigest({"Json/Elo.json", "Json/Wheel.json"});
        const auto before = ReadFile(Kept("Json/Wheel.json"));
        BeginAnew();
        SpoilEachTry("Wheel.json", how);
        Until(&Question);
        EXPECT_EQ(ReadFile(Kept("Json/Wheel.json")), before);
        servers->downloads.clear();
        Answer("download_failed", "ok");
        UntilInLobby();
        EXPECT_THAT(servers->downloads, ElementsAre("HEAD /files/Wheel.json", "GET /files/Wheel.json"));
    }
}

TEST_F(FilesOfServersTest, TellsWhenThereIsNoRoomForDownloads) {
    SetPrice("1234");
    BeginAnew();
    std::optional<UsedUpDisk> disk(Assets::WritableFolder() / "servers");
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Told(), LocalizeKey::Get("disk_full_server"));
        if (i > 0) disk.reset();
        AnswerWith("ok");
        UntilUnasked();
    }
    UntilInLobby();
    EXPECT_EQ(PriceInUse(), 1234);
}

TEST_F(FilesOfServersTest, LeadsOnWithoutFilesThatCannotBeHad) {
    SetPrice("1234");
    BeginAnew();
    SpoilEachTry("GlobalConfig.json", Spoil::Garble);
    Answer("download_failed", "no");
    UntilInLobby();
    EXPECT_NE(PriceInUse(), 1234);
}

TEST_F(FilesOfServersTest, ShowsChangedAtlasesAndFontsOnceAllOfThemAreThere) {
    const auto pin = [] { return Assets::FindThing("pin_30"); };
    const Vec2 before = pin().size;
    const fs::path shipped = Assets::PackageFolder();
    TakeShipped({"sprites/pin.index", "sprites/pin.qoi"});
    ChangeDigest({"sprites/pin.qoi"});
    const std::regex place(R"((pin_30 \d+ \d+) \d+ \d+)");
    const std::string index = ReadFile(shipped / "sprites/pin.index").value();
    const std::regex another("pin_31.*\n"); // which the server doesn't know
    WriteFile(package / "sprites/pin.index",
              std::regex_replace(std::regex_replace(index, another, ""), place, "$1 20 30"));
    fs::create_directories(package / "fonts");
    WriteFile(package / "fonts/Lato-Bold.font", ReadFile(shipped / "fonts/Lato-Black.font").value());

    for (int start = 0; start < 2; start++) {
        BeginAnew();
        SpoilEachTry("pin.qoi", Spoil::Cut);
        Until(&Question);
        EXPECT_TRUE(fs::exists(Kept("sprites/pin.index")));
        EXPECT_EQ(pin().size, before);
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
TEST_F(FilesOfServersTest, CanBeClosedAtAnyMomentOfADownload) {
    TakeShipped({"fonts/Lato-Bold.font"});
    ChangeDigest({"Json/Equipment.json", "Json/Shop.json", "fonts/Lato-Bold.font"});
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

TEST_F(FilesOfServersTest, TakesNoFilesThatItDoesNotWant) {
    EXPECT_EQ(Download(Listed({"../out.json", "/tmp/out.json", "a\\b.json", "", "a/../../../b.json", ".",
                               "Elo.json/x", "Another.json"}),
                       Listed({"settings.json", "server/lanecrest.db", "Json", "../Localization.txt",
                               "SensitiveWords.txt"})),
              DownloadEnd::Done);
    EXPECT_THAT(servers->downloads, IsEmpty());
}

TEST_F(FilesOfServersTest, FetchesOnlyFromTheServerWhoseKeyItKnows) {
    Session::server += "#sha256//key";
    EXPECT_EQ(Download(Listed({"Elo.json"}), {}), DownloadEnd::Failed);
    EXPECT_THAT(servers->downloads, testing::Each(testing::EndsWith("/files/Elo.json#sha256//key")));
    EXPECT_EQ(servers->downloads.size(), 2u);
}

TEST_F(FilesOfServersTest, WaitsForNoMoreFilesOnceTheServerIsSilent) {
    for (int request = 0; request < 8; request++) servers->transport.SpoilNext("Elo.json", Spoil::Cut);
    EXPECT_EQ(Download(Listed({"Elo.json", "Shop.json", "Wheel.json", "Box.json"}), {}), DownloadEnd::Failed);
    EXPECT_EQ(servers->downloads.size(), 2u) << "for its size, and for the first one";
}

TEST_F(FilesOfServersTest, UsesItsOwnFilesWhereThoseOfTheServerAreBad) {
    TakeShipped({"sprites/cup.index", "sprites/cup.qoi", "fonts/Lato-Bold.font"});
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

TEST_F(FilesOfServersTest, TakesNoMorePixelsThanItHasRoomFor) {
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

TEST_F(FilesOfServersTest, KeepsTheFilesOfAFewServersApart) {
    SetPrice("1234");
    BeginAnew();
    UntilInLobby();
    const auto files = Player().configList;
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
TEST_F(FilesOfServersTest, SpeaksWithItsOwnLettersAndPicturesOnEachServer) {
    const auto widthOfQuestion = [] {
        UIManager::Instance().ShowCommonPopupOK("", "evil.example", "OK");
        UntilAsked();
        return Question()->Owner().FindDeep("content")->Need<Text>().AreaOfLines().width;
    };
    BeginAnew();
    UntilInLobby();
    const float usual = widthOfQuestion();
    fs::copy(Assets::PackageFolder() / "sprites", package / "sprites");
    fs::create_directories(package / "fonts");
    for (const std::string& atlas : Assets::Atlases()) // the same pictures as another file
        ChangeDigest({atlas + ".qoi"});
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

TEST_F(FilesOfServersTest, UsesNothingThatServersSentToAnotherVersion) {
    BeginAnew();
    Preferences::assetVersion = "0.9.0";
    ASSERT_TRUE(WriteFile(folder / "servers/there/Json/Equipment.json", "bad"));
    UntilInLobby();
    EXPECT_FALSE(fs::exists(folder / "servers/there"));
}

}
