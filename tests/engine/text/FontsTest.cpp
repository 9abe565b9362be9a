#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/TempFolder.h"
#include "engine/text/GlyphAtlas.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

void Put(std::string& out, std::uint64_t number, int bytes) {
    while (bytes--) out += char(number >> 8 * bytes);
}

// A few hundred bytes that ask for 2 to the power of 40 blanks: each letter is made of the next one, twice.
std::string EndlessFont() {
    constexpr int kDepth = 40, kSize = 22;
    std::string outlines, places, head(54, 0), count;
    for (int i = 0; i < kDepth; i++) {
        Put(outlines, 0xffff, 2);
        Put(outlines, 0, 8);
        for (int flags : {0x22, 0x02}) {
            Put(outlines, std::uint32_t(flags), 2);
            Put(outlines, std::uint32_t(i + 1), 2);
            Put(outlines, 0, 2);
        }
    }
    for (int i = 0; i <= kDepth + 1; i++) Put(places, std::uint32_t(std::min(i, kDepth) * kSize), 4);
    head.replace(0, 4, std::string("\0\1\0\0", 4));
    head.replace(12, 8, std::string("\x5f\x0f\x3c\xf5\0\0\x04\0", 8)); // a mark, 1024 units to the em
    head[51] = 1;                                                      // places have four bytes
    Put(count, 0x5000, 4);
    Put(count, kDepth + 1, 2);

    const std::pair<const char*, std::string> tables[] = {
        {"glyf", outlines}, {"head", head}, {"loca", places}, {"maxp", count}};
    std::string font, data;
    Put(font, 0x10000, 4);
    Put(font, std::size(tables), 2);
    Put(font, 0, 6);
    for (const auto& [name, table] : tables) {
        font += name;
        Put(font, 0, 4);
        Put(font, std::uint32_t(12 + 16 * std::size(tables) + data.size()), 4);
        Put(font, std::uint32_t(table.size()), 4);
        data += table + std::string((4 - table.size() % 4) % 4, 0);
    }
    return font + data;
}

// The same letters, but these units are an em.
std::string Enlarged(std::string font, int units) {
    const std::size_t entry = font.find("head");
    std::size_t head = 0;
    for (std::size_t i = 8; i < 12; i++) head = head << 8 | std::uint8_t(font.at(entry + i));
    font.at(head + 18) = char(units >> 8);
    font.at(head + 19) = char(units);
    return font;
}

TEST(Fonts, GiveWayToThePackagesWhenTheyCannotBeUsed) {
    const std::filesystem::path own = Assets::WritableFolder();
    const std::string usual = Fonts::Get(Fonts::kBody).file, sound = ReadFile(usual).value();
    SetLogSink([](auto, auto&) {});
    const auto isUsed = [&](const std::string& font) {
        const TempFolder folder;
        std::filesystem::create_directories(folder / "fonts");
        WriteFile(folder / "fonts/Lato-Heavy.font", font);
        Assets::SetFolders({}, folder.path);
        Assets::SetDownloads(folder.path);
        Assets::UseDownloads(true);
        Fonts::Renew();
        Glyphs::SetSynchronous(true);
        Glyphs::Find(Fonts::kBody, 0);
        Glyphs::SetSynchronous(false);
        MainThread::RunPosted();
        const std::string file = Fonts::Get(Fonts::kBody).file;
        Assets::UseDownloads(false);
        Fonts::Renew();
        EXPECT_EQ(Fonts::Get(Fonts::kBody).file, usual);
        return file != usual;
    };
    EXPECT_TRUE(isUsed(sound));
    EXPECT_FALSE(isUsed("no font"));
    EXPECT_FALSE(isUsed(Enlarged(sound, 16))) << "letters are 100 em wide";
    EXPECT_FALSE(isUsed(EndlessFont()));
    Assets::SetFolders({}, own);
    SetLogSink({});
}

}
