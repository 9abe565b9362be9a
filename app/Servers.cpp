#include "app/Servers.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "game/core/providers/PlayerKey.h"
#include "game/net/OwnServer.h"
#include "game/net/PastedAddress.h"
#include "game/net/Session.h"

using namespace game;

namespace {

// `pasted`: what LANECREST_SERVER holds. Players copy it from a terminal or a message.
void UseNamed(std::string_view pasted) {
    Session::server = AddressIn(pasted);
    Session::named = Session::server.empty() ? std::string(pasted) : Session::server;
    if (Session::server.empty()) engine::LogError("LANECREST_SERVER is no \"https://…\" address: ", pasted);
}

// How many seconds the clocks here are ahead of UTC at that time.
std::int64_t AheadOfUtc(std::int64_t at) {
    const std::time_t time = at;
    std::tm local{};
    return localtime_r(&time, &local) ? local.tm_gmtoff : 0;
}

// Developers switch on by such variables what a desktop lacks.
bool IsSet(const char* variable) { return std::getenv(variable) != nullptr; }

server::ServerWorld OwnWorld() {
    return {.folder = engine::Assets::WritableFolder() / "server",
            .package = engine::Assets::PackageFolder(),
            .aheadOfUtc = AheadOfUtc,
            .trustsOutsideIds =
                IsSet("LANECREST_SOCIAL") || IsSet("LANECREST_STORE") || IsSet("LANECREST_VIDEOS"),
            .hasStore = [has = IsSet("LANECREST_STORE")] { return has; }};
}

using ServerTrouble = server::LocalServer::Trouble;

// The game doesn't know the server's code, so it has names of its own for what players read.
OwnServer::Trouble InGame(const ServerTrouble& trouble) {
    using OwnServer::Trouble;
    switch (trouble.kind) {
    case ServerTrouble::InUse:
        return Trouble::InUse;
    case ServerTrouble::NoLocks:
        return Trouble::NoLocks;
    case ServerTrouble::Unreadable:
        return Trouble::Unreadable;
    case ServerTrouble::Damaged:
        return Trouble::Package;
    case ServerTrouble::Other:
        break;
    }
    return Trouble::Other;
}

// The server's thread calls it. Without an address, the server couldn't be started.
void TellGame(const std::string& address, const ServerTrouble& trouble) {
    engine::MainThread::Post([address, trouble] {
        const bool isThere = !address.empty();
        OwnServer::trouble = isThere ? OwnServer::Trouble::None : InGame(trouble);
        OwnServer::unreadable = trouble.file;
        if (isThere) Session::server = address;
    });
}

}

Servers::Servers() {
    SysInfo::LookForProgress(); // before a server makes the folder for it, even for new players
    const char* named = std::getenv("LANECREST_SERVER");
    if (const std::string_view address = engine::Trim(named ? named : ""); !address.empty()) {
        UseNamed(address);
        return;
    }
    own.emplace(OwnWorld(), TellGame);
    OwnServer::isUsed = true;
    OwnServer::lacksRoom = server::Database::LacksRoom;
    Session::findServer = [this] { own->Find(); };
    own->Find();
}

Servers::~Servers() {
    Session::findServer = [] {};
}
