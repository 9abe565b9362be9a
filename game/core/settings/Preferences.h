// What this device remembers between runs. Each setting reads and writes like a variable:
//
//     if (Preferences::licenseAgreed) Preferences::LoginDay = today;
#pragma once
#include "engine/base/Settings.h"
#include "engine/render/ImageData.h"

#include <string>
#include <type_traits>

namespace game {

enum class ELoginType { None, Guest, Facebook, AppleId, WeChat };

enum class Flush { Now, Later }; // changes reach the disk at once, or in some seconds, which mostly is enough

// A number, a switch or an enum, under its key in engine::Settings. The object itself never changes.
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
    // As =, but the change reaches the disk only when the settings are saved next.
    void Note(std::string_view value) const { engine::Settings::SetString(key, value); }

private:
    const char* key;
};

namespace Preferences {

struct VolumePreference : Preference<float> { // never outside 0..1
    using Preference::Preference;
    void operator=(float value) const;
};
inline constexpr VolumePreference musicVolume{"music_volume", 1}, soundVolume{"sound_volume", 1};
// Unused: what is switched off has the volume 0.
inline constexpr Preference<bool, Flush::Later> soundOn{"sound_on", true}, musicOn{"music_on", true};

// The language of all texts, by the name that they have for it. As long as the player hasn't chosen one,
// reading it chooses the one that suits the device.
struct LanguagePreference {
    std::string Get() const;
    operator std::string() const { return Get(); }
    void operator=(std::string_view language) const; // all texts follow at once; an empty one is ignored
};
inline constexpr LanguagePreference defaultLanguage;

inline constexpr Preference<ELoginType> defaultLoginType{"login_type", ELoginType::None};
// The address, without its key, of the server that the player has last named, and whether they have played
// there since they last played on their own.
inline constexpr TextPreference lastServer{"last_server"};
inline constexpr Preference<bool, Flush::Later> playsElsewhere{"plays_elsewhere", false};
inline constexpr Preference<bool, Flush::Later> licenseAgreed{"license_agree", false};
// Whether the player has read how to take back a throw.
inline constexpr Preference<bool, Flush::Later> knowsTakeBack{"knows_take_back", false};
// Whether nothing has been thrown yet in the fun mode, or the daily challenge, that was begun last: then the
// server gives the try back.
using Unthrown = Preference<bool, Flush::Later>;
inline constexpr Unthrown isFunUnthrown{"fun_unthrown", false};
inline constexpr Unthrown isChallengeUnthrown{"challenge_unthrown", false};
inline constexpr TextPreference assetVersion{"asset_version"}; // of the game that fetched servers' files
inline constexpr Preference<int> packageDayIndex{"package_popup_day", 0};
inline constexpr Preference<int> packagePopupCount{"package_popup_count", 0};

// The figure that stands for the player, out of `choices`. It is drawn when first asked for, and then stays.
int characterId(std::vector<int> choices);
inline constexpr int kCharacters = 4; // there are pictures of 0 to 3

inline constexpr Preference<bool> pushAuthorization{"push_authorization", false};
inline constexpr TextPreference pushNotificationToken{"push_notification_token"};
inline constexpr TextPreference pushUserId{"push_notification_user_id"};

inline constexpr Preference<int> LoginDay{"login_day_count", 0}; // the last day's number, by the server
// Videos watched on the player's first day, and whether AdjustHelper has told of the third, ninth and 20th.
inline constexpr Preference<int> ActiviteAdCount{"first_activite_ad_count", 0};
inline constexpr Preference<bool> ActiviteAdCount03{"activite_ad_count_03", false};
inline constexpr Preference<bool> ActiviteAdCount09{"activite_ad_count_09", false};
inline constexpr Preference<bool> ActiviteAdCount20{"activite_ad_count_20", false};
// Plays of today.
inline constexpr Preference<int> MainLadderCount{"main_ladder_count", 0};
inline constexpr Preference<int> TournamentCount{"tournament_count", 0};
inline constexpr Preference<int> FunCount{"fun_count", 0};
void ResetMatchCountAndAdCount(); // these three and the four above, as a new day begins

// The player's Facebook name and picture, as LoadLocalFacebookInfo has read them from a file of their own.
inline std::string facebookId, facebookName;
inline engine::ImageData avatarTexture;
void CacheFacebookInfo(const std::string& id, const std::string& name, const engine::ImageData& avatar);
bool LoadLocalFacebookInfo(); // false when the file is missing or damaged

}

}
