/*
 * Gathers independent helpers for digests, query strings, version numbers and geometry. The
 * longest path is that of a query: GetQueryString cuts it into pairs, then sends each name and
 * value through MyUrlDeCode if they are encoded. Input that can't be used shows in the result, as
 * an empty digest or a missing version, and not as an exception of these functions.
 */
#include "game/core/util/Util.h"

#include "engine/base/Digest.h"
#include "engine/base/Text.h"

#include <strings.h>

namespace game::Util {

namespace {

// An empty string means that the file gave no digest.
std::string HexDigestOf(engine::DigestKind kind, const std::filesystem::path& file) {
    const auto digest = engine::DigestFile(kind, file);
    return digest ? engine::ToHex(*digest) : "";
}

}

// ---- digests

std::string Md5Hash(std::string_view text) {
    std::string hex = engine::ToHex(engine::Digest(engine::DigestKind::Md5, text));
    std::transform(hex.begin(), hex.end(), hex.begin(), ::toupper);
    return hex;
}
std::string Md5HashFile(const std::filesystem::path& file) {
    return HexDigestOf(engine::DigestKind::Md5, file);
}
std::string Sh1HashFile(const std::filesystem::path& file) {
    return HexDigestOf(engine::DigestKind::Sha1, file);
}

// ---- queries

bool IgnoringCase::operator()(std::string_view a, std::string_view b) const {
    // Compares only the length that both have, since a string_view need not end in a zero. On a
    // tie the shorter comes first: "ab" before "ABC".
    const int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
    return order == 0 ? a.size() < b.size() : order < 0;
}

std::string MyUrlDeCode(std::string_view text, const char* encoding) {
    const std::string bytes = engine::UrlDecode(text);
    // The guess needs the bytes after URL decoding, since percent signs and digits alone would
    // pass as UTF-8.
    if (!encoding) encoding = engine::IsUtf8(bytes) ? "UTF-8" : "GB2312";
    return engine::DecodeText(bytes, encoding);
}

Query GetQueryString(std::string_view query, bool isEncoded) {
    const auto decode = [&](std::string_view text) {
        return isEncoded ? MyUrlDeCode(text) : std::string(text);
    };
    Query pairs;
    // Splitting comes before decoding, so an encoded separator stays in its value: "a=1%262" gives
    // "1&2".
    for (const std::string& pair : engine::Split(engine::ReplaceAll(query, "?", ""), "&")) {
        if (pair.empty()) continue;
        // Only the first equals sign divides: "a=b=c" gives a the value "b=c". A bare "a" has no
        // value, while "a=" has an empty one.
        const std::size_t equals = pair.find('=');
        const std::string name = decode(pair.substr(0, equals));
        if (equals == pair.npos)
            pairs[name] = std::nullopt;
        else
            pairs[name] = decode(pair.substr(equals + 1));
    }
    return pairs;
}

// ---- versions

std::optional<VersionNumber> GetVersionNumber(std::string_view version) {
    const std::vector<std::string> parts = engine::Split(version, ".");
    if (parts.size() < 3) return std::nullopt;
    const auto major = engine::ParseNumber<int>(parts[0]), minor = engine::ParseNumber<int>(parts[1]),
               revision = engine::ParseNumber<int>(parts[2]);
    if (!major || !minor || !revision) return std::nullopt;
    return VersionNumber{*major, *minor, *revision};
}

bool VersionCompareUpdate(std::string_view serverVersion, std::string_view gameVersion) {
    const auto server = GetVersionNumber(serverVersion), game = GetVersionNumber(gameVersion);
    // A version that can't be read, on either side, means no update.
    return server && game && *server > *game;
}

// ---- geometry

float GetDirectionDistance(engine::Vec3 a, engine::Vec3 b, engine::Vec3 direction) {
    // Only the way of the direction counts, not its length. The distance has a sign: below 0 when
    // a lies behind b.
    return Dot(a - b, direction.Normalized());
}

float GetNormalizeAngle360(float degrees) {
    // fmod keeps the sign: -450 gives -90, and the next step makes it 270.
    float angle = std::fmod(degrees, 360.f);
    if (angle < 0) angle += 360;
    return angle < 360 ? angle : 0; // a tiny negative angle has become 360
}

}
