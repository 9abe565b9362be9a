// Digests of texts and files, and bytes written as text.
#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };

// Digests are given as bytes; ToHex makes them readable.
std::string Digest(DigestKind kind, std::string_view data);
// Nothing when the file can't be read.
std::optional<std::string> DigestFile(DigestKind kind, const std::filesystem::path& file);

// For data that comes in parts.
class Digester {
public:
    explicit Digester(DigestKind kind);
    void Add(std::string_view data);
    std::string Finish(); // once, after the last part

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context;
};

std::string ToHex(std::string_view bytes); // lower case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing: not standard padded Base64

}
