#include "server/net/Certificate.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>
#include <sys/stat.h>

namespace game::server {

namespace {

template <class T, auto free> using Owned = std::unique_ptr<T, decltype([](T* object) { free(object); })>;
using Key = Owned<EVP_PKEY, EVP_PKEY_free>;
using X509Certificate = Owned<X509, X509_free>;

std::string TextOf(BIO* memory) {
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    return {text, std::size_t(size)};
}

// What the file holds, or null.
template <class T, auto read> T ReadPem(const std::filesystem::path& file) {
    const std::string text = engine::ReadFile(file).value_or("");
    const Owned<BIO, BIO_free> memory(BIO_new_mem_buf(text.data(), int(text.size())));
    return T(read(memory.get(), nullptr, nullptr, nullptr));
}

void Make(const Certificate& at, EVP_PKEY* key) {
    using Memory = Owned<BIO, BIO_free>;
    const X509Certificate certificate(X509_new());
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -24 * 3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 20L * 365 * 24 * 3600);
    X509_set_pubkey(certificate.get(), key);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Lanecrest"),
                               -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    const Memory keyText(BIO_new(BIO_s_mem())), text(BIO_new(BIO_s_mem()));
    const bool isMade = X509_sign(certificate.get(), key, EVP_sha256()) &&
                        PEM_write_bio_PrivateKey(keyText.get(), key, nullptr, nullptr, 0, nullptr, nullptr) &&
                        PEM_write_bio_X509(text.get(), certificate.get());
    const mode_t before = umask(077); // nobody else may read the key
    const bool isWritten = isMade && engine::WriteFile(at.keyFile, TextOf(keyText.get())) &&
                           engine::WriteFile(at.file, TextOf(text.get()));
    umask(before);
    if (!isWritten) throw engine::Fault("The server's certificate can't be made");
}

std::string PinOf(EVP_PKEY* key) {
    unsigned char* bytes = nullptr;
    const int size = i2d_PUBKEY(key, &bytes);
    const std::string text(reinterpret_cast<char*>(bytes), std::size_t(std::max(size, 0)));
    OPENSSL_free(bytes);
    return "sha256//" + engine::ToBase64(engine::Digest(engine::DigestKind::Sha256, text));
}

}

Certificate CertificateIn(const std::filesystem::path& folder) {
    Certificate found{folder / "server.crt", folder / "server.key", {}};
    Key key = ReadPem<Key, PEM_read_bio_PrivateKey>(found.keyFile);
    const auto certificate = ReadPem<X509Certificate, PEM_read_bio_X509>(found.file);
    if (!key && std::filesystem::exists(found.keyFile))
        engine::LogError("The server's key is damaged: its address ends in a new one now");
    if (!key) key.reset(EVP_EC_gen("P-256"));
    if (!certificate || X509_check_private_key(certificate.get(), key.get()) != 1) Make(found, key.get());
    found.pin = PinOf(key.get());
    return found;
}

}
