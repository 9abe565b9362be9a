// What a server has answered to a test.
#pragma once
#include "common/wire/NetMsgHelper.h"

namespace game::server {

template <class T> struct Answered {
    // A test that reads what wasn't sent ends there, by an exception.
    struct Data : std::optional<T> {
        T* operator->() { return &this->value(); }
        const T* operator->() const { return &this->value(); }
    };

    explicit Answered(std::string_view payload) {
        const std::string text = NetMsgHelper::DecodePayload(payload).value();
        auto message = NetMsgHelper::Deserialize<ServerMsg<T>>(text).value();
        status = message.status;
        data = {std::move(message.data)};
    }

    EErrorCode status;
    Data data;
};

}
