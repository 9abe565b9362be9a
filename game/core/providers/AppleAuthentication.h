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
        std::optional<std::string> fullName = {}, email = {}; // only given the first time
    };
    // Nothing, and why, after a failure. On the main thread.
    template <class T> using Answer = std::function<void(const std::optional<T>&, const std::string& error)>;

    virtual ~AppleAuthentication() = default;
    virtual bool IsSupported() const { return false; }
    virtual void GetCredentialState(const std::string& /*userId*/, Answer<Credential> answer) {
        answer({}, "not available");
    }
    virtual void SignIn(Answer<Account> answer) { answer({}, "not available"); }
    virtual void QuickSignIn(Answer<Account> answer) { answer({}, "not available"); } // without its dialogue

    static inline engine::Event<> revoked; // the player has withdrawn it, in the device's settings
};

}
