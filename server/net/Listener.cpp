#include "server/net/Listener.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/net/Door.h"
#include "server/net/OwnAddress.h"

namespace game::server {

Listener::Listener(ServerWorld world, const ListenerOptions& options)
    : door(std::make_unique<Door>(std::move(world), options)) {}

Listener::~Listener() = default;

int Listener::Port() const { return door->acceptor.local_endpoint().port(); }

std::string Listener::Address() const {
    if (!door->tls) return engine::Concat("http://127.0.0.1:", Port());
    return engine::Concat("https://", AddressForOthers(), ':', Port(), '#', door->servers.store.keyPin);
}

void Listener::Run() {
    while (!door->io.stopped()) engine::RunGuarded("listener", [this] { door->io.run(); });
}
void Listener::Stop() { door->io.stop(); }

}
