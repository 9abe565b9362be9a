#include "server/net/ServerLog.h"

#include <gmock/gmock.h>

namespace game::server {

TEST(ServerLog, CantBeFilled) {
    using engine::LogLevel;
    double now = 10;
    ServerLog log([&] { return now; });
    EXPECT_FALSE(log.Pass(LogLevel::Info, "a throw"));
    EXPECT_EQ(log.Pass(LogLevel::Error, "no disk"), "error: no disk");
    std::size_t written = 0;
    for (int i = 0; i < 1000; i++)
        written += log.Pass(LogLevel::Warning, std::string(10'000, 'x')).value_or("").size();
    EXPECT_LT(written, 10'000u);
    now++;
    EXPECT_THAT(log.Pass(LogLevel::Error, "again").value(), testing::HasSubstr("more lines"));
}

TEST(ServerLog, HasNoLineOrCommandToTheTerminalThatAClientWrote) {
    EXPECT_EQ(ServerLog([] { return 10; })
                  .Pass(engine::LogLevel::Error, "no\x1b[2J\xc2\x9b"
                                                 "2J\nuser"),
              "error: no[2J2Juser");
}

}
