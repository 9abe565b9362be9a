#include "server/rules/ServerNews.h"

#include "common/records/ServerConfigRecords.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Identities.h"
#include "server/rules/Times.h"
#include "server/store/SetBack.h"

namespace game::server {

namespace {

// When `what` was noted for all players, see SetBack.h; nothing: never.
std::optional<std::int64_t> WhenNoted(const Visit& visit, const std::string& what) {
    return visit.store.database.Number("SELECT at FROM granted WHERE player = 0 AND what = ?", {what});
}

// The letter that tells players what they have lost because the database was damaged. Nothing a day later.
std::optional<Letter> LossOf(const Visit& visit) {
    const std::optional<std::int64_t> lostAt = WhenNoted(visit, kSetBack); // 0: the next step says when
    if (!lostAt) return {};
    if (*lostAt != 0 && visit.now > *lostAt + kDay) return {};
    if (WhenNoted(visit, kBegunAnew)) return Letter::BegunAnew;
    if (WhenNoted(visit, kBroughtBack)) return Letter::BroughtBack;
    return Letter::SetBack;
}
// Noted when somebody signs in on the device after a loss, and so has heard of it. The next loss deletes it.
std::string ToldOn(const Visit& visit, const std::string& deviceId) {
    return engine::Concat(kSetBack, ' ', DeviceIdentity(visit, deviceId));
}

std::string NewsOf(const Visit& visit, const ServerConfigRequest& request) {
    const std::string& news = visit.store.world.news;
    const std::optional<Letter> letter = LossOf(visit);
    if (!letter || WhenNoted(visit, ToldOn(visit, request.deviceId))) return news;
    const std::string& loss = ContentOf(visit, *letter, request.language);
    return news.empty() ? loss : engine::Concat(loss, "\n\n", news);
}

ServerMsg<ServerConfig> Config(Visit& visit, const ServerConfigRequest& request) {
    const ServerWorld& world = visit.store.world;
    const auto bulletin = [](const std::string& text) { return GameBulletin{"Lanecrest", text}; };
    ServerConfig config{.version = world.newestVersion.empty() ? request.version : world.newestVersion,
                        .pauseServer = !world.closedNotice.empty(),
                        .pauseServerBulletin = bulletin(world.closedNotice),
                        .gameBulletin = bulletin(NewsOf(visit, request)),
                        .country = request.country,
                        .knowsDeviceIds = true, // else games of version 1.0 refuse this server
                        .beginsAccount = !FindByIdentity(visit, DeviceIdentity(visit, request.deviceId))};
    for (Routes part : AllRoutes())
        for (const Route& route : part)
            if (std::string_view(route.key) != kConfigRoute)
                config.routeDict[route.key] = engine::Concat(visit.caller.address, kRouteFolder, route.key);
    return {.data = std::move(config)};
}

}

std::optional<Letter> HearOfLoss(Visit& visit, const std::string& deviceId) {
    const std::optional<Letter> loss = LossOf(visit);
    return loss && visit.GrantOnceToAnybody(ToldOn(visit, deviceId)) ? loss : std::nullopt;
}

static constexpr Route kNewsRoutes[] = {{kConfigRoute, Kind::Open, Follow<Config>}};
Routes NewsRoutes() { return kNewsRoutes; }

}
