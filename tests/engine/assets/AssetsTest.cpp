/*
 * Checks how assets are found by name and what takes the place of those that are missing or
 * damaged. The fixture points Assets to a temporary package, in which the tests write their files,
 * and catches the log. The folders are shared by the whole process, so the fixture puts the usual
 * package back at the end.
 */
#include "engine/assets/Assets.h"

#include "engine/assets/MeshFile.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/base/CaughtLog.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A package of the test's own.
class AssetsTest : public testing::Test {
protected:
    AssetsTest() {
        // Opening a stream for writing makes no folders, so this one must exist before a test
        // writes a sprite.
        std::filesystem::create_directories(folder / "sprites");
        Assets::SetFolders(folder.path, {});
    }
    ~AssetsTest() override { Assets::SetFolders(usualPackage, {}); }

    void Write(const char* name, std::string_view content) const {
        std::ofstream(folder / name, std::ios::binary) << content;
    }

    // Members are set before the constructor's body runs, so this still gets the folder from
    // before SetFolders.
    const std::filesystem::path usualPackage = Assets::PackageFolder();
    const TempFolder folder;
    CaughtLog log;
};

// The grey one that stands for a picture that can't be shown.
bool IsChecker(const ImageData& image) {
    if (image.IsEmpty()) return false;
    // A pixel has four bytes, so this is the first byte of the last pixel in the top row. The
    // check above keeps both places within the data.
    const std::size_t endOfRow = std::size_t(image.width - 1) * 4;
    return image.pixels[0] == 128 && image.pixels[endOfRow] == 255;
}

// In a process of its own, since the usual folder is looked up once.
TEST(AssetFolders, ALostOneNoLongerMattersOnceAnotherIsNamed) {
    // This style starts the test program anew for the child, so no other test has looked up the
    // folder there.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto nameAnother = [] {
        // Nothing can be made below /dev/null, as it is no folder.
        setenv("LANECREST_DATA", "/dev/null/nowhere", 1);
        Assets::WritableFolder();
        if (Assets::UnwritableFolder().empty()) std::exit(1); // it should be lost
        Assets::SetFolders({}, TempFolder().path);
        std::exit(Assets::UnwritableFolder().empty() ? 0 : 2);
    };
    EXPECT_EXIT(nameAnother(), testing::ExitedWithCode(0), "");
}

TEST_F(AssetsTest, SpritesAreFoundByName) {
    // The first line has the size of the whole picture, by which the places are divided: 20 / 200
    // is 0.1 and 50 / 100 is 0.5. The slice's left side is the last of the four numbers at the
    // end.
    Write("sprites/ui.index", "200 100\nbutton 20 10 40 50 1 2 3 4\nbroken 3\nflag_fi 0 0 64 48 0 0 0 0\n");
    const Assets::Sprite& button = Assets::FindSprite("button");
    EXPECT_EQ(button.image, "sprites/ui");
    EXPECT_EQ(button.uv, (Rect{0.1f, 0.1f, 0.2f, 0.5f}));
    EXPECT_EQ(button.size, (Vec2{40, 50}));
    EXPECT_EQ(button.slice.left, 4);
    EXPECT_FALSE(Assets::FindSprite("flag_fi").missing) << "behind a broken line";
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("ui.index:3: ")));
}

TEST_F(AssetsTest, AMissingSpriteIsReplacedAndLoggedOnce) {
    const Assets::Sprite& missing = Assets::FindSprite("nobody");
    EXPECT_TRUE(missing.missing);
    // The same address means that the replacement was kept, which is also why the second search
    // logs nothing.
    EXPECT_EQ(&Assets::FindSprite("nobody"), &missing);
    EXPECT_EQ(log.lines.size(), 1u);
    EXPECT_TRUE(IsChecker(Assets::LoadImage(missing.image)));
}

TEST_F(AssetsTest, WhatIsNoNameIsNoSprite) {
    // The last name has a zero byte inside. Its length is given, else the string would end before
    // that byte.
    for (const std::string& name : {std::string(10'000, 'x'), std::string("../a"), std::string("a\0b", 3)})
        EXPECT_TRUE(Assets::FindSprite(name).missing);
}

TEST_F(AssetsTest, ADamagedImageIsReplacedAndNamed) {
    // It begins with the four letters of a real QOI file, so looking at these alone wouldn't find
    // the damage.
    Write("sprites/bad.qoi", "qoif and nonsense");
    EXPECT_TRUE(IsChecker(Assets::LoadImage("sprites/bad")));
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("bad.qoi: damaged")));
}

TEST_F(AssetsTest, ADamagedMeshIsEmptyAndLogged) {
    MeshData triangle{{{}, {}, {}}, {0, 1, 2}};
    const std::string good = EncodeMesh(triangle);
    triangle.indices[1] = 3; // there are only three vertices
    const std::string cut = good.substr(0, good.size() - 1);
    // In turn: hardly a beginning, a file that lacks its last byte, and a whole file with an index
    // beyond its vertices.
    for (const std::string& damaged : {std::string("mesh"), cut, EncodeMesh(triangle)}) {
        // Each round is to log one line of its own.
        log.lines.clear();
        Write("bad.mesh", damaged);
        EXPECT_TRUE(Assets::LoadMesh("bad").vertices.empty());
        EXPECT_EQ(log.lines.size(), 1u);
    }
    Write("good.mesh", good);
    EXPECT_THAT(Assets::LoadMesh("good").indices, ElementsAre(0u, 1u, 2u));
}

}
