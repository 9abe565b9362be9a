// The certificate with which a server that others can reach proves who it is. Games verify the digest of its
// key, which they get with the server's address. The key stays the same as long as the database or the file
// with it is there.
#pragma once
#include <filesystem>
#include <string>

namespace game::server {

struct Store;

struct Certificate {
    std::filesystem::path file, keyFile; // PEM
    std::string keyPin;                  // "sha256//…", as curl writes it
};

// Makes or mends the files in this folder as needed. Throws when that fails.
Certificate CertificateIn(const std::filesystem::path& folder, Store& store);

}
