#include "game/core/providers/SysInfo.h"

#include "engine/base/Digest.h"
#include "engine/base/Settings.h"

#include <random>

namespace game::SysInfo {

std::string deviceId() {
    std::string id = engine::Settings::GetString("guid");
    if (!id.empty()) return id;
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    id = engine::ToBase64(bytes);
    engine::Settings::SetString("guid", id);
    engine::Settings::Save();
    return id;
}

}
