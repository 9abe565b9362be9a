// Times, versions, digests and queries, as the whole game writes and reads them.
#pragma once
#include "engine/base/Archive.h"
#include "engine/math/Vectors.h"
#include "engine/scene/Async.h"

#include <ctime>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace game::Util {

// ---- digests, in hexadecimal; empty when the file doesn't exist
std::string Md5Hash(std::string_view text); // upper case, unlike the others
std::string Md5HashFile(const std::filesystem::path& file);
std::string Sh1HashFile(const std::filesystem::path& file);

inline bool UnZip(const std::filesystem::path& file, const std::filesystem::path& folder,
                  const engine::UnzipOptions& options = {}) {
    return engine::Unzip(file, folder, options);
}

// ---- queries: "?a=1&b" has a = "1" and b without a value; names in any case, the last of a name counts
struct IgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};
using Query = std::map<std::string, std::optional<std::string>, IgnoringCase>;
Query GetQueryString(std::string_view query, bool isEncoded);
// Without an encoding: UTF-8, or GB2312 where it can't be that.
std::string MyUrlDeCode(std::string_view text, const char* encoding = nullptr);

// ---- clocks
std::tm UnixTimeStampToDateTime(std::int64_t seconds);   // local; now, if there is no such time
std::string GetUnixDateString(std::int64_t seconds);     // as the culture writes a short date and time
std::int64_t ConvertDateTimeToInt(const std::tm& clock); // what it shows, in seconds since 1970-01-01 00:00
std::int64_t GetCurrentTimeOffset();                     // the same of the local clock now

// ---- countdowns: at most two units, in the player's language ("2d3h"); empty for nothing left
std::string GetShortTimeString(std::int64_t seconds);
std::string SecondsToTimeString(float seconds); // rounded up
std::string SecondsToTimeString(int seconds);   // "1d 2h 3m 4s"

// ---- versions: "1.2.10" is newer than "1.2.9"; texts that are no versions are never newer
struct VersionNumber {
    int major = 0, minor = 0, revision = 0;
    auto operator<=>(const VersionNumber&) const = default;
};
std::optional<VersionNumber> GetVersionNumber(std::string_view version);
bool VersionCompareUpdate(std::string_view serverVersion, std::string_view gameVersion);

// ---- geometry
float GetDirectionDistance(engine::Vec3 a, engine::Vec3 b, engine::Vec3 direction); // of a before b
float GetNormalizeAngle360(float degrees);                                          // within [0, 360)

// Runs on the background thread; the caller waits for what it gives.
template <class F, class... Args> auto ExecuteInBackground(F task, Args... args) {
    return engine::InBackground(task, std::move(args)...);
}

}
