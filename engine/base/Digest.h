// Digests of texts and files, and bytes written as text.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };

// Digests are given as bytes; ToHex makes them readable.
std::string Digest(DigestKind kind, std::string_view data);
// Nothing when the file can't be read.
std::optional<std::string> DigestFile(DigestKind kind, const std::filesystem::path& file);

std::string ToHex(std::string_view bytes); // lower case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing: not standard padded Base64

}
