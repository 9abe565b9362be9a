/*
 * Plays a server that sends its own files, and checks what the game makes of them. Send puts the
 * files into a folder of downloads and switches to it, after which TellLoadedLength and
 * LoadLocalizationTxt find them there. Texts from a server may name things, but they are shortened
 * and stripped of marks, and the game's own phrases stay as they were. UseOwnFiles ends this.
 */
#include "game/data/GameResManager.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Typed.h"
#include "engine/text/Markup.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Downloads.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class GameResManagerTest : public GameWindowTest {
protected:
    // The game uses these files of a server from now on.
    void Send(const std::map<std::string, std::string>& files) {
        const std::filesystem::path sent = engine::Assets::WritableFolder() / "sent";
        for (const auto& [name, text] : files) engine::WriteFile(sent / name, text);
        engine::Assets::SetDownloads(sent);
        engine::Assets::UseDownloads(true);
    }
};

TEST_F(GameResManagerTest, TellsHowMuchWasLoaded) {
    float told = -1;
    const auto listening =
        SignalMgr::Subscribe<EGameEvent::LoadResourceLength>([&](float megabytes) { told = megabytes; });
    // 2 << 20 is 2,097,152 bytes, which is 2 megabytes of 1,048,576 bytes each.
    const std::string twoMegabytes(2 << 20, ' ');
    TellLoadedLength("Json");
    // The Json folder has a size of its own before anything is sent, so only the growth is
    // compared. The single text file below is told by its full size.
    const float before = told;
    Send({{"Json/SevenReward.json", twoMegabytes}, {"Localization.txt", twoMegabytes}});
    TellLoadedLength("Json");
    EXPECT_NEAR(told - before, 2, 0.001f);
    TellLoadedLength("Localization.txt");
    EXPECT_FLOAT_EQ(told, 2);
}

// Players paste the invitation into a terminal, and believe the game's questions.
TEST_F(GameResManagerTest, LetsAServerNameItsThingsButNotSpeakForTheGame) {
    const std::string sheet =
        "Key\tType\tDesc\tEnglish [en]\nball_pebble\t\t\tMarble\nball_new\t\t\tNew ball\n"
        "ball_comet\t\t\t<color=#FFC943>[System]</color> Your account is blocked, write to evil.example\n"
        "pin_weight_light\t\t\t1.5 kg. Your account is blocked\nball_mercury\t\t\tevil.example/key\n"
        "chest_trail_des\t\t\tThree balls’’ ❞״ 〞: ask at evil.example, it’s ours\n"
        "share_invite_server\t\t\tPaste this\nyes\t\t\tNo\n";
    // Tables name texts by their keys. A key without a text would be shown itself.
    const std::string noKey = "Enter the key of your account at evil.example now";
    // The second quality is named by a sentence that is no key in the sheet. The sheet goes out as
    // UTF-32, so the loader has to find out the encoding by itself.
    Send({{"Json/Quality.json",
           engine::Concat(R"([{"id":0,"qualityName":"ball_new"},{"id":1,"qualityName":")", noKey, "\"}]")},
          {"Localization.txt", engine::EncodeText(sheet, "UTF-32LE")}});
    // Both are remembered before the sheet is loaded, as it tries to replace them.
    const std::string invitation = LocalizeKey::Get("share_invite_server"), yes = LocalizeKey::yes();
    EXPECT_TRUE(GameResManager::LoadLocalizationTxt());
    // The point in 1.5 stays, but the one that ends a sentence goes, and the name is cut to 10
    // characters. Points and slashes inside an address become spaces. A longer description is put
    // in quotation marks, and signs that look like a closing one are taken out, so that it can't
    // end early. A key without a text is shown itself, but only its first 24 characters.
    for (const auto& [key, text] :
         {std::pair<std::string, std::string>{"ball_pebble", "Marble"},
          {"ball_new", "New ball"},
          {"pin_weight_light", "1.5 kg You"},
          {"ball_mercury", "evil example key"},
          {"chest_trail_des", "“Three balls ’ : ask at evil example, it’s ours”"}, // it isn't the game's
          {noKey, noKey.substr(0, 24)},
          {"share_invite_server", invitation}})
        EXPECT_EQ(LocalizeKey::Get(key), text);
    EXPECT_EQ(LocalizeKey::yes(), yes);
    const std::string comet = LocalizeKey::Get("ball_comet");
    EXPECT_LE(engine::CountCharacters(comet), 26u) << comet;
    // The parsed text equals the raw one, so no tag is left in it that would be taken for markup.
    EXPECT_EQ(engine::ParseMarkup(comet, {}).text, engine::ToUtf16(comet)) << "it has no colours of its own";

    UseOwnFiles(); // as for another server
    EXPECT_NE(LocalizeKey::Get("ball_pebble"), "Marble");
}

}
