#include "common/rules/DeviceIds.h"

#include "engine/base/Digest.h"
#include "engine/base/Log.h"

namespace game {

namespace {
constexpr std::string_view kBegin = "device//"; // no key is written like this
}

std::string DeviceIdFor(std::string_view server, std::string_view keyDigest) {
    using namespace engine;
    return Concat(kBegin, ToBase64(Digest(DigestKind::Sha256, Concat(server, ' ', keyDigest))));
}

bool IsForOneServer(std::string_view deviceId) { return deviceId.starts_with(kBegin); }

}
