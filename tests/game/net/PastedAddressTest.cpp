#include "game/net/PastedAddress.h"

#include <gtest/gtest.h>

namespace game {

TEST(PastedAddress, IsFoundHoweverItWasCopied) {
    const std::string key = "#sha256//" + std::string(43, 'k') + '=', host = "https://10.0.0.2:7421",
                      whole = host + key;
    for (const std::string& pasted :
         {whole, " '" + whole + "' ", "\u201c" + whole + "\u201d", "LANECREST_SERVER='" + whole + "' ./play",
          "Join me: " + whole + ".", host + "/" + key, "HTTPS" + whole.substr(5), whole.substr(8),
          whole.substr(0, whole.size() - 1), whole.substr(0, 40) + "\r\n" + whole.substr(40),
          whole.substr(0, 14) + "\r\n" + whole.substr(14)})
        EXPECT_EQ(AddressIn(pasted), whole) << pasted;
    for (const char* pasted : {"https://play.example/", "It's https://play.example, I think"})
        EXPECT_EQ(AddressIn(pasted), "https://play.example");
    EXPECT_EQ(AddressIn("http://localhost:7421/"), "http://localhost:7421");
    for (const std::string& other : {std::string("play"), std::string("10.0.0.2:7421"), whole.substr(0, 50),
                                     std::string("http://10.0.0.2:7421"), "http://10.0.0.2:7421" + key,
                                     "https://" + std::string(60'000, 'x')})
        EXPECT_EQ(AddressIn(other), "") << other.substr(0, 100);
}

}
