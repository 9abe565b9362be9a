/*
 * Answers each request with success, through the main thread's queue instead of from inside the
 * call. `Login` sets the flag that gives `UserId` its value, and `Get` compares with that id to
 * tell the player from a friend.
 */
#include "game/makers/services/TestSocialNetwork.h"

#include "engine/base/Json.h"
#include "engine/base/MainThread.h"
#include "game/core/log/GameLog.h"

namespace game {

namespace {

constexpr const char* kTestNetwork = "Test network";

struct Profile {
    std::string id, name;
    FIELDS(id, name)
};

void Succeed(std::function<void(SocialNetwork::Error)> answer) {
    engine::MainThread::Post([answer = std::move(answer)] { answer({}); });
}

}

void TestSocialNetwork::Login(const std::vector<std::string>&, std::function<void(Error)> answer) {
    // Set before the answer is posted, so whoever gets the answer already finds the user's id.
    isLoggedIn = true;
    Succeed(std::move(answer));
}

// The path is "/ID?fields=…". Friends have no names of their own: each is called like its id.
void TestSocialNetwork::Get(const std::string& path, std::function<void(Error, const std::string&)> answer) {
    // "/test-Bea?fields=name" has its question mark at 9, so 8 letters from 1 on give "test-Bea".
    // Without a question mark, all that follows the slash is the id.
    const std::string id = path.substr(1, path.find('?') - 1);
    const std::string json = engine::WriteJson(Profile{id, id == UserId() ? name : id});
    engine::MainThread::Post([answer = std::move(answer), json] { answer({}, json); });
}

void TestSocialNetwork::Invite(const Invitation& invitation, Invited answer) {
    GameLog::Log(kTestNetwork, invitation.title, invitation.message);
    engine::MainThread::Post([answer = std::move(answer)] { answer({}, {"test-Bea"}); });
}

void TestSocialNetwork::Share(const Link& link, std::function<void(Error)> answer) {
    GameLog::Log(kTestNetwork, link.title, link.description, link.address);
    Succeed(std::move(answer));
}

}
