#pragma once
#include "common/tables/AllTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"

#include <fstream>
#include <gtest/gtest.h>

namespace game {

// A package with every table empty, except those that a test writes.
class TableFolder : public testing::Test {
protected:
    TableFolder() {
        engine::Assets::SetFolders(folder.path, folder / "data");
        std::filesystem::create_directories(folder / "Json");
        VisitTables([&](auto table) { WriteText(table.name, "[]"); });
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            if (level == engine::LogLevel::Error) errors.push_back(line);
        });
    }
    ~TableFolder() override {
        Module<GameDataHub>::Destroy();
        engine::SetLogSink({});
        engine::Assets::SetFolders(package, writable);
    }
    void WriteText(const std::string& table, const std::string& text) {
        std::ofstream(folder / "Json" / (table + ".json")) << text;
    }
    template <class T> void Write(const std::string& table, const std::vector<T>& rows) {
        WriteText(table, engine::WriteJson(rows));
    }

    std::filesystem::path package = engine::Assets::PackageFolder(),
                          writable = engine::Assets::WritableFolder();
    engine::TempFolder folder;
    std::vector<std::string> errors;
    GameDataHub& hub = Module<GameDataHub>::Create();
};

}
