// Test scenes for sockets, downloads, and the files that come with the game.
#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/net/WebSocket.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/makers/WebsocketManagerLocal.h"
#include "game/makers/scenes/TestScene.h"
#include "game/net/Session.h"

#include <filesystem>

using namespace engine;
namespace fs = std::filesystem;

namespace game {

namespace {

constexpr const char* kRemoteFile = "/files/Elo.json"; // one of many that the server has

// 0 for a folder that isn't there.
std::size_t CountFiles(const fs::path& folder) {
    // The overloads that take an error code report trouble instead of throwing it. A folder that
    // can't be opened gives an iterator equal to the end, so the count stays 0, and an error
    // halfway ends the loop with what was counted so far. Subfolders count as one entry each and
    // aren't entered.
    std::error_code none;
    std::size_t count = 0;
    for (fs::directory_iterator file(folder, none), end; !none && file != end; file.increment(none)) count++;
    return count;
}

}

// Connects with the match server, and shows what it says.
class WebsocketTest final : public TestScene {
public:
    void OnCreate() override {
        // The callbacks use this scene directly. That holds because `socket` is declared after
        // `messages`: members end in reverse order, so the socket is gone before the text that
        // `Say` writes to.
        socket = Transport::Current().Open(
            Session::MatchServer(), {},
            {.opened = [this] { Say("Onopen "); },
             .received = [this](std::string text) { Say(text); },
             .closed = [this](const std::string& reason) { Say("Close " + reason); }});
    }

private:
    // Adds a line below those already shown, so the text grows for as long as the scene is open.
    void Say(const std::string& text) {
        GameLog::Log(text);
        messages->SetText(messages->Shown() + text + "\n");
    }
    Part<Text> messages{this, "messages"};
    std::unique_ptr<Socket> socket; // once it has ended, it calls nobody
};
REGISTER_COMPONENT(WebsocketTest)

// Asks for a file to learn its size. Its keys show a picture each: A always the same, Q that of `nationCode`.
class BundleProbeTest final : public TestScene {
public:
    void OnCreate() override {
        Transport::Current().Send({.url = Session::WithKey(kRemoteFile), .timeout = 10},
                                  Guarded(this, &BundleProbeTest::OnReply));
    }
    std::string_view Keys() const override { return "aq"; }
    void OnKey(char letter) override {
        // Each key other than A takes the second picture, so a letter added to `Keys` needs its
        // own case here.
        image->SetSprite(Assets::FindSprite(letter == 'a' ? "flag_cn" : nationCode));
    }

private:
    // The size is that of the body that arrived, not one read from a header, so the whole file has
    // to come first. A failed request logs -1 as the size.
    void OnReply(const HttpReply& reply) {
        if (!reply.IsOk())
            return GameLog::LogError("Error While Getting Length: " + reply.error + "\nFile Size: -1");
        GameLog::Log(Concat(reply.body.size(), " bytes received"));
        for (const auto& [name, value] : reply.headers) GameLog::Log(name + " " + value);
        GameLog::Log("File Size: " + std::to_string(reply.body.size()));
    }
    static constexpr const char* nationCode = "flag_fi";
    Part<Image> image{this, "image"};
};
REGISTER_COMPONENT(BundleProbeTest)

// Fetches a file from the server, or reads the game's own pictures, and logs how far it has come.
class TestDownloadAssetBundle final : public TestScene {
public:
    void OnStart() override {
        // `Download` writes into this folder, so it has to exist before the first key is pressed.
        // A folder that is already there is no error, and if it can't be made, the count below is
        // 0.
        std::error_code none;
        fs::create_directories(cache, none);
        GameLog::Log(cache.string() + " count " + std::to_string(CountFiles(cache)));
        // Tells whether an earlier download has left its file, and whether the game's own folder
        // can be found.
        GameLog::Log("Files", "fetched:", fs::exists(remote, none),
                     "own:", fs::exists(Assets::PackageFolder() / "Json", none));
    }
    std::string_view Keys() const override { return "as"; }
    void OnKey(char letter) override { StartTask(*this, letter == 'a' ? Download() : LoadLocal()); }

private:
    Task Download() {
        // The callback and the task share this slot, so a reply that comes after the task has
        // ended still has a place to go. The slot is empty until then, which is what the loop
        // below waits for.
        auto reply = std::make_shared<std::optional<HttpReply>>();
        const auto transfer =
            Transport::Current().Send({.url = Session::WithKey(kRemoteFile), .timeout = 10},
                                      [reply](const HttpReply& answer) { *reply = answer; });
        // Looks once a frame and then gives the frame back; without the wait, the loop would hold
        // up the thread it runs on. A failed reply fills the slot too, and so ends the loop.
        // Without a transfer to ask, the progress counts as 0.
        while (!*reply) {
            GameLog::Log(transfer ? transfer->Progress() : 0.f);
            co_await NextFrame();
        }
        // The file is written only after a good reply, so a failed request leaves an earlier
        // download as it was.
        const bool isKept = (*reply)->IsOk() && WriteFile(remote, (*reply)->body);
        GameLog::Log(isKept ? "Downloaded" : "Download failed: " + (*reply)->error);
    }
    Task LoadLocal() {
        const std::vector<std::string> atlases = Assets::Atlases();
        // Loads one picture a frame, so that the screen can be drawn in between. The logged share
        // counts the picture just loaded: with four of them it goes 0.25, 0.5, 0.75, 1. It's a
        // division of floats, since whole numbers would give 0 until the last.
        for (std::size_t i = 0; i < atlases.size(); i++) {
            const ImageData image = Assets::LoadImage(atlases[i]);
            GameLog::Log("Load local " + Concat(float(i + 1) / float(atlases.size())));
            GameLog::Log(Concat(atlases[i], " ", image.width, " x ", image.height));
            co_await NextFrame();
        }
    }
    // `remote` is made from `cache`, so `cache` must stay the first of the two.
    const fs::path cache = Assets::WritableFolder() / "Cache", remote = cache / "remote";
};
REGISTER_COMPONENT(TestDownloadAssetBundle)

// Says where the levels are, and how many.
class TestGetAssetBundle final : public TestScene {
    void OnStart() override {
        const fs::path folder = Assets::PackageFolder() / "LevelConfig";
        GameLog::Log("file://" + folder.string());
        // Each entry of the folder counts as a level, whatever its name, and a folder that isn't
        // there gives 0.
        GameLog::Log(std::to_string(CountFiles(folder)) + " levels");
    }
};
REGISTER_COMPONENT(TestGetAssetBundle)

// Names the pictures that hold the interface's sprites.
class TestLoadFromFile final : public TestScene {
    void OnStart() override {
        const std::vector<std::string> atlases = Assets::Atlases();
        if (atlases.empty()) return GameLog::Log("load error");
        for (const std::string& atlas : atlases) GameLog::Log(atlas);
    }
};
REGISTER_COMPONENT(TestLoadFromFile)

// Fetches a picture from the address that is typed, and says whether it is one.
class TestUri final : public TestScene {
    void OnLoad() {
        if (address->Value().empty()) return;
        // The limit is 4 << 20 = 4,194,304 bytes, or 4 MiB, since any address can be typed here.
        Transport::Current().Send({.url = address->Value(), .timeout = 10, .sizeLimit = 4 << 20},
                                  Guarded(this, &TestUri::OnReply));
    }
    void OnReply(const HttpReply& reply) {
        // Only the body of a good reply is decoded. A reply can therefore fail in two ways: the
        // request itself went wrong, and its error is logged, or it brought something else, logged
        // as "no picture".
        const bool isPicture = reply.IsOk() && DecodeImage(reply.body);
        if (isPicture) return GameLog::Log("success");
        GameLog::Log(reply.isHttpError, reply.isNetworkError, reply.IsOk() ? "no picture" : reply.error);
    }
    Part<InputField> address{this, "address"};
    Part<Button> load{this, "load", &TestUri::OnLoad};
};
REGISTER_COMPONENT(TestUri)

// A match on this machine (see WebsocketManagerLocal): hosts the server, and searches there as two players.
class LocalMatchTest final : public TestScene {
public:
    void OnCreate() override {
        // Subscribed before any button can start a search, so that no match is missed.
        found = SignalMgr::Subscribe<EGameEvent::WebMatchSuccess>(this, &LocalMatchTest::OnFound);
    }

private:
    void OnHost() { local.InitializeServer(); }
    void OnConnect() { local.EstablishConnection(); }
    void OnSearch() { local.OnSearchMatchRequest(WebsocketManagerLocal::OwnSearch(EMatchType::Solo)); }
    void OnPartner() {
        // Starts from the player's own search and changes the id in both places that hold it, so
        // that the two searches come from different players.
        auto search = WebsocketManagerLocal::OwnSearch(EMatchType::Solo);
        search.requestPlayer.userId = search.userAttr.playerInfo.userId = "partner";
        search.userAttr.playerInfo.name = "Partner";
        // Made before the socket opens, because `search` is gone by the time the callback runs;
        // the callback keeps its own copy of the bytes.
        const std::string frame = Message(RequestCommand::MatchSearch, search).ToBuffer();
        // Takes `this` rather than the socket, which doesn't exist yet: `partner` is read only
        // when the callback runs.
        const auto sendSearch = [this, frame] { partner->SendBytes(frame); }; // called by `partner` itself
        // Pressing the button again puts a new socket in place of the earlier one, which ends with
        // that.
        partner = OpenWebSocket(local.Url(), {}, {.opened = sendSearch});
    }
    void OnAdjust() { local.OnPrepareAdjustRequest({.matchUuid = "pvp_test", .horizon = 0.5f}); }
    void OnWrong() { local.OnTestRequest(); }
    void OnFound(EErrorCode code) {
        // There may be no opponent, whatever the code says, so it's tested before its name is
        // read.
        const auto& opponent = Match().opponent;
        GameLog::Log("Match found, code", int(code), ":", opponent ? opponent->Info.name : "nobody");
    }

    WebsocketManagerLocal local;
    std::unique_ptr<Socket> partner;
    Connection found;
    using Self = LocalMatchTest;
    Part<Button> host{this, "host", &Self::OnHost}, connect{this, "connect", &Self::OnConnect},
        search{this, "search", &Self::OnSearch}, second{this, "partner", &Self::OnPartner},
        adjust{this, "adjust", &Self::OnAdjust}, wrong{this, "wrong", &Self::OnWrong};
};
REGISTER_COMPONENT(LocalMatchTest)

}
