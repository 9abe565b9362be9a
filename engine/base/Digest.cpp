#include "engine/base/Digest.h"

#include "engine/base/Guard.h"

#include <fstream>
#include <openssl/evp.h>

namespace engine {

static void Check(int result) {
    if (result != 1) throw Fault("the digest is not available");
}

Digester::Digester(DigestKind kind) : context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    const EVP_MD* type = kind == DigestKind::Md5    ? EVP_md5()
                         : kind == DigestKind::Sha1 ? EVP_sha1()
                                                    : EVP_sha256();
    Check(EVP_DigestInit_ex(context.get(), type, nullptr));
}

void Digester::Add(std::string_view data) {
    Check(EVP_DigestUpdate(context.get(), data.data(), data.size()));
}

std::string Digester::Finish() {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    Check(EVP_DigestFinal_ex(context.get(), bytes, &size));
    return {bytes, bytes + size};
}

std::string Digest(DigestKind kind, std::string_view data) {
    Digester digester(kind);
    digester.Add(data);
    return digester.Finish();
}

std::optional<std::string> DigestFile(DigestKind kind, const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    Digester digester(kind);
    std::vector<char> buffer(1 << 16);
    while (in) {
        in.read(buffer.data(), std::streamsize(buffer.size()));
        digester.Add({buffer.data(), std::size_t(in.gcount())});
    }
    if (!in.eof()) return std::nullopt;
    return digester.Finish();
}

std::string ToHex(std::string_view bytes) {
    std::string out;
    out.reserve(bytes.size() * 2);
    for (unsigned char byte : bytes) {
        out += "0123456789abcdef"[byte >> 4];
        out += "0123456789abcdef"[byte & 15];
    }
    return out;
}

std::string ToBase64(std::string_view bytes) {
    std::string out((bytes.size() + 2) / 3 * 4 + 1, '\0');
    int size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(out.data()),
                               reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
    out.resize(std::size_t(size));
    return out;
}

std::optional<std::string> FromBase64(std::string_view text) {
    auto valueOf = [](char c) {
        if (c >= 'A' && c <= 'Z') return c - 'A';
        if (c >= 'a' && c <= 'z') return c - 'a' + 26;
        if (c >= '0' && c <= '9') return c - '0' + 52;
        return c == '+' ? 62 : c == '/' ? 63 : -1;
    };
    if (text.size() % 4) return std::nullopt;
    while (text.ends_with('=') && text.size() % 4 != 2) text.remove_suffix(1);
    std::string out;
    out.reserve(text.size() / 4 * 3 + 2);
    std::uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        int value = valueOf(c);
        if (value < 0) return std::nullopt;
        bits = bits << 6 | std::uint32_t(value);
        count += 6;
        if (count >= 8) out += char(bits >> (count -= 8));
    }
    return out;
}

}
