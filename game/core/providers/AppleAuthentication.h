// Apple's sign-in. A port to its devices brings it; there is none elsewhere.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

#include <functional>
#include <optional>
#include <string>

namespace game {

class AppleAuthentication : public Provided<AppleAuthentication> {
public:
    enum class Credential { Revoked, Authorized, NotFound, Transferred };
    struct Account {
        std::string userId;
        std::optional<std::string> fullName = {}, email = {}; // only given at the first sign-in
    };
    // Called on the main thread. After a failure there is no value, but the reason.
    template <class T> using Answer = std::function<void(const std::optional<T>&, const std::string& error)>;

    virtual ~AppleAuthentication() = default;
    virtual bool IsSupported() const { return false; }
    virtual void GetCredentialState(const std::string& /*userId*/, Answer<Credential> answer) {
        answer({}, "not available");
    }
    virtual void SignIn(Answer<Account> answer) { answer({}, "not available"); }
    // With the account that the device knows already: the player sees no dialogue.
    virtual void QuickSignIn(Answer<Account> answer) { answer({}, "not available"); }

    static inline engine::Event<> revoked; // the player has signed out of the game in the device's settings
};

}
