/*
 * Carries out the settings that need more than a plain read or write under a key: volumes are
 * limited, and the language and the figure are chosen and remembered when first read. The Facebook
 * profile goes through a JSON file of its own into shared variables, past engine::Settings.
 */
#include "game/core/settings/Preferences.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Culture.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Localization.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"

namespace game::Preferences {

namespace Settings = engine::Settings;

namespace {

constexpr const char* kLanguage = "default_language";
constexpr const char* kCharacter = "character_id";

struct SerialFacebookInfo {
    std::string facebookId, facebookName;
    std::vector<int> avatarData;             // the bytes of a PNG file
    int textureWidth = 0, textureHeight = 0; // which the PNG has, too
    FIELDS(facebookId, facebookName, avatarData, textureWidth, textureHeight)
};

std::filesystem::path FacebookFile() { return engine::Assets::WritableFolder() / "fb_info.meta"; }

}

// Clamped before it is saved, so 1.5 is kept as 1 and -0.2 as 0.
void VolumePreference::operator=(float value) const { Preference::operator=(std::clamp(value, 0.f, 1.f)); }

std::string LanguagePreference::Get() const {
    const std::string saved = Settings::GetString(kLanguage);
    const std::vector<std::string> known = engine::Localization::Languages();
    // Without a list of languages there is nothing to check against, so the saved name is returned
    // as it is, even when empty.
    if (known.empty() || std::ranges::count(known, saved)) return saved;
    const std::string supported = engine::Localization::DeviceLanguage();
    if (!saved.empty()) return supported; // the saved one stays: another server has texts in it
    GameLog::Log("device language " + engine::Culture::DeviceLanguage() + " supported language " + supported);
    // Goes past operator=, which would also switch all texts while the language is merely being
    // read.
    Settings::SetString(kLanguage, supported); // saved with the others, some seconds later
    return supported;
}

void LanguagePreference::operator=(std::string_view language) const {
    if (language.empty()) return;
    Settings::SetString(kLanguage, language);
    engine::Localization::SetLanguage(language);
}

int characterId(std::vector<int> choices) {
    const auto hasPicture = [](int id) { return id >= 0 && id < kCharacters; };
    const int saved = Settings::GetInt(kCharacter, -1);
    // A saved id from 0 to 3 wins, even when the choices lack it; the fallback of -1 leads on to
    // the draw.
    if (hasPicture(saved)) return saved;
    std::erase_if(choices, [&](int id) { return !hasPicture(id); });
    // Of 1, 7 and 3, the 7 has been dropped by now, and one of the other two is drawn. With none
    // left, the figure is 0.
    const int drawn = choices.empty() ? 0 : choices[std::size_t(RandomBelow(int(choices.size())))];
    Settings::SetInt(kCharacter, drawn);
    Settings::Save();
    return drawn;
}

void ResetMatchCountAndAdCount() {
    // Two lists, as counts and switches are different types, and pointers, as a Preference can't
    // be copied.
    for (auto* count : {&FunCount, &TournamentCount, &MainLadderCount, &ActiviteAdCount}) *count = 0;
    for (auto* isTold : {&ActiviteAdCount03, &ActiviteAdCount09, &ActiviteAdCount20}) *isTold = false;
}

void CacheFacebookInfo(const std::string& id, const std::string& name, const engine::ImageData& avatar) {
    SerialFacebookInfo info{id, name, {}, avatar.width, avatar.height};
    for (unsigned char byte : engine::EncodePng(avatar)) info.avatarData.push_back(byte);
    engine::WriteFile(FacebookFile(), engine::WriteJson(info));
}

bool LoadLocalFacebookInfo() {
    const std::optional<std::string> text = engine::ReadFile(FacebookFile());
    if (!text) return false;
    SerialFacebookInfo info;
    // On failure the shared variables keep what they held before.
    if (auto result = engine::ReadJson(*text, info); !result) {
        engine::LogError(FacebookFile().string(), ": ", result.error);
        return false;
    }
    facebookId = info.facebookId;
    facebookName = info.facebookName;
    const std::string png(info.avatarData.begin(), info.avatarData.end());
    // The size comes from the picture itself; the stored width and height aren't used. A picture
    // that can't be decoded is left empty, and the result is still true.
    avatarTexture = engine::DecodeImage(png).value_or(engine::ImageData{});
    return true;
}

}
