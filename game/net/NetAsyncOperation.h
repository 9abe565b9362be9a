// Lets a coroutine await an answer that comes as a callback:
//
//     NetAsyncOperation<LoginResponse> signingIn;
//     network.SignIn(signingIn.Report());
//     const LoginResponse reply = co_await signingIn; // or throws a LogicException
#pragma once
#include "engine/scene/Task.h"
#include "game/core/log/GameLog.h"
#include "game/net/WebRequest.h"

namespace game {

// An answer other than success, or one that lacks its record: then the code may be None.
class LogicException : public std::runtime_error {
public:
    LogicException(EErrorCode code, const std::string& info)
        : std::runtime_error(NameOf(code) + ": " + info), Code(code) {}
    EErrorCode Code;
};

template <class T> class NetAsyncOperation {
    struct State {
        std::optional<T> result;
        std::optional<LogicException> failure;
        bool IsCompleted() const { return result || failure; }
    };
    // Part of the callback. If that is dropped without a call, as by an aborted request or a restart, the
    // operation fails, so that nobody waits for ever.
    struct Reporter {
        std::shared_ptr<State> state;
        ~Reporter() {
            if (!state->IsCompleted()) state->failure.emplace(EErrorCode::NetworkError, "given up");
        }
    };

public:
    // The callback that completes this operation, for one request only.
    ReplyHandler<T> Report() {
        auto reporter = std::make_shared<Reporter>(state);
        return [reporter](EErrorCode code, const std::optional<T>& reply, const std::string& info) {
            State& state = *reporter->state;
            if (state.IsCompleted()) return;
            if (code == EErrorCode::None && reply) {
                state.result = reply;
            } else {
                GameLog::LogError("Net", "Get response error:", NameOf(code), info);
                state.failure.emplace(code, info);
            }
        };
    }

    bool IsCompleted() const { return state->IsCompleted(); }
    // Awaits the answer without throwing. Look at Failure() afterwards.
    engine::detail::WaitAwaiter Completed() const {
        return engine::Until([state = state] { return state->IsCompleted(); });
    }
    const std::optional<LogicException>& Failure() const { return state->failure; }
    const T& GetResult() const {
        if (state->failure) throw *state->failure;
        return state->result.value();
    }

    auto operator co_await() const {
        struct Awaiter : engine::detail::WaitAwaiter {
            NetAsyncOperation operation;
            T await_resume() const { return operation.GetResult(); }
        };
        return Awaiter{Completed(), *this};
    }

private:
    std::shared_ptr<State> state = std::make_shared<State>();
};

}
