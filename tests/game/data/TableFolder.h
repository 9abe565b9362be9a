// For tests of tables, and of what is worked out from them, such as keepers: a package in which every table
// is empty, except those that a test writes.
//
//     Write<ShopData>("Shop", {{.id = 1, .cost = 10}});
//     ASSERT_TRUE(hub.LoadGameData(0));
#pragma once
#include "common/tables/AllTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"

#include <gtest/gtest.h>

namespace game {

class TableFolder : public testing::Test {
protected:
    TableFolder() {
        engine::Assets::SetFolders(folder.path, folder / "data");
        VisitTables([&](auto table) { WriteText(table.name, "[]"); });
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            if (level == engine::LogLevel::Error) errors.push_back(line);
        });
    }
    ~TableFolder() override {
        Module<GameDataHub>::Destroy();
        engine::SetLogSink({});
        engine::Assets::SetFolders(packageBefore, writableBefore);
    }
    template <class T> void Write(const std::string& table, const std::vector<T>& rows) {
        WriteText(table, engine::WriteJson(rows));
    }
    void WriteText(const std::string& table, const std::string& text) { // also what is no table
        WriteInto("Json/" + table + ".json", text);
    }
    void WriteLevel(int level, const std::string& text) { // up to 9
        WriteInto(engine::Concat("LevelConfig/LevelConfig_00", level, ".json"), text);
    }

private:
    void WriteInto(const std::string& name, const std::string& text) {
        EXPECT_TRUE(engine::WriteFile(folder / name, text, engine::Sync::Later)) << name;
    }

    const std::filesystem::path packageBefore = engine::Assets::PackageFolder(),
                                writableBefore = engine::Assets::WritableFolder();

protected:
    engine::TempFolder folder;
    std::vector<std::string> errors;                  // that were logged
    GameDataHub& hub = Module<GameDataHub>::Create(); // reads nothing before LoadGameData
};

}
