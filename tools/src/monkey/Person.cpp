/*
 * Draws a player's circumstances from a seed and begins the game accordingly. Trusted is needed
 * first, when the servers are made; Start then sets the global switches and settings that the game
 * reads, and only after them starts the servers' player.
 */
#include "tools/src/monkey/Person.h"

#include "engine/base/Log.h"
#include "game/core/settings/Preferences.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/net/OwnServer.h"

#include <random>

using namespace engine;
using namespace game;

Person Person::Of(unsigned seed) {
    constexpr Offscreen::Size kWindows[] = {{360, 640}, {360, 640}, {360, 640},
                                            {360, 800}, {480, 640}, {800, 450}};
    // Each draw moves the generator on, so adding or reordering one changes who a seed stands for.
    // A new person skips the draw for `isGuided`, which leaves about 4 in 15 guided.
    std::mt19937 random(seed);
    const auto oneOf = [&](unsigned count) { return random() % count == 0; };
    Person person{.window = kWindows[random() % std::size(kWindows)]};
    if (oneOf(3)) person.language = "Chinese";
    person.hasVideos = oneOf(5);
    person.hasStore = oneOf(5);
    person.isNew = oneOf(5);
    person.isGuided = !person.isNew && oneOf(3);
    person.isVisitor = oneOf(4);
    return person;
}

std::string Person::Told() const {
    std::string told = Concat(language, ", ", window.width, 'x', window.height);
    if (isNew) told += ", new";
    if (isGuided) told += ", guided";
    if (isVisitor) told += ", on a friend's server";
    if (hasVideos) told += ", with videos";
    if (hasStore) told += ", with a store";
    return told;
}

StageServers::Outside Person::Trusted() const {
    return hasStore || hasVideos ? StageServers::Outside::Everybody : StageServers::Outside::Nobody;
}

void Person::Start(StageServers& servers) const {
    constexpr int kMatchesUntilAllIsOpen = 8;
    OwnServer::isUsed = !isVisitor;
    if (hasVideos) TestVideos::Use("watched,refused,watched,cut,missing");
    if (hasStore) TestStore::Use("paid,refused,cancelled,late,pending");
    // A new player is handed the language directly; a known guest gets it through the saved
    // settings, which must be written before the start.
    if (isNew) return servers.StartAsNewPlayer(language);
    Preferences::defaultLanguage = language;
    Settings::Save(); // the game reads them anew
    const ETutorialType lastGuide = isGuided ? ETutorialType::OpenCard : ETutorialType::BallChange;
    servers.StartAsKnownGuest(kMatchesUntilAllIsOpen, lastGuide);
}
