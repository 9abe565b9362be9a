#include "server/net/Certificate.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"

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

void Make(const Certificate& at) {
    using Memory = Owned<BIO, BIO_free>;
    const Key key(EVP_EC_gen("P-256"));
    const X509Certificate certificate(X509_new());
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -24 * 3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 20L * 365 * 24 * 3600);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Lanecrest"),
                               -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    const Memory keyText(BIO_new(BIO_s_mem())), text(BIO_new(BIO_s_mem()));
    const bool isMade =
        X509_sign(certificate.get(), key.get(), EVP_sha256()) &&
        PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) &&
        PEM_write_bio_X509(text.get(), certificate.get());
    const mode_t before = umask(077); // nobody else may read the key
    const bool isWritten = isMade && engine::WriteFile(at.keyFile, TextOf(keyText.get())) &&
                           engine::WriteFile(at.file, TextOf(text.get()));
    umask(before);
    if (!isWritten) throw engine::Fault("The server's certificate can't be made");
}

std::string PinOf(const std::filesystem::path& file) {
    const std::string text = engine::ReadFile(file).value_or("");
    const Owned<BIO, BIO_free> memory(BIO_new_mem_buf(text.data(), int(text.size())));
    const X509Certificate certificate(PEM_read_bio_X509(memory.get(), nullptr, nullptr, nullptr));
    if (!certificate) throw engine::Fault("The server's certificate can't be read: " + file.string());
    unsigned char* bytes = nullptr;
    const int size = i2d_X509_PUBKEY(X509_get_X509_PUBKEY(certificate.get()), &bytes);
    const std::string key(reinterpret_cast<char*>(bytes), std::size_t(std::max(size, 0)));
    OPENSSL_free(bytes);
    return "sha256//" + engine::ToBase64(engine::Digest(engine::DigestKind::Sha256, key));
}

}

Certificate CertificateIn(const std::filesystem::path& folder) {
    Certificate found{folder / "server.crt", folder / "server.key", {}};
    if (!std::filesystem::exists(found.file) || !std::filesystem::exists(found.keyFile)) Make(found);
    found.pin = PinOf(found.file);
    return found;
}

}
