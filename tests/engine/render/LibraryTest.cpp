#include "engine/render/Library.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "engine/render/Material.h"
#include "engine/render/Window.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

TEST(Library, ADamagedFileCostsOnlyItsOwnMaterials) {
    std::string error;
    auto window = Window::Open({.hidden = true}, error); // its end empties the library
    ASSERT_TRUE(window) << error;
    TempFolder folder;
    CaughtLog log;
    std::filesystem::path package = Assets::PackageFolder();
    Assets::SetFolders(folder.path, {});
    WriteFile(folder / "materials/good.json", R"({"wax": {"smoothness": 0.25, "tint": {"r": 0.5}}})");
    WriteFile(folder / "materials/bad.json", "{\"ash\": {\n\"smoothness\": }}");

    EXPECT_EQ(SharedMaterial("wax")->smoothness, 0.25f);
    EXPECT_EQ(SharedMaterial("wax")->tint, Color({0.5f, 1, 1, 1}));
    EXPECT_THAT(log.faults, AllOf(HasSubstr("bad.json"), HasSubstr("line 2")));
    EXPECT_TRUE(SharedMaterial("ash")->texture); // the placeholder
    EXPECT_THAT(log.faults, HasSubstr("No material is called ash"));
    EXPECT_EQ(SharedMaterial("ash"), SharedMaterial("ash"));
    Assets::SetFolders(package, {});
}
