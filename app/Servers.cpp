#include "app/Servers.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "game/core/providers/SysInfo.h"
#include "game/net/OwnServer.h"
#include "game/net/PastedAddress.h"
#include "game/net/Session.h"

namespace Session = game::Session;

namespace {

void UseNamed(std::string_view pasted) {
    Session::server = game::AddressIn(pasted);
    Session::named = Session::server.empty() ? std::string(pasted) : Session::server;
    if (Session::server.empty()) engine::LogError("LANECREST_SERVER is no \"https://…\" address: ", pasted);
}

std::int64_t AheadOfUtc(std::int64_t at) {
    const std::time_t time = at;
    std::tm local{};
    return localtime_r(&time, &local) ? local.tm_gmtoff : 0;
}

}

Servers::Servers() {
    game::SysInfo::LookForProgress();
    const char* named = std::getenv("LANECREST_SERVER");
    if (const std::string_view address = engine::Trim(named ? named : ""); !address.empty()) {
        UseNamed(address);
        return;
    }
    own.emplace(game::server::ServerWorld{.folder = engine::Assets::WritableFolder() / "server",
                                          .package = engine::Assets::PackageFolder(),
                                          .aheadOfUtc = AheadOfUtc,
                                          .trustsOutsideIds = std::getenv("LANECREST_SOCIAL") ||
                                                              std::getenv("LANECREST_STORE") ||
                                                              std::getenv("LANECREST_VIDEOS"),
                                          .hasStore = [has = std::getenv("LANECREST_STORE") !=
                                                             nullptr] { return has; }},
                [](const std::string& address, const game::server::LocalServer::Trouble& met) {
                    engine::MainThread::Post([address, met] {
                        using game::OwnServer::Trouble;
                        game::OwnServer::trouble = !address.empty()          ? Trouble::None
                                                   : met.isInUse             ? Trouble::InUse
                                                   : met.hasNoLocks          ? Trouble::NoLocks
                                                   : !met.unreadable.empty() ? Trouble::Unreadable
                                                   : met.isDamaged           ? Trouble::Package
                                                                             : Trouble::Other;
                        game::OwnServer::unreadable = met.unreadable;
                        if (!address.empty()) Session::server = address;
                    });
                });
    game::OwnServer::isUsed = true;
    game::OwnServer::lacksRoom = game::server::Database::LacksRoom;
    Session::findServer = [this] { own->Find(); };
    own->Find();
}

Servers::~Servers() {
    Session::findServer = [] {};
}
