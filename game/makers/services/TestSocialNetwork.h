// Stands in for a social network, for makers and tests: all that the game asks of it succeeds at once. The
// player has an account there under any name.
#pragma once
#include "game/core/providers/SocialNetwork.h"

namespace game {

class TestSocialNetwork final : public SocialNetwork {
public:
    explicit TestSocialNetwork(std::string name) : name(std::move(name)) {}

    bool IsInitialized() const override { return true; }
    std::string UserId() const override { return isLoggedIn ? "test-" + name : ""; }
    void Login(const std::vector<std::string>& permissions, std::function<void(Error)> answer) override;
    void Logout() override { isLoggedIn = false; }
    void Get(const std::string& path, std::function<void(Error, const std::string& json)> answer) override;
    void Invite(const Invitation& invitation, Invited answer) override;
    void Share(const Link& link, std::function<void(Error)> answer) override;

private:
    std::string name;
    bool isLoggedIn = false;
};

}
