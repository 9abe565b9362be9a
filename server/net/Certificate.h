// A self-signed certificate and its key. Clients get the digest of the key with the server's address, and
// verify that. It stays the same as long as the database or the file with the key does.
#pragma once
#include <filesystem>
#include <string>

namespace game::server {

struct Store;

struct Certificate {
    std::filesystem::path file, keyFile; // PEM
    std::string keyPin;                  // "sha256//…", as curl writes it
};

// Throws when it can't be made or kept. The folder's files come back when they are damaged or missing.
Certificate CertificateIn(const std::filesystem::path& folder, Store& store);

}
