#include "server/store/Luck.h"

#include "engine/base/Guard.h"

#include <openssl/rand.h>

namespace game::server {

Luck::Luck(std::optional<std::uint64_t> seed) {
    if (seed) fixed.emplace(*seed);
}

Luck::result_type Luck::operator()() {
    if (fixed) return (*fixed)();
    result_type drawn = 0;
    if (RAND_bytes(reinterpret_cast<unsigned char*>(&drawn), sizeof drawn) != 1)
        throw engine::Fault("There are no random numbers");
    return drawn;
}

}
