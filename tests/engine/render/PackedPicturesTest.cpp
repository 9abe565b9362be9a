#include "engine/render/PackedPictures.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "tests/engine/base/WaitUntil.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

class PackedPicturesTest : public testing::Test {
protected:
    PackedPicturesTest() { Assets::SetFolders(package.path, own.path); }
    ~PackedPicturesTest() override { Assets::SetFolders(usualPackage, usualOwn); }

    // Puts another picture in place of the last one, which is as much older as it is narrower.
    void WriteArt(int width) const {
        const std::vector<std::uint8_t> pixels(std::size_t(width) * 8 * 4, 200);
        WriteFile(package / "art.qoi", EncodeQoi({width, 8, pixels}));
        const auto now = std::filesystem::file_time_type::clock::now();
        std::filesystem::last_write_time(package / "art.qoi", now + std::chrono::seconds(width));
    }
    // The width of what comes.
    static int PackArt() {
        int width = 0;
        PackedPictures::Pack("art", BlockFormat::Bptc, [&](const BlockImage& image) { width = image.width; });
        EXPECT_TRUE(WaitUntil([&] { return width > 0; }));
        return width;
    }

    const std::filesystem::path usualPackage = Assets::PackageFolder(), usualOwn = Assets::WritableFolder();
    const TempFolder package, own;
};

TEST_F(PackedPicturesTest, AreKeptUntilTheirPictureChanges) {
    for (const int width : {8, 16}) {
        WriteArt(width);
        EXPECT_FALSE(PackedPictures::Load("art", BlockFormat::Bptc));
        EXPECT_EQ(PackArt(), width);
        const auto kept = PackedPictures::Load("art", BlockFormat::Bptc);
        ASSERT_TRUE(kept);
        EXPECT_EQ(kept->width, width);
        EXPECT_FALSE(PackedPictures::Load("art", BlockFormat::Astc)) << "another card";
    }
    const std::filesystem::directory_iterator files(own / "packed");
    EXPECT_EQ(std::distance(begin(files), end(files)), 1) << "the former one is deleted";
}

}
