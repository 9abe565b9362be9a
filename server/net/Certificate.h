// A self-signed certificate and its key, made once for each folder, and again when they are damaged. Clients
// get the digest of the key with the server's address, and verify that.
#pragma once
#include <filesystem>
#include <string>

namespace game::server {

struct Certificate {
    std::filesystem::path file, keyFile; // PEM
    std::string pin;                     // "sha256//…", as curl writes it
};

Certificate CertificateIn(const std::filesystem::path& folder); // throws when it can't be made

}
