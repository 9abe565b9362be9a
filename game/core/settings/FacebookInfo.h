// The player's Facebook name and picture, which are kept in a file of their own.
#pragma once
#include "engine/render/ImageData.h"

#include <string>

namespace game::Preferences {

inline std::string facebookId, facebookName;
inline engine::ImageData avatarTexture;
void CacheFacebookInfo(const std::string& id, const std::string& name, const engine::ImageData& avatar);
bool LoadLocalFacebookInfo(); // fills the three above; false when the file is missing or damaged

}
