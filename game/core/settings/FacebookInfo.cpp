/*
 * Writes the player's Facebook id, name and picture to a JSON file, and reads them back into the
 * shared variables. Caching alone leaves those variables as they are.
 */
#include "game/core/settings/FacebookInfo.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace game::Preferences {

namespace {

struct SerialFacebookInfo {
    std::string facebookId, facebookName;
    std::vector<int> avatarData; // the bytes of a PNG file
    int textureWidth = 0, textureHeight = 0;
    FIELDS(facebookId, facebookName, avatarData, textureWidth, textureHeight)
};

std::filesystem::path FacebookFile() { return engine::Assets::WritableFolder() / "fb_info.meta"; }

}

void CacheFacebookInfo(const std::string& id, const std::string& name, const engine::ImageData& avatar) {
    SerialFacebookInfo info{id, name, {}, avatar.width, avatar.height};
    // Unsigned, so that a PNG's first byte is stored as 137, and not as -119 where char is signed.
    for (unsigned char byte : engine::EncodePng(avatar)) info.avatarData.push_back(byte);
    engine::WriteFile(FacebookFile(), engine::WriteJson(info));
}

bool LoadLocalFacebookInfo() {
    const std::optional<std::string> text = engine::ReadFile(FacebookFile());
    if (!text) return false;
    SerialFacebookInfo info;
    // Read into a local first, so that a damaged file leaves the shared values untouched.
    if (auto result = engine::ReadJson(*text, info); !result) {
        engine::LogError(FacebookFile().string(), ": ", result.error);
        return false;
    }
    facebookId = info.facebookId;
    facebookName = info.facebookName;
    const std::string png(info.avatarData.begin(), info.avatarData.end());
    // A picture that can't be decoded becomes an empty image, while id and name still count as
    // loaded.
    avatarTexture = engine::DecodeImage(png).value_or(engine::ImageData{});
    return true;
}

}
