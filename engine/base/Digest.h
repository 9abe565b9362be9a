// Digests, and bytes written as text.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };

std::string Digest(DigestKind kind, std::string_view data); // as bytes
std::optional<std::string> DigestFile(DigestKind kind,
                                      const std::filesystem::path& file); // nothing: unreadable

std::string ToHex(std::string_view bytes); // lower case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing: not standard padded Base64

}
