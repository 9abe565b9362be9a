#include "engine/render/PackedPictures.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

#include <thread>

using namespace engine;

TEST(PackedPictures, AreKeptUntilTheirPictureChanges) {
    TempFolder package, own;
    const std::filesystem::path before = Assets::PackageFolder(), ownBefore = Assets::WritableFolder();
    Assets::SetFolders(package.path, own.path);
    for (int width : {8, 16}) {
        WriteFile(package / "art.qoi",
                  EncodeQoi({width, 8, std::vector<std::uint8_t>(std::size_t(width) * 8 * 4, 200)}));
        std::filesystem::last_write_time(package / "art.qoi", std::filesystem::file_time_type::clock::now() +
                                                                  std::chrono::seconds(width));
        EXPECT_FALSE(PackedPictures::Load("art", BlockFormat::Bptc));
        int packed = 0;
        PackedPictures::Pack("art", BlockFormat::Bptc, [&](BlockImage image) { packed = image.width; });
        for (int i = 0; i < 1000 && !packed; i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            MainThread::RunPosted();
        }
        EXPECT_EQ(packed, width);
        const auto kept = PackedPictures::Load("art", BlockFormat::Bptc);
        ASSERT_TRUE(kept);
        EXPECT_EQ(kept->width, width);
        EXPECT_FALSE(PackedPictures::Load("art", BlockFormat::Astc)) << "another card";
    }
    const std::filesystem::directory_iterator files(own / "packed");
    EXPECT_EQ(std::distance(begin(files), end(files)), 1);
    Assets::SetFolders(before, ownBefore);
}
