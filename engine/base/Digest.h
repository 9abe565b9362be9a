// Digests, and bytes written as text.
#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace engine {

enum class DigestKind { Md5, Sha1, Sha256 };

std::string Digest(DigestKind kind, std::string_view data); // as bytes
std::optional<std::string> DigestFile(DigestKind kind,
                                      const std::filesystem::path& file); // nothing: unreadable

// For data that comes in parts.
class Digester {
public:
    explicit Digester(DigestKind kind);
    void Add(std::string_view data);
    std::string Finish(); // once

private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context;
};

std::string ToHex(std::string_view bytes); // lower case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // nothing: not standard padded Base64

}
