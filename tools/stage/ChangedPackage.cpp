#include "tools/stage/ChangedPackage.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <regex>

using namespace engine;
namespace fs = std::filesystem;

ChangedPackage::ChangedPackage() {
    for (const char* part : {"Json", "Server", "LevelConfig", "Localization.txt", "SensitiveWords.txt",
                             "GameConfiguration.json", "BowlingPlayDataConfig.json"})
        fs::copy(Assets::PackageFolder() / part, path / part, fs::copy_options::recursive);
}

void ChangedPackage::Set(const std::string& table, const std::string& field, const std::string& value) {
    const std::string name = table + ".json";
    const fs::path file = path / (fs::exists(path / "Json" / name) ? "Json" : "Server") / name;
    const std::string before = ReadFile(file).value();
    const std::regex fieldWithValue(Concat('"', field, "\":[-.\\w]+")); // a number or true, no text or list
    if (!std::regex_search(before, fieldWithValue)) throw Fault(Concat(table, " has no plain ", field));
    if (!WriteFile(file, std::regex_replace(before, fieldWithValue, Concat('"', field, "\":", value))))
        throw Fault("can't write " + file.string());
}
