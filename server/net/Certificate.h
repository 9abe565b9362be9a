// A key with its certificate, made once for each folder. Nobody vouches for it: players get the digest of its
// key with the address, and verify that.
#pragma once
#include <filesystem>
#include <string>

namespace game::server {

struct Certificate {
    std::filesystem::path file, keyFile; // PEM
    std::string pin;                     // "sha256//…", as curl writes it
};

Certificate CertificateIn(const std::filesystem::path& folder); // throws a fault when it can't be made

}
