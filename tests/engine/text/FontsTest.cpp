#include "engine/text/Fonts.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/TempFolder.h"
#include "engine/text/GlyphAtlas.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Fonts, StandInsHaveWhatLatoLacks) {
    for (const char32_t character : {U'A', U'é', U'ß', U'€', U'Ж'})
        EXPECT_EQ(Fonts::ForCharacter(Fonts::kBody, character), Fonts::kBody) << std::uint32_t(character);
    for (const char32_t character : {U'球', U'ク', U'크', U'ب', U'ש', U'ก', U'न', U'😀', U'★'})
        EXPECT_GT(Fonts::ForCharacter(Fonts::kBody, character), Fonts::kNote) << std::uint32_t(character);
}

TEST(Fonts, WriteMarksAsTheLanguageDoes) {
    const auto fontOfDots = [] { return Fonts::ForCharacter(Fonts::kBody, U'…'); };
    EXPECT_EQ(fontOfDots(), Fonts::kBody);
    Fonts::SetLanguage("zh-Hans");
    EXPECT_EQ(fontOfDots(), Fonts::ForCharacter(Fonts::kBody, U'球'));
    EXPECT_EQ(Fonts::ForCharacter(Fonts::kBody, U'’'), Fonts::kBody) << "an apostrophe";
    Fonts::SetLanguage("en");
}

// ---- fonts that a server has sent

// The first byte is the highest.
void AddNumber(std::string& file, std::uint64_t number, int bytes) {
    for (int byte = bytes - 1; byte >= 0; byte--) file += char(number >> 8 * byte);
}

// A TrueType file of these tables.
std::string MakeFontFile(const std::vector<std::pair<const char*, std::string>>& tables) {
    constexpr std::size_t kHead = 12, kEntry = 16;
    std::string head, data;
    AddNumber(head, 0x10000, 4); // the version
    AddNumber(head, tables.size(), 2);
    AddNumber(head, 0, 6);
    for (const auto& [name, table] : tables) {
        head += name;
        AddNumber(head, 0, 4); // a check sum, which nobody reads
        AddNumber(head, kHead + kEntry * tables.size() + data.size(), 4);
        AddNumber(head, table.size(), 4);
        data += table + std::string((4 - table.size() % 4) % 4, 0);
    }
    return head + data;
}

// A few hundred bytes that ask for 2 to the power of 40 blanks: each letter is made of the next one, twice.
std::string EndlessFont() {
    constexpr int kDepth = 40, kLetterSize = 22;
    std::string letters, places; // the places tell where each letter begins, and where the last one ends
    for (int letter = 0; letter < kDepth; letter++) {
        AddNumber(letters, 0xffff, 2);         // it is made of others
        AddNumber(letters, 0, 8);              // its box
        for (const int flags : {0x22, 0x02}) { // another one follows; this was the last
            AddNumber(letters, std::uint64_t(flags), 2);
            AddNumber(letters, std::uint64_t(letter + 1), 2);
            AddNumber(letters, 0, 2); // its place
        }
    }
    for (int letter = 0; letter <= kDepth + 1; letter++)
        AddNumber(places, std::uint64_t(std::min(letter, kDepth) * kLetterSize), 4);

    std::string head(54, 0);
    head.replace(0, 4, std::string("\0\1\0\0", 4));                    // the version
    head.replace(12, 8, std::string("\x5f\x0f\x3c\xf5\0\0\x04\0", 8)); // a mark, 1024 units to the em
    head[51] = 1;                                                      // places have four bytes
    std::string count;
    AddNumber(count, 0x5000, 4); // the version
    AddNumber(count, kDepth + 1, 2);
    return MakeFontFile({{"glyf", letters}, {"head", head}, {"loca", places}, {"maxp", count}});
}

// The same letters, but only so many of their units are an em.
std::string Enlarged(std::string font, int unitsPerEm) {
    const std::size_t entry = font.find("head"); // a table that every font has
    std::size_t head = 0;                        // where it begins
    for (std::size_t i = 8; i < 12; i++) head = head << 8 | std::uint8_t(font.at(entry + i));
    font.at(head + 18) = char(unitsPerEm >> 8);
    font.at(head + 19) = char(unitsPerEm);
    return font;
}

class SentFontsTest : public testing::Test {
protected:
    ~SentFontsTest() override { Assets::SetFolders({}, usualFolder); }

    // Whether letters are still drawn with this font after the first one. Else the package's takes its place.
    bool IsUsed(const std::string& font) const {
        const TempFolder folder;
        WriteFile(folder / "fonts/Lato-Heavy.font", font);
        Assets::SetFolders({}, folder.path);
        Assets::SetDownloads(folder.path);
        Assets::UseDownloads(true);
        Fonts::Renew();
        Glyphs::SetSynchronous(true);
        Glyphs::Find(Fonts::kBody, 0);
        Glyphs::SetSynchronous(false);
        MainThread::RunPosted();
        const std::string used = Fonts::Get(Fonts::kBody).file;
        Assets::UseDownloads(false);
        Fonts::Renew();
        EXPECT_EQ(Fonts::Get(Fonts::kBody).file, usualFont);
        return used != usualFont;
    }

    const std::filesystem::path usualFolder = Assets::WritableFolder();
    const std::string usualFont = Fonts::Get(Fonts::kBody).file;
    const CaughtLog log;
};

TEST_F(SentFontsTest, GiveWayToThePackagesWhenTheyCannotBeUsed) {
    const std::string sound = ReadFile(usualFont).value();
    EXPECT_TRUE(IsUsed(sound));
    EXPECT_FALSE(IsUsed("no font"));
    EXPECT_FALSE(IsUsed(Enlarged(sound, 16))) << "letters are 100 em wide";
    EXPECT_FALSE(IsUsed(EndlessFont()));
}

}
