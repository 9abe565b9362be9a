#include "engine/render/Library.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/render/Material.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/WaitUntil.h"
#include "tests/engine/render/WorldTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

namespace {

// Each test has a package of its own. The library is empty again once the window has gone.
class LibraryTest : public DrawnWorldTest {
protected:
    LibraryTest() { Assets::SetFolders(folder.path, {}); }
    ~LibraryTest() override { Assets::SetFolders(usualPackage, {}); }

    void WriteGreen(const std::string& name, int width = 2) const {
        ImageData green{width, 1, {}};
        for (int x = 0; x < width; x++) green.pixels.insert(green.pixels.end(), {0, 255, 0, 255});
        WriteFile(folder / (name + ".qoi"), EncodeQoi(green));
    }

    static constexpr int kClear = 1, kLoaded = 2; // the widths of pictures
    const TempFolder folder;
    const std::filesystem::path usualPackage = Assets::PackageFolder();
};

TEST_F(LibraryTest, ADamagedFileCostsOnlyItsOwnMaterials) {
    const CaughtLog log;
    WriteFile(folder / "materials/good.json", R"({"wax": {"smoothness": 0.25, "tint": {"r": 0.5}}})");
    WriteFile(folder / "materials/bad.json", "{\"ash\": {\n\"smoothness\": }}");

    EXPECT_EQ(SharedMaterial("wax")->smoothness, 0.25f);
    EXPECT_EQ(SharedMaterial("wax")->tint, Color({0.5f, 1, 1, 1}));
    EXPECT_THAT(log.faults, AllOf(HasSubstr("bad.json"), HasSubstr("line 2")));
    EXPECT_TRUE(SharedMaterial("ash")->texture) << "a placeholder";
    EXPECT_THAT(log.faults, HasSubstr("No material is called ash"));
    EXPECT_EQ(SharedMaterial("ash"), SharedMaterial("ash"));
}

TEST_F(LibraryTest, PicturesArriveWhileFramesGoOn) {
    WriteGreen("used");
    LoadInBackground({});
    const auto used = SharedPicture("used");
    EXPECT_EQ(used->Width(), kClear);
    EXPECT_EQ(SharedPicture("used"), used);
    EXPECT_TRUE(WaitUntil([&] { return used->Width() == kLoaded; }));
}

TEST_F(LibraryTest, KeepsTheFirstPicturesAndThoseInUse) {
    for (const char* name : {"first", "used", "unused"}) WriteGreen(name);
    LoadInBackground({"first"});
    const Texture* first = SharedPicture("first").get();
    const auto used = SharedPicture("used");
    const std::weak_ptr<Texture> unused = SharedPicture("unused");
    EXPECT_TRUE(WaitUntil([&] { return used->Width() == kLoaded; }));
    ReleaseUnused();
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(SharedPicture("first").get(), first);
}

TEST_F(LibraryTest, ReadsAheadWhatALaneNeeds) {
    WriteGreen("wood");
    WriteGreen("wood2");
    WriteFile(folder / "materials/hall.json", R"({"floor": {"texture": "wood"}})");
    LoadInBackground({});
    {
        const ReadAhead reading;
        const auto floor = SharedMaterial("floor");
        EXPECT_EQ(floor->texture->Width(), kClear);
        EXPECT_FALSE(ArePicturesHere());
        EXPECT_TRUE(WaitUntil(ArePicturesHere));
        EXPECT_EQ(floor->texture->Width(), kLoaded);
    }
    EXPECT_EQ(SharedTexture("wood2")->Width(), kLoaded) << "at once again";
}

TEST_F(LibraryTest, WhatAppearsWholeHasItsPicturesInItsFirstFrame) {
    LoadInBackground({});
    const auto greenInFirstFrameOf = [&](const char* name) {
        WriteGreen(name, 1);
        Object& object = Object::Create(name, &Canvas::Main().Owner());
        RectTransform::Of(object).StretchToParent();
        object.Add<Image>().SetSprite({.image = name, .uv = {0, 0, 1, 1}, .size = {1, 1}});
        World::RunFrame(0.02f);
        const std::size_t middle = kSide / 2 * kSide + kSide / 2;
        return Screen::Picture()->Read().pixels.at(middle * 4 + 1);
    };
    EXPECT_EQ(greenInFirstFrameOf("later"), 0);
    Canvas::ShowWhole();
    EXPECT_EQ(greenInFirstFrameOf("atOnce"), 255);
}

}
