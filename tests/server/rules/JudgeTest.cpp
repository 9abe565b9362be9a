#include "server/rules/Judge.h"

#include <gtest/gtest.h>

namespace game::server {

TEST(MostScore, FollowsFromTheTime) {
    for (auto [scoring, rounds, seconds, most] : {std::tuple{Scoring::Frames, 1, 2.0, 0},
                                                  {Scoring::Frames, 1, 3.0, 10},
                                                  {Scoring::Frames, 3, 6.0, 30},
                                                  {Scoring::Frames, 3, 1e12, 90},
                                                  {Scoring::Domino, 3, 6.0, 200},
                                                  {Scoring::Domino, 3, 60.0, 300},
                                                  {Scoring::Strikes, 0, 60.0, 20},
                                                  {Scoring::Strikes, 0, -5.0, 0}})
        EXPECT_EQ(MostScore(scoring, rounds, seconds), most) << int(scoring) << ' ' << seconds;
}

}
