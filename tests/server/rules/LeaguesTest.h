// Players in the leagues of the ladder, and the seasons that they play there.
#pragma once
#include "common/records/SeasonResultRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class LeaguesTest : public ServerTest {
protected:
    LeaguesTest() {
        Open();
        GoOn(0);
    }
    void GoOn(int seasons) { // to the beginning of a later one, or of an earlier one
        const Visit visit(servers->store, {});
        now = double(SeasonBegins(visit, SeasonOf(visit) + seasons) + 1);
    }
    std::vector<Client> Begin(int count) {
        std::vector<Client> clients;
        for (int i = 0; i < count; i++) SignIn(clients.emplace_back(Client{engine::Concat("player", i)}));
        return clients;
    }
    Client BeginOne() { return Begin(1)[0]; }
    void Reach(PlayerId player, int rating) { // by a match
        now++;
        Visit visit(servers->store, {player});
        EndSeason(visit, player);
        visit.Mine<Profile>().eloScore = rating;
        NoteRating(visit, player);
        visit.Save();
    }
    void Reach(const Client& client, int rating) { Reach(IdOf(client), rating); }
    void WinCup(const Client& client) {
        Change(client, [](Visit& visit) { Did(visit, visit.me, Deed::Cup); });
    }
    // All come to the same league. The third and the fourth are equal; the fourth got there first.
    void PlaySeasonOfTen() {
        const int ratings[] = {990, 980, 900, 900, 850, 800, 750, 700, 650, 620};
        ten = Begin(10);
        Reach(ten[3], ratings[3]);
        for (std::size_t i = 0; i < ten.size(); i++)
            if (i != 3) Reach(ten[i], ratings[i]);
    }
    void Run(SparringHall& hall, int tenths) { // of a second
        for (int i = 0; i < tenths; i++) {
            now += 0.1;
            hall.Step(*servers);
        }
    }
    RankData Ranking(Client& client, ERankType type = ERankType::Ladder) {
        const auto all = Ask<std::vector<RankData>>(client, "RankInfo", RequestPlayer{}).data.value();
        return NeedBy(all, type, &RankData::type);
    }

    static constexpr int kPier = 2; // the league of those ten
    std::vector<Client> ten;
};

}
