// Small functions that several features use. Those about time are in Times.h.
#pragma once
#include "engine/base/Archive.h"
#include "engine/math/Vectors.h"
#include "engine/scene/Async.h"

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

// ---- queries of web addresses: "?a=1&b" has a = "1", and b without a value
struct IgnoringCase { // orders texts, with 'A' equal to 'a'
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};
using Query = std::map<std::string, std::optional<std::string>, IgnoringCase>;
// The last value of a name counts. Question marks are left out wherever they are.
Query GetQueryString(std::string_view query, bool isEncoded);
// Undoes "%41". Without an encoding, the bytes are taken for UTF-8 or, if they can't be that, for GB2312.
std::string MyUrlDeCode(std::string_view text, const char* encoding = nullptr);

// ---- versions: "1.2.10" is newer than "1.2.9"
struct VersionNumber {
    int major = 0, minor = 0, revision = 0;
    auto operator<=>(const VersionNumber&) const = default;
};
std::optional<VersionNumber> GetVersionNumber(std::string_view version); // nothing when the text is none
// Whether the server's version is newer. It isn't if one of the texts is no version.
bool VersionCompareUpdate(std::string_view serverVersion, std::string_view gameVersion);

// ---- geometry
// How much further than b the point a lies in this direction.
float GetDirectionDistance(engine::Vec3 a, engine::Vec3 b, engine::Vec3 direction);
float GetNormalizeAngle360(float degrees); // within [0, 360)

// Runs the task on the background thread. A coroutine gets its result by co_await.
template <class F, class... Args> auto ExecuteInBackground(F task, Args... args) {
    return engine::InBackground(task, std::move(args)...);
}

}
