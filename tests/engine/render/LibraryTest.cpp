#include "engine/render/Library.h"
#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/platform/Screen.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"
#include "engine/scene/Scene.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

#include <thread>

using namespace engine;
using testing::HasSubstr;

namespace {
class Library : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(window) << error;
        Assets::SetFolders(folder.path, {});
    }
    void TearDown() override { Assets::SetFolders(package, {}); }

    std::string error;
    TempFolder folder;
    std::unique_ptr<Window> window = Window::Open({.hidden = true}, error); // its end empties the library
    const std::filesystem::path package = Assets::PackageFolder();
};
}

TEST_F(Library, ADamagedFileCostsOnlyItsOwnMaterials) {
    CaughtLog log;
    WriteFile(folder / "materials/good.json", R"({"wax": {"smoothness": 0.25, "tint": {"r": 0.5}}})");
    WriteFile(folder / "materials/bad.json", "{\"ash\": {\n\"smoothness\": }}");

    EXPECT_EQ(SharedMaterial("wax")->smoothness, 0.25f);
    EXPECT_EQ(SharedMaterial("wax")->tint, Color({0.5f, 1, 1, 1}));
    EXPECT_THAT(log.faults, AllOf(HasSubstr("bad.json"), HasSubstr("line 2")));
    EXPECT_TRUE(SharedMaterial("ash")->texture); // the placeholder
    EXPECT_THAT(log.faults, HasSubstr("No material is called ash"));
    EXPECT_EQ(SharedMaterial("ash"), SharedMaterial("ash"));
}

TEST_F(Library, PicturesArriveWhileFramesGoOn) {
    const ImageData green{2, 1, {0, 255, 0, 255, 0, 255, 0, 255}};
    for (const char* name : {"kept", "used", "unused"})
        WriteFile(folder / (std::string(name) + ".qoi"), EncodeQoi(green));

    LoadInBackground({"kept"});
    const Texture* kept = SharedPicture("kept").get();
    auto used = SharedPicture("used");
    EXPECT_EQ(used->Width(), 1); // clear
    EXPECT_EQ(SharedPicture("used"), used);
    const std::weak_ptr<Texture> unused = SharedPicture("unused");
    for (int i = 0; i < 1000 && used->Width() == 1; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        MainThread::RunPosted();
    }
    EXPECT_EQ(used->Width(), 2);
    ReleaseUnused();
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(SharedPicture("kept").get(), kept);
}

TEST_F(Library, ReadsAheadWhatALaneNeeds) {
    WriteFile(folder / "wood.qoi", EncodeQoi({2, 1, {0, 255, 0, 255, 0, 255, 0, 255}}));
    WriteFile(folder / "wood2.qoi", EncodeQoi({2, 1, {0, 255, 0, 255, 0, 255, 0, 255}}));
    WriteFile(folder / "materials/hall.json", R"({"floor": {"texture": "wood"}})");

    LoadInBackground({});
    {
        const ReadAhead reading;
        const auto floor = SharedMaterial("floor");
        EXPECT_EQ(floor->texture->Width(), 1); // clear
        EXPECT_FALSE(ArePicturesHere());
        for (int i = 0; i < 1000 && !ArePicturesHere(); i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            MainThread::RunPosted();
        }
        EXPECT_EQ(floor->texture->Width(), 2);
    }
    EXPECT_EQ(SharedTexture("wood2")->Width(), 2) << "at once again";
}

TEST_F(Library, WhatAppearsWholeHasItsPicturesInItsFirstFrame) {
    LoadInBackground({});
    Screen::SetSize(8, 8);
    const auto greenIn = [&](const char* name) { // of the frame that shows this picture first
        WriteFile(folder / (std::string(name) + ".qoi"), EncodeQoi({1, 1, {0, 255, 0, 255}}));
        Object& object = Object::Create(name, &Canvas::Main().Owner());
        RectTransform::Of(object).StretchToParent();
        object.Add<Image>().SetSprite({.image = name, .uv = {0, 0, 1, 1}, .size = {1, 1}});
        World::RunFrame(0.02f);
        return Screen::Picture()->Read().pixels[(4 * 8 + 4) * 4 + 1];
    };
    EXPECT_EQ(greenIn("later"), 0);
    Canvas::ShowWhole();
    EXPECT_EQ(greenIn("atOnce"), 255);
    World::Quit();
    Screen::Close();
}
