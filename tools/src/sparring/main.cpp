// Measures sparring partners: what they hit, and how often players win against them. See --help.
#include "common/lane/ThrowUtil.h"
#include "common/rules/LadderPoints.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Text.h"
#include "server/core/Ask.h"
#include "server/rules/Belongings.h"
#include "server/rules/Judge.h"
#include "server/rules/Matches.h"
#include "server/sparring/SparringHall.h"
#include "server/sparring/SparringPartner.h"
#include "tools/src/sparring/Month.h"

#include <atomic>
#include <cstdio>
#include <thread>

using namespace game;
using namespace game::server;

namespace {

constexpr const char* kHelp =
    "usage: tools/sparring [--throws N | --matches N | --schemes N | --pace N | --month N | --judged N]\n"
    "Lets sparring partners of several ratings throw at all pin layouts, N times "
    "each (200), and prints how often\n"
    "they strike and clear the rest, and how their first balls miss. With "
    "--matches, players whose hands miss by "
    "so much in the mean play N ladder\n"
    "matches each, from the lowest rating up, and what is printed is how many of "
    "them they win and where they come\n"
    "to rest. With --schemes, some of them lose on purpose until their partners "
    "bowl badly, and then win: fails if that\n"
    "pays. With --pace, nobody throws: by the tables alone, it prints after "
    "how many matches, ten a day\n"
    "and N in all, each hall opens for players who win a given share of them, and "
    "how often they can't pay\n"
    "its fee. With --month, N such players live through thirty days of "
    "matches, gifts, cards, chests and better balls\n"
    "on the real server, and what is printed is what they have and still wish "
    "for: fails if somebody can't go on.\n"
    "With --judged, every ball is thrown N times by any gesture at the "
    "lanes of all leagues, and the server\n"
    "judges it: fails if an honest throw is refused.\n";

constexpr int kRack = (1 << kPinCount) - 1;

// ---- throws

// How often each of these came in a number of frames.
struct Frames {
    int strikes = 0, spares = 0;
    int pins = 0;                              // that fell by first balls
    int gutters = 0, singles = 0, corners = 0; // first balls that hit nothing, one pin, one of the outermost
    int pastHead = 0, splits = 0;              // first balls that hit some, but not the head pin; see IsSplit
    int missed = 0;                            // second balls that hit nothing
};

// Whether two pins stand side by side, with no room for a third between them.
bool AreNeighbours(int one, int other) {
    const auto place = [](int pin) { return GameUtil::GetPinPosition({}, {}, pin, 1); };
    return (place(one) - place(other)).Length() < 1.1f;
}

// Whether the head pin is down, and what is left stands apart: not all of it hangs together by neighbours.
bool IsSplit(int fallen) {
    constexpr int kHead = 1;
    const int standing = kRack & ~fallen;
    if ((fallen & kHead) == 0 || standing == 0) return false;
    int group = standing & -standing; // the first pin that stands, then all that hang together with it
    for (int before = 0; before != group;) {
        before = group;
        for (int one = 0; one < kPinCount; one++)
            for (int other = 0; other < kPinCount; other++)
                if (GameUtil::IsBitMasked(group, one) && GameUtil::IsBitMasked(standing, other) &&
                    AreNeighbours(one, other))
                    group |= 1 << other;
    }
    return group != standing;
}

Frames Throw(const ServerTables& tables, const Tuning& tuning, const PinLayoutData& layout, int rating,
             int count) {
    const EquipItem ball{.id = tables.Global().guideBall, .level = 1};
    MatchLane lane = LaneOf(tables, tables.GetAllData<EloData>()[0].id, layout.id);
    lane.pins = {.id = tables.Global().initPinId.at(0)};
    Frames frames;
    for (int i = 0; i < count; i++) {
        Bowler bowler(tables, tuning, Bowler::ErrorOf(rating), Luck(i));
        const auto fallen = [&](int standing) {
            return ThrowRecorder(bowler.Throw(bowler.Aim(ball, lane, standing), ball, lane, standing, 0))
                .Run()
                .pinStatus;
        };
        const int first = fallen(kRack);
        const int count = GameUtil::GetScore(first);
        constexpr int kCorners = 1 << 6 | 1 << 9;
        frames.pins += count;
        frames.gutters += count == 0;
        frames.singles += count == 1;
        frames.corners += count == 1 && (first & kCorners);
        frames.pastHead += count > 0 && (first & 1) == 0;
        frames.splits += IsSplit(first);
        if (first == kRack) {
            frames.strikes++;
            continue;
        }
        const int second = fallen(kRack & ~first);
        frames.missed += second == 0;
        frames.spares += (first | second) == kRack;
    }
    return frames;
}

void ThrowAtAll(int count) {
    const ServerTables tables(engine::Assets::PackageFolder());
    const Tuning tuning(engine::Assets::PackageFolder());
    constexpr int kRatings[] = {-1500, -1000, 0, 1000, 2000, 3000}; // below 0: of who is eased
    const auto& layouts = tables.GetAllData<PinLayoutData>();
    std::vector<std::array<Frames, std::size(kRatings)>> all(layouts.size());
    {
        std::vector<std::jthread> workers;
        for (std::size_t i = 0; i < layouts.size(); i++)
            workers.emplace_back([&, i] {
                for (std::size_t k = 0; k < std::size(kRatings); k++)
                    all[i][k] = Throw(tables, tuning, layouts[i], kRatings[k], count);
            });
    }
    std::printf("Strikes, spares of the rest, and pins of the first ball, by rating\nlayout");
    for (int rating : kRatings) std::printf("%18d", rating);
    for (std::size_t i = 0; i < layouts.size(); i++) {
        std::printf("\n%6d", layouts[i].id);
        for (const Frames& frames : all[i])
            std::printf("  %4d%% %4d%% %4.1f", 100 * frames.strikes / count,
                        100 * frames.spares / std::max(1, count - frames.strikes),
                        double(frames.pins) / count);
    }
    std::printf("\n\nFirst balls at the usual rack that hit nothing, one pin (a corner), pass the head pin, "
                "leave a split,\nand second balls that hit nothing\n");
    for (std::size_t k = 0; k < std::size(kRatings); k++) {
        const Frames& frames = all[0][k];
        const auto share = [&](int number) { return 100 * double(number) / count; };
        std::printf("%6d  %4.1f%%  %4.1f%% (%.1f%%)  %4.1f%%  %4.1f%%  %4.1f%%\n", kRatings[k],
                    share(frames.gutters), share(frames.singles), share(frames.corners),
                    share(frames.pastHead), share(frames.splits),
                    100. * frames.missed / std::max(1, count - frames.strikes));
    }
}

// ---- the judge

// How many throws are refused of every `step`th ball from `first` on: each thread has its own share of the
// balls.
int Judge(const ServerTables& tables, const Tuning& tuning, std::size_t first, std::size_t step, int count) {
    std::mt19937 random{unsigned(first)};
    Bowler bowler(tables, tuning, 0.1f, Luck(first));
    int refused = 0;
    const auto& balls = tables.GetAllData<EquipmentData>();
    const auto& leagues = tables.GetAllData<EloData>();
    for (std::size_t i = first; i < balls.size(); i += step) {
        const EquipmentData& row = balls[i];
        if (row.equipType != EquipType::Ball) continue;
        for (int k = 0; k < count; k++) {
            EquipItem ball = NewItem(row);
            ball.level += int(random() % unsigned(row.maxLevel - row.baseLevel + 1));
            for (int* gained : {&ball.speed, &ball.volume, &ball.weight}) *gained += int(random() % 8);
            const EloData& league = leagues[random() % leagues.size()];
            const auto& shapes = tables.Find<SceneConfigData>(league.sceneId)->pinShape;
            MatchLane lane = LaneOf(tables, league.id, shapes[random() % shapes.size()]);
            lane.pins = {.id = tables.Global().initPinId.at(0)};
            Gesture gesture{bowler.RandomBetween(-0.5f, 0.5f),
                            {bowler.RandomBetween(-1, 1), bowler.RandomBetween(0, 1)}};
            for (int standing = kRack, thrown = 0; thrown < 3 && standing; thrown++) {
                if (k % 2 || thrown) gesture = bowler.Aim(ball, lane, standing);
                const ThrowToRecord begun =
                    bowler.Throw(gesture, ball, lane, standing, bowler.RandomBetween(0, 15));
                const PlaybackData record = ThrowRecorder(begun).Run();
                const std::string text = engine::ToBase64(GameUtil::PackThrowData(record));
                const ToldThrow told{.thrown = begun.thrown,
                                     .from = begun.ballPosition,
                                     .releaseTime = begun.releaseTime,
                                     .finishTime = record.finishTime,
                                     .standing = standing,
                                     .pinStatus = record.pinStatus,
                                     .record = text};
                if (const char* fault = FindFault(told, tables, std::span(&ball, 1), lane)) {
                    std::fprintf(stderr, "Refused a throw of ball %d: %s\n", row.id, fault);
                    refused++;
                }
                standing &= ~record.pinStatus;
            }
        }
    }
    return refused;
}

bool JudgeAll(int count) {
    const ServerTables tables(engine::Assets::PackageFolder());
    const std::size_t threads = std::max(1u, std::thread::hardware_concurrency());
    std::atomic<int> refused = 0;
    {
        std::vector<std::jthread> workers;
        for (std::size_t i = 0; i < threads; i++)
            workers.emplace_back([&, i] { refused += Judge(tables, tables.tuning, i, threads, count); });
    }
    std::printf("Refused: %d\n", refused.load());
    return refused == 0;
}

// ---- matches

struct Career {
    std::int64_t coins = 0; // gained
    double seconds = 0;
    std::vector<int> ratings; // after each match
    std::vector<bool> won;
    std::vector<std::string> opponents;
};

// `error`: by how much the player's hand misses. `schemes`: loses on purpose until the partners bowl as
// badly as they ever do, and then wins.
Career Play(float error, int matches, bool schemes = false) {
    constexpr float kGutter = 1000;            // an error that hits nothing
    constexpr int kUsual = 6, kMostEased = 14; // defeats
    constexpr std::int64_t kRich = 1'000'000;  // for the fee of each match
    const engine::TempFolder folder;
    const Tuning tuning(engine::Assets::PackageFolder());
    double now = 1'900'000'000;
    std::vector<ResponseWrapper> heard;
    const SparringHall::Work atOnce = [](auto job, auto done) {
        job();
        done();
    };
    SparringHall hall(engine::Assets::PackageFolder(), atOnce);
    const auto hear = [&](ConnectionId, const std::string& frame) {
        heard.push_back(NetMsgHelper::Deserialize<ResponseWrapper>(frame).value());
    };
    Servers servers({.folder = folder.path,
                     .package = engine::Assets::PackageFolder(),
                     .now = [&] { return now; },
                     .seed = 1,
                     .durability = Durability::Crash},
                    hall.Among({.send = hear, .close = [](ConnectionId) {}}));
    const LoginResponse account =
        Ask<LoginResponse>(servers.game, "UserLogin", "", 1, LoginRequest{.deviceId = "player"}).data.value();
    const PlayerId player = servers.store.PlayerOf(account.token);
    servers.match.OnOpened(1, account.token);
    const auto send = [&](const RequestWrapper& request) {
        servers.match.OnReceived(1, engine::WriteJson(request));
    };

    Visit rich(servers.store, {player});
    rich.Mine<Wallet>().coin = kRich;
    rich.Save();
    Career career;
    const double begin = now;
    bool loses = schemes;
    for (int i = 0; i < matches; i++) {
        Visit visit(servers.store, {player});
        const int behind = BehindPartners(visit, player, 0);
        loses = schemes && (loses ? behind < kMostEased : behind <= kUsual);
        SparringPartner game(servers.store.tables, account,
                             Bowler(servers.store.tables, tuning, loses ? kGutter : error, Luck(i)),
                             {[&] { return now; }, send, atOnce});
        game.Search(0);
        while (!game.HasGone()) {
            now += 0.2;
            servers.match.Step();
            hall.Step(servers);
            for (const ResponseWrapper& frame : std::exchange(heard, {})) game.OnFrame(frame);
            game.Step();
        }
        career.opponents.push_back(game.Opponent().userId);
        const int before = career.ratings.empty() ? 0 : career.ratings.back();
        career.ratings.push_back(Visit(servers.store, {player}).Mine<Profile>().eloScore);
        career.won.push_back(career.ratings.back() > before);
    }
    career.coins = Visit(servers.store, {player}).Mine<Wallet>().coin - kRich;
    career.seconds = now - begin;
    return career;
}

// How many opponents were one of the last two again.
int CountMetAgain(const Career& career) {
    int again = 0;
    const auto& met = career.opponents;
    for (std::size_t i = 2; i < met.size(); i++)
        if (met[i] == met[i - 1] || met[i] == met[i - 2]) again++;
    return again;
}

// The most matches that were lost in a row.
int LongestDefeat(const Career& career) {
    int inARow = 0, most = 0;
    for (const bool hasWon : career.won) {
        inARow = hasWon ? 0 : inARow + 1;
        most = std::max(most, inARow);
    }
    return most;
}

void PlayLadder(int matches) {
    constexpr float kErrors[] = {2, 0.3f, 0.2f, 0.14f, 0.1f, 0.07f, 0.05f}; // the first is a child's
    std::array<Career, std::size(kErrors)> careers;
    {
        std::vector<std::jthread> players;
        for (std::size_t i = 0; i < careers.size(); i++)
            players.emplace_back([&, i] { careers[i] = Play(kErrors[i], matches); });
    }
    constexpr int kParts = 5;
    std::printf("Matches won, and the rating after them, in each fifth of %d matches\nmisses by\n", matches);
    for (std::size_t i = 0; i < careers.size(); i++) {
        std::printf("%9.2f", double(kErrors[i]));
        for (int part = 0; part < kParts; part++) {
            const auto begin = careers[i].won.begin() + part * matches / kParts,
                       end = careers[i].won.begin() + (part + 1) * matches / kParts;
            std::printf("  %3ld%% %5d", 100 * std::count(begin, end, true) / (end - begin),
                        careers[i].ratings[std::size_t((part + 1) * matches / kParts - 1)]);
        }
        std::printf("  met again at once %d, lost in a row %d\n", CountMetAgain(careers[i]),
                    LongestDefeat(careers[i]));
    }
}

// Coins and wins in an hour, and the last rating.
using Gains = std::array<double, 3>;
Gains GainsOf(const Career& career) {
    const double hours = career.seconds / 3600;
    return {double(career.coins) / hours, double(std::ranges::count(career.won, true)) / hours,
            double(career.ratings.back())};
}

bool LosingOnPurposePays(int matches) {
    constexpr float kErrors[] = {0.2f, 0.14f, 0.07f};
    struct Pair {
        Career honest, schemer;
    };
    std::array<Pair, std::size(kErrors)> careers;
    {
        std::vector<std::jthread> players;
        for (std::size_t i = 0; i < careers.size(); i++) {
            players.emplace_back([&, i] { careers[i].honest = Play(kErrors[i], matches); });
            players.emplace_back([&, i] { careers[i].schemer = Play(kErrors[i], matches, true); });
        }
    }
    std::printf("Coins and wins in an hour, and the rating after %d matches; then of who loses on purpose\n"
                "misses by\n",
                matches);
    bool pays = false;
    for (std::size_t i = 0; i < careers.size(); i++) {
        const Gains honest = GainsOf(careers[i].honest), schemer = GainsOf(careers[i].schemer);
        std::printf("%9.2f", double(kErrors[i]));
        for (const auto& [coins, wins, rating] : {honest, schemer})
            std::printf("  %6.0f %5.1f %5.0f", coins, wins, rating);
        std::printf("\n");
        for (std::size_t kind = 0; kind < honest.size(); kind++)
            if (schemer[kind] >= honest[kind]) pays = true;
    }
    return pays;
}

// ---- the pace

// By hall: after how many matches it opened, or none. What `missed` counts are matches without the fee of
// the best hall.
std::vector<std::optional<int>> Climb(const ServerTables& tables, double share, int matches, unsigned seed,
                                      int& missed) {
    constexpr int kMatchesADay = 10;
    std::mt19937 random{seed};
    std::vector<SceneConfigData> halls;
    std::ranges::copy_if(tables.GetAllData<SceneConfigData>(), std::back_inserter(halls),
                         [](const SceneConfigData& row) { return row.sceneType == 0; });
    std::int64_t gifts = 0, coins = tables.Global().initCoins; // each free gift once a day
    for (const FreeRewardData& gift : tables.GetAllData<FreeRewardData>())
        if (gift.rewardType == EBonusRewardType::Coin) gifts += gift.rewardNum;

    std::vector<std::optional<int>> opened(halls.size());
    int rating = 0;
    std::size_t best = 0;
    for (int match = 0; match < matches; match++) {
        if (match % kMatchesADay == 0) coins += gifts;
        for (; best < halls.size() && rating >= halls[best].unlock; best++) opened[best] = match;
        std::size_t at = best - 1;
        missed += coins < halls[at].enterFee;
        while (at > 0 && coins < halls[at].enterFee) at--;
        const LadderPoints points = PointsOf(halls[at], rating, halls);
        const bool hasWon = std::uniform_real_distribution()(random) < share;
        rating += hasWon ? points.win : -points.lose;
        coins += hasWon ? halls[at].enterFee + halls[at].housePrize : -halls[at].enterFee;
        if (hasWon && random() % 4 == 0) coins += halls[at].enterFee; // the free card
    }
    return opened;
}

void ShowPace(int matches) {
    constexpr int kPlayers = 500;
    const ServerTables tables(engine::Assets::PackageFolder());
    std::printf(
        "Matches until half of the players have opened each hall, and the share who did within %d\nwon\n",
        matches);
    for (double share : {0.45, 0.5, 0.55, 0.6}) {
        int missed = 0;
        std::vector<std::vector<int>> after;
        for (unsigned player = 0; player < kPlayers; player++) {
            const auto opened = Climb(tables, share, matches, player, missed);
            after.resize(opened.size());
            for (std::size_t hall = 0; hall < opened.size(); hall++)
                if (opened[hall]) after[hall].push_back(*opened[hall]);
        }
        std::printf("%2.0f%%", 100 * share);
        for (std::vector<int>& hall : after) {
            std::ranges::sort(hall);
            const bool isUsual = hall.size() > kPlayers / 2;
            std::printf("  %5s %3zu%%", isUsual ? std::to_string(hall[kPlayers / 2]).c_str() : "-",
                        100 * hall.size() / kPlayers);
        }
        std::printf("  without the fee: %.1f%%\n", 100. * missed / kPlayers / matches);
    }
}

}

int main(int count, char** words) {
    constexpr std::string_view kMeasurements[] = {"--throws", "--matches", "--schemes",
                                                  "--pace",   "--month",   "--judged"};
    const std::string_view what = count > 1 ? words[1] : "--throws";
    const int number = count > 2 ? engine::ParseNumber<int>(words[2]).value_or(0) : 200;
    const int least = what == "--month" ? 1 : 5;
    if (std::ranges::count(kMeasurements, what) == 0 || number < least || count > 3) {
        const bool isAsked = what == "--help";
        std::fputs(kHelp, isAsked ? stdout : stderr);
        return isAsked ? 0 : 2;
    }
    engine::SetLogSink([](engine::LogLevel level, const std::string& line) {
        if (level == engine::LogLevel::Error) std::fprintf(stderr, "%s\n", line.c_str());
    });
    if (what == "--judged") return !JudgeAll(number);
    if (what == "--schemes") return LosingOnPurposePays(number);
    if (what == "--month") return !LiveThroughMonth(number);
    if (what == "--pace") ShowPace(number);
    if (what == "--throws") ThrowAtAll(number);
    if (what == "--matches") PlayLadder(number);
}
