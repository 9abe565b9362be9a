#include "server/net/Certificate.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/store/Visit.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

namespace game::server {

namespace {

// Objects of the TLS library, with its functions to free them. New ones are only null without memory.
template <class T, auto free> using Owned = std::unique_ptr<T, decltype([](T* object) { free(object); })>;
using Key = Owned<EVP_PKEY, EVP_PKEY_free>;
using X509Certificate = Owned<X509, X509_free>;

std::string TextOf(BIO* memory) {
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    return {text, std::size_t(size)};
}

// Null when the text is no such object in the PEM format.
template <class T, auto read> T FromPem(const std::string& text) {
    const Owned<BIO, BIO_free> memory(BIO_new_mem_buf(text.data(), int(text.size())));
    return T(read(memory.get(), nullptr, nullptr, nullptr));
}
Key KeyOf(const std::string& text) { return FromPem<Key, PEM_read_bio_PrivateKey>(text); }

// Players who know the server by this key find their accounts by it. So it is kept with the accounts.
struct ServerKey {
    static constexpr const char* kTopic = "server key";
    std::string pem;
    FIELDS(pem)
};

std::string NewKey() {
    const Key key(EVP_EC_gen("P-256"));
    const Owned<BIO, BIO_free> text(BIO_new(BIO_s_mem()));
    if (!key || !PEM_write_bio_PrivateKey(text.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr))
        throw engine::Fault("The server's key can't be made");
    return TextOf(text.get());
}

std::string NewCertificate(EVP_PKEY* key) {
    constexpr long kDaySeconds = 24 * 3600;
    const X509Certificate certificate(X509_new());
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -kDaySeconds); // other clocks may be behind
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 20 * 365 * kDaySeconds);
    X509_set_pubkey(certificate.get(), key);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Lanecrest"),
                               -1, -1, 0);
    X509_set_issuer_name(certificate.get(), name);
    const Owned<BIO, BIO_free> text(BIO_new(BIO_s_mem()));
    if (!X509_sign(certificate.get(), key, EVP_sha256()) ||
        !PEM_write_bio_X509(text.get(), certificate.get()))
        throw engine::Fault("The server's certificate can't be made");
    return TextOf(text.get());
}

void Write(const std::filesystem::path& file, const std::string& pem) {
    if (!engine::WriteSecretFile(file, pem))
        throw engine::Fault(engine::Concat(file.string(), " can't be written"));
}

// The digest of the key, as it stands in the server's address.
std::string PinOf(EVP_PKEY* key) {
    unsigned char* bytes = nullptr;
    const int size = i2d_PUBKEY(key, &bytes);
    if (size <= 0) throw engine::Fault("The server's key can't be encoded");
    const std::string text(reinterpret_cast<char*>(bytes), std::size_t(size));
    OPENSSL_free(bytes);
    return "sha256//" + engine::ToBase64(engine::Digest(engine::DigestKind::Sha256, text));
}

// The key in the database, or else that of the file, or else a new one. The database has it from then on.
std::string KeepKey(Store& store, const std::string& inFile) {
    OwnVisit visit(store);
    std::string& pem = visit.Of<ServerKey>(0).pem;
    if (!KeyOf(pem)) pem = inFile;
    if (!KeyOf(pem)) pem = NewKey();
    visit.Commit();
    return pem;
}

// Somebody has put a key of their own there. Throws if it can't be kept, since another takes its place.
void PutAside(const Certificate& files) {
    engine::LogWarning(files.keyFile.string(), " isn't the key of these accounts: it's put aside");
    for (const auto& file : {files.file, files.keyFile})
        if (std::filesystem::exists(file)) std::filesystem::rename(file, file.string() + ".unused");
}

bool IsOfKey(const std::string& certificatePem, EVP_PKEY* key) {
    const auto certificate = FromPem<X509Certificate, PEM_read_bio_X509>(certificatePem);
    return certificate && X509_check_private_key(certificate.get(), key) == 1;
}

}

Certificate CertificateIn(const std::filesystem::path& folder, Store& store) {
    Certificate found{.file = folder / "server.crt", .keyFile = folder / "server.key", .keyPin = {}};
    std::error_code fault;
    const std::string inFile = engine::ReadSavedFile(found.keyFile, fault).value_or("");
    if (fault) throw engine::Fault(engine::Concat(found.keyFile.string(), ": ", fault.message()));

    const std::string pem = KeepKey(store, inFile);
    const Key key = KeyOf(pem);
    if (inFile != pem) {
        if (KeyOf(inFile)) PutAside(found);
        Write(found.keyFile, pem);
    }
    if (!IsOfKey(engine::ReadFile(found.file).value_or(""), key.get()))
        Write(found.file, NewCertificate(key.get()));
    found.keyPin = PinOf(key.get());
    return found;
}

}
