#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/assets/MeshFile.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

namespace {

class AssetFiles : public testing::Test {
protected:
    TempFolder folder;
    std::filesystem::path package = Assets::PackageFolder();
    std::vector<std::string> log;

    void SetUp() override {
        std::filesystem::create_directories(folder / "sprites");
        SetLogSink([this](LogLevel, const std::string& line) { log.push_back(line); });
    }
    void TearDown() override {
        SetLogSink({});
        Assets::SetFolders(package, {});
    }
    void Write(const char* name, std::string_view text) {
        std::ofstream(folder / name, std::ios::binary) << text;
    }
};

bool IsChecker(const ImageData& image) {
    return !image.IsEmpty() && image.pixels[0] == 128 &&
           image.pixels[std::size_t(image.width - 1) * 4] == 255;
}

}

// In a process of its own, since the usual folder is looked up once.
TEST(AssetFolders, ALostOneNoLongerMattersOnceAnotherIsNamed) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto lostBeforeAndAfter = [] {
        setenv("LANECREST_DATA", "/dev/null/nowhere", 1);
        Assets::WritableFolder();
        const bool before = !Assets::UnwritableFolder().empty();
        Assets::SetFolders({}, TempFolder().path);
        std::exit(before * 10 + !Assets::UnwritableFolder().empty());
    };
    EXPECT_EXIT(lostBeforeAndAfter(), testing::ExitedWithCode(10), "");
}

TEST_F(AssetFiles, SpritesAreFoundByName) {
    Write("sprites/ui.index", "200 100\nbutton 20 10 40 50 1 2 3 4\nbroken 3\nflag_fi 0 0 64 48 0 0 0 0\n");
    Assets::SetFolders(folder.path, {});
    const Assets::Sprite& button = Assets::FindSprite("button");
    EXPECT_EQ(button.image, "sprites/ui");
    EXPECT_EQ(button.uv, (Rect{0.1f, 0.1f, 0.2f, 0.5f}));
    EXPECT_EQ(button.size, (Vec2{40, 50}));
    EXPECT_EQ(button.slice.left, 4);
    EXPECT_FALSE(Assets::FindSprite("flag_fi").missing);
    ASSERT_EQ(log.size(), 1u);
    EXPECT_THAT(log[0], HasSubstr("ui.index:3: "));
}

TEST_F(AssetFiles, MissingOrDamagedFilesAreReplacedAndNamed) {
    Assets::SetFolders(folder.path, {});
    EXPECT_TRUE(Assets::FindSprite("nobody").missing);
    EXPECT_EQ(&Assets::FindSprite("nobody"), &Assets::FindSprite("nobody"));
    EXPECT_EQ(log.size(), 1u) << "logged once";
    EXPECT_TRUE(IsChecker(Assets::LoadImage(Assets::FindSprite("nobody").image)));
    for (const std::string& name : {std::string(10'000, 'x'), std::string("../a"), std::string("a\0b", 3)})
        EXPECT_TRUE(Assets::FindSprite(name).missing);

    Write("sprites/bad.qoi", "qoif and nonsense");
    EXPECT_TRUE(IsChecker(Assets::LoadImage("sprites/bad")));
    EXPECT_THAT(log.back(), HasSubstr("bad.qoi: damaged"));

    MeshData triangle{{{}, {}, {}}, {0, 1, 2}};
    std::string good = EncodeMesh(triangle), cut = good.substr(0, good.size() - 1);
    triangle.indices[1] = 3;
    for (const std::string& bad : {std::string("mesh"), cut, EncodeMesh(triangle)}) {
        log.clear();
        Write("bad.mesh", bad);
        EXPECT_TRUE(Assets::LoadMesh("bad").vertices.empty());
        EXPECT_EQ(log.size(), 1u);
    }
    Write("good.mesh", good);
    EXPECT_EQ(Assets::LoadMesh("good").indices, (std::vector<std::uint32_t>{0, 1, 2}));
}

TEST(ImageFile, ReadsWhatItHasWritten) {
    const ImageData image{2, 1, {100, 50, 0, 100, 7, 8, 9, 255}}, red{1, 1, {200, 20, 20, 255}};
    const std::string png = EncodePng(image), qoi = EncodeQoi(image), jpeg = EncodeJpeg(red);
    EXPECT_EQ(DecodeImage(png)->pixels, image.pixels);
    EXPECT_EQ(DecodeQoi(qoi)->pixels, image.pixels);
    EXPECT_EQ(ReadQoiSize(qoi).width, 2);
    for (std::size_t i = 0; i < 4; i++) EXPECT_NEAR(DecodeImage(jpeg)->pixels.at(i), red.pixels[i], 3);
    EXPECT_FALSE(DecodeImage(qoi) || DecodeQoi(png));
}

TEST(ImageFile, RefusesWhatWouldTakeMuchTimeOrMemory) {
    const ImageData image{3, 1, std::vector<std::uint8_t>(12, 255)};
    const std::string png = EncodePng(image), jpeg = EncodeJpeg(image);
    EXPECT_TRUE(DecodeImage(png, 3) && DecodeImage(jpeg, 3));
    EXPECT_FALSE(DecodeImage(png, 2) || DecodeImage(jpeg, 2));
    EXPECT_FALSE(DecodeImage(png.substr(0, 40)));
    std::string scans = jpeg;
    for (int i = 0; i < 100; i++) scans += "\xff\xda";
    EXPECT_FALSE(DecodeImage(scans));

    std::string large = EncodeQoi(image);
    large[6] = 16; // 4099 pixels wide
    EXPECT_FALSE(DecodeQoi(large));
    EXPECT_EQ(ReadQoiSize(large).width, 0);
}
