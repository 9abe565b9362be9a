/*
 * Hashes both digests with a space between them, so the same pair gives the same id.
 */
#include "common/rules/DeviceIds.h"

#include "engine/base/Digest.h"
#include "engine/base/Log.h"

namespace game {

std::string DeviceIdFor(std::string_view server, std::string_view keyDigest) {
    using namespace engine;
    return Concat("device//", ToBase64(Digest(DigestKind::Sha256, Concat(server, ' ', keyDigest))));
}

}
