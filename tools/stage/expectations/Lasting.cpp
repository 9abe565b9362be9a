/*
 * Boils the state that outlasts windows down to one string, so that two ways through the game can
 * be compared as plain text. SupposedOutcome carries that string out of a supposed run, behind
 * what was seen there.
 */
#include "tools/stage/expectations/Lasting.h"

#include "engine/base/Log.h"
#include "engine/platform/Program.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/settings/Preferences.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"

using namespace engine;
using namespace game;

std::string Lasting() {
    const AudioManager& audio = AudioManager::Instance();
    StageServers* servers = StageServers::Running();
    return Concat(servers ? servers->Kept() : "", "sound ", audio.IsSoundOn(), "\nmusic ", audio.IsMusicOn(),
                  "\nlanguage ", Preferences::defaultLanguage.Get(), "\nsigns in by ",
                  int(Preferences::defaultLoginType.Get()), IsProgramQuitting() ? "\nthe game ends" : "");
}

std::optional<Outcome> SupposedOutcome(const std::function<std::optional<std::string>()>& act) {
    const std::string told = Suppose([&] { // which only brings back one text
        const std::optional<std::string> seen = act();
        // Lasting() is read after act(), still inside the supposition. The first line break ends
        // `seen`, so a second line in it would slip into `lasting`.
        return seen ? *seen + '\n' + Lasting() : "";
    });
    const std::size_t end = told.find('\n');
    if (end == std::string::npos) return {};
    return Outcome{told.substr(0, end), told.substr(end + 1)};
}

std::string Difference(const std::string& one, const std::string& other) {
    constexpr std::size_t kBefore = 30, kLength = 80; // characters
    // If one text begins the other, this is the shorter length, so substr stays in range for both.
    const auto at = std::size_t(std::ranges::mismatch(one, other).in1 - one.begin());
    const std::size_t from = at - std::min(at, kBefore);
    return Concat(one.substr(from, kLength), " or ", other.substr(from, kLength));
}
