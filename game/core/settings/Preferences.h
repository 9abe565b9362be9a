// What the player's device remembers between runs. Each setting reads and writes like a variable:
//
//     if (Preferences::licenseAgreed) Preferences::LoginDay = today;
#pragma once
#include "engine/base/Settings.h"
#include "engine/render/ImageData.h"

#include <string>
#include <type_traits>

namespace game {

enum class ELoginType { None, Guest, Facebook, AppleId, WeChat };

enum class Flush { Now, Later }; // whether each change is written to the disk at once

template <class T, Flush flush = Flush::Now> class Preference {
public:
    constexpr Preference(const char* key, T fallback) : key(key), fallback(fallback) {}
    Preference(const Preference&) = delete;

    T Get() const {
        if constexpr (std::is_same_v<T, float>)
            return engine::Settings::GetFloat(key, fallback);
        else if constexpr (std::is_same_v<T, bool>)
            return engine::Settings::GetInt(key, fallback) > 0;
        else
            return T(engine::Settings::GetInt(key, int(fallback)));
    }
    operator T() const { return Get(); }
    void operator=(T value) const {
        if constexpr (std::is_same_v<T, float>)
            engine::Settings::SetFloat(key, value);
        else
            engine::Settings::SetInt(key, int(value));
        if (flush == Flush::Now) engine::Settings::Save();
    }

private:
    const char* key;
    T fallback;
};

class TextPreference {
public:
    constexpr explicit TextPreference(const char* key) : key(key) {}
    TextPreference(const TextPreference&) = delete;
    std::string Get() const { return engine::Settings::GetString(key); }
    operator std::string() const { return Get(); }
    void operator=(std::string_view value) const {
        Note(value);
        engine::Settings::Save();
    }
    void Note(std::string_view value) const {
        engine::Settings::SetString(key, value);
    } // saved with the next

private:
    const char* key;
};

namespace Preferences {

// Kept within 0..1.
struct VolumePreference : Preference<float> {
    using Preference::Preference;
    void operator=(float value) const;
};
inline constexpr VolumePreference musicVolume{"music_volume", 1}, soundVolume{"sound_volume", 1};
inline constexpr Preference<bool, Flush::Later> soundOn{"sound_on", true}, musicOn{"music_on", true};

// By the name that the texts have for it. At first the one that suits the device; an empty one is ignored.
struct LanguagePreference {
    std::string Get() const;
    operator std::string() const { return Get(); }
    void operator=(std::string_view language) const; // all texts follow at once
};
inline constexpr LanguagePreference defaultLanguage;

inline constexpr Preference<ELoginType> defaultLoginType{"login_type", ELoginType::None};
inline constexpr TextPreference lastServer{"last_server"}; // that the player has named, without its key
inline constexpr Preference<bool, Flush::Later> playsElsewhere{"plays_elsewhere",
                                                               false}; // there, the last time
inline constexpr Preference<bool, Flush::Later> licenseAgreed{"license_agree", false};
inline constexpr Preference<bool, Flush::Later> knowsTakeBack{"knows_take_back", false}; // of a throw
// Of the fun mode and the daily challenge that were begun last: nothing has been thrown yet.
using Unthrown = Preference<bool, Flush::Later>;
inline constexpr Unthrown isFunUnthrown{"fun_unthrown", false},
    isChallengeUnthrown{"challenge_unthrown", false};
inline constexpr TextPreference assetVersion{"asset_version"}; // of the game that has checked the downloads
inline constexpr Preference<int> packageDayIndex{"package_popup_day", 0};
inline constexpr Preference<int> packagePopupCount{"package_popup_count", 0};
inline constexpr int kCharacters = 4;      // that there are pictures of
int characterId(std::vector<int> choices); // the player's: drawn when first asked for, then kept

inline constexpr Preference<bool> pushAuthorization{"push_authorization", false};
inline constexpr TextPreference pushNotificationToken{"push_notification_token"};
inline constexpr TextPreference pushUserId{"push_notification_user_id"};

inline constexpr Preference<int> LoginDay{"login_day_count", 0}; // as the server counts
inline constexpr Preference<int> ActiviteAdCount{"first_activite_ad_count", 0};
inline constexpr Preference<int> ActiviteAdCount03{"activite_ad_count_03", 0};
inline constexpr Preference<int> ActiviteAdCount09{"activite_ad_count_09", 0};
inline constexpr Preference<int> ActiviteAdCount20{"activite_ad_count_20", 0};
inline constexpr Preference<int> MainLadderCount{"main_ladder_count", 0}; // played today
inline constexpr Preference<int> TournamentCount{"tournament_count", 0};
inline constexpr Preference<int> FunCount{"fun_count", 0};
void ResetMatchCountAndAdCount();

// The player's Facebook name and picture, in a file of their own.
inline std::string facebookId, facebookName;
inline engine::ImageData avatarTexture;
void CacheFacebookInfo(const std::string& id, const std::string& name, const engine::ImageData& avatar);
bool LoadLocalFacebookInfo(); // into the three above; false when there is nothing to read

}

}
