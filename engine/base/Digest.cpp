/*
 * Computes digests with OpenSSL's EVP functions, writes bytes as hexadecimal or Base64 and reads
 * Base64 back. Both digest functions take a Digester through the same order: construct it, add the
 * parts, finish once. A failing digest call ends in a Fault, while an unreadable file or malformed
 * Base64 gives an empty optional.
 */
#include "engine/base/Digest.h"

#include "engine/base/Guard.h"

#include <fstream>
#include <memory>
#include <openssl/evp.h>

namespace engine {

namespace {

void CheckDigest(int result) {
    if (result != 1) throw Fault("the digest is not available");
}

const EVP_MD* MethodOf(DigestKind kind) {
    switch (kind) {
    case DigestKind::Md5:
        return EVP_md5();
    case DigestKind::Sha1:
        return EVP_sha1();
    case DigestKind::Sha256:
        return EVP_sha256();
    }
    // Reached only by a value outside the enum, since each case returns.
    throw Fault("unknown kind of digest");
}

class Digester {
public:
    explicit Digester(DigestKind kind) {
        CheckDigest(EVP_DigestInit_ex(context.get(), MethodOf(kind), nullptr));
    }
    void Add(std::string_view data) {
        CheckDigest(EVP_DigestUpdate(context.get(), data.data(), data.size()));
    }
    std::string Finish() { // once, after the last part
        unsigned char bytes[EVP_MAX_MD_SIZE];
        unsigned size = 0;
        CheckDigest(EVP_DigestFinal_ex(context.get(), bytes, &size));
        // The buffer fits the longest digest, and `size` tells how much of it was filled: 16 bytes
        // for MD5, 32 for SHA-256.
        return {bytes, bytes + size};
    }

private:
    const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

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
        // The last read is mostly short and sets eof and fail together, so gcount tells how much
        // of the buffer is new.
        digester.Add({buffer.data(), std::size_t(in.gcount())});
    }
    // A file that didn't open skips the loop without eof and ends here too. An empty one reaches
    // eof and gets the digest of no bytes.
    if (!in.eof()) return std::nullopt;
    return digester.Finish();
}

std::string ToHex(std::string_view bytes) {
    constexpr const char* kDigits = "0123456789abcdef";
    std::string out;
    out.reserve(bytes.size() * 2);
    // Unsigned, since a negative char would give a negative index. 0xAF gives 10 and 15, so "af".
    for (unsigned char byte : bytes) {
        out += kDigits[byte >> 4];
        out += kDigits[byte & 15];
    }
    return out;
}

std::string ToBase64(std::string_view bytes) {
    // Four letters for each three bytes begun, and one more for the zero that EVP_EncodeBlock
    // appends: 4 bytes need 8 + 1. The resize drops that zero.
    std::string out((bytes.size() + 2) / 3 * 4 + 1, '\0');
    int size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(out.data()),
                               reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
    out.resize(std::size_t(size));
    return out;
}

static int ValueOfBase64(char letter) { // -1: none of them
    if (letter >= 'A' && letter <= 'Z') return letter - 'A';
    if (letter >= 'a' && letter <= 'z') return letter - 'a' + 26;
    if (letter >= '0' && letter <= '9') return letter - '0' + 52;
    if (letter == '+') return 62;
    return letter == '/' ? 63 : -1;
}

std::optional<std::string> FromBase64(std::string_view text) {
    if (text.size() % 4) return std::nullopt;
    while (text.ends_with('=') && text.size() % 4 != 2) text.remove_suffix(1); // at most two
    std::string out;
    out.reserve(text.size() / 4 * 3 + 2);
    std::uint32_t bits = 0; // the last ones; those that were written are shifted out at some time
    int waiting = 0;        // how many of them aren't written yet
    for (char letter : text) {
        const int value = ValueOfBase64(letter);
        if (value < 0) return std::nullopt;
        bits = bits << 6 | std::uint32_t(value);
        waiting += 6;
        if (waiting < 8) continue;
        // In "TWE=", T and W are 19 and 22: bits is 1238 with 12 waiting, and 1238 >> 4 is 77,
        // "M". E makes the 4 left 10, which gives "a"; the last 2 are never written.
        waiting -= 8;
        out += char(bits >> waiting);
    }
    return out;
}

}
