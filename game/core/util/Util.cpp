#include "game/core/util/Util.h"

#include "engine/base/Clock.h"
#include "engine/base/Culture.h"
#include "engine/base/Digest.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Async.h"
#include "game/core/util/LocalizeKey.h"

#include <strings.h>

namespace game::Util {

namespace {

std::string HashFile(engine::DigestKind kind, const std::filesystem::path& file) {
    auto digest = engine::DigestFile(kind, file);
    return digest ? engine::ToHex(*digest) : "";
}

struct TimeParts {
    std::int64_t days;
    int hours, minutes, seconds;
};
TimeParts SplitTime(std::int64_t seconds) {
    seconds = std::max<std::int64_t>(seconds, 0);
    return {seconds / 86400, int(seconds / 3600 % 24), int(seconds / 60 % 60), int(seconds % 60)};
}

}

std::string Md5Hash(std::string_view text) {
    std::string hex = engine::ToHex(engine::Digest(engine::DigestKind::Md5, text));
    std::transform(hex.begin(), hex.end(), hex.begin(), ::toupper);
    return hex;
}
std::string Md5HashFile(const std::filesystem::path& file) { return HashFile(engine::DigestKind::Md5, file); }
std::string Sh1HashFile(const std::filesystem::path& file) {
    return HashFile(engine::DigestKind::Sha1, file);
}

bool IgnoringCase::operator()(std::string_view a, std::string_view b) const {
    int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order ? order < 0 : a.size() < b.size();
}

std::string MyUrlDeCode(std::string_view text, const char* encoding) {
    std::string bytes = engine::UrlDecode(text);
    if (!encoding) encoding = engine::IsUtf8(bytes) ? "UTF-8" : "GB2312";
    return engine::DecodeText(bytes, encoding);
}

Query GetQueryString(std::string_view query, bool isEncoded) {
    auto decode = [&](std::string_view text) { return isEncoded ? MyUrlDeCode(text) : std::string(text); };
    Query pairs;
    for (const std::string& segment : engine::Split(engine::ReplaceAll(query, "?", ""), "&")) {
        if (segment.empty()) continue;
        std::size_t equals = segment.find('=');
        auto& value = pairs[decode(segment.substr(0, equals))];
        value = equals == segment.npos ? std::nullopt : std::optional(decode(segment.substr(equals + 1)));
    }
    return pairs;
}

std::tm UnixTimeStampToDateTime(std::int64_t seconds) {
    std::tm local{};
    std::time_t time = seconds;
    if (localtime_r(&time, &local)) return local;
    engine::LogError("Convert unix time stamp error ", seconds);
    time = engine::Clock::WallSeconds();
    return *localtime_r(&time, &local);
}

std::string GetUnixDateString(std::int64_t seconds) {
    return engine::Culture::DateAndTime(seconds, engine::Localization::LanguageCode());
}

std::int64_t ConvertDateTimeToInt(const std::tm& clock) {
    std::tm copy = clock;
    return timegm(&copy);
}

std::int64_t GetCurrentTimeOffset() {
    return ConvertDateTimeToInt(UnixTimeStampToDateTime(engine::Clock::WallSeconds()));
}

std::string GetShortTimeString(std::int64_t seconds) {
    TimeParts time = SplitTime(seconds);
    const std::pair<std::int64_t, const std::string&> units[] = {{time.days, LocalizeKey::day()},
                                                                 {time.hours, LocalizeKey::hour()},
                                                                 {time.minutes, LocalizeKey::minute()},
                                                                 {time.seconds, LocalizeKey::second()}};
    auto first = std::find_if(std::begin(units), std::end(units), [](auto& unit) { return unit.first > 0; });
    std::string text;
    for (auto unit = first; unit != std::end(units) && unit - first < 2; ++unit)
        if (unit->first > 0) text += std::to_string(unit->first) + unit->second;
    return text;
}

std::string SecondsToTimeString(float seconds) {
    return GetShortTimeString(std::int64_t(std::ceil(seconds)));
}

std::string SecondsToTimeString(int seconds) {
    TimeParts time = SplitTime(seconds);
    std::string text;
    if (time.days) text += engine::Concat(time.days, "d ");
    if (!text.empty() || time.hours) text += engine::Concat(time.hours, "h ");
    if (!text.empty() || time.minutes) text += engine::Concat(time.minutes, "m ");
    return text + engine::Concat(time.seconds, "s");
}

std::optional<VersionNumber> GetVersionNumber(std::string_view version) {
    std::vector<std::string> parts = engine::Split(version, ".");
    if (parts.size() < 3) return std::nullopt;
    auto major = engine::ParseNumber<int>(parts[0]), minor = engine::ParseNumber<int>(parts[1]),
         revision = engine::ParseNumber<int>(parts[2]);
    if (!major || !minor || !revision) return std::nullopt;
    return VersionNumber{*major, *minor, *revision};
}

bool VersionCompareUpdate(std::string_view serverVersion, std::string_view gameVersion) {
    auto server = GetVersionNumber(serverVersion), game = GetVersionNumber(gameVersion);
    return server && game && *server > *game;
}

float GetDirectionDistance(engine::Vec3 a, engine::Vec3 b, engine::Vec3 direction) {
    return Dot(a - b, direction.Normalized());
}

float GetNormalizeAngle360(float degrees) {
    float angle = std::fmod(degrees, 360.f);
    if (angle < 0) angle += 360;
    return angle < 360 ? angle : 0; // a tiny negative angle rounds up
}

}
