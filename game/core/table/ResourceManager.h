// The two folders that the game lives from, and the assets that come with it.
#pragma once
#include "engine/base/Json.h"

#include <filesystem>

namespace game {

class ResourceManager {
public:
    // The files that the game came with: only to be read.
    static const std::filesystem::path& LoadPath() { return loadPath; }
    // The player's own: tables, texts and pictures in use, and whatever is kept.
    static const std::filesystem::path& WritePath() { return writePath; }
    static void SetPaths(std::filesystem::path load, std::filesystem::path write);

    // Reads an asset with a field list, such as "LevelConfig/LevelConfig_007". Nothing, and a line in the
    // log, when it is missing or damaged.
    template <class T> static std::optional<T> LoadResource(const std::string& path) {
        std::optional<std::string> text = ReadFile(loadPath / (path + ".json"));
        T asset;
        if (!text || !IsRead(path, engine::ReadJson(*text, asset))) return std::nullopt;
        return asset;
    }

    // Nothing when there is no such file.
    static std::optional<std::string> ReadFile(const std::filesystem::path& path);

private:
    static bool IsRead(const std::string& path, const engine::JsonResult& result);
    static std::filesystem::path loadPath, writePath;
};

}
