// A request to either server, as those see it who wait for its answer.
#pragma once
#include "engine/base/Entity.h"

#include <string>

namespace game {

class IRequest : public engine::Entity {
public:
    virtual void Abort() = 0;             // nothing is called back any more
    virtual bool Requesting() const = 0;  // waits for an answer, or is sent again
    virtual std::string Name() const = 0; // for the log
    // The server does once what is asked under a number, and answers each time. So a request that was lost is
    // made again under its old one, set before it is sent. Those to the match server repeat themselves.
    virtual void SetNumber(int /*number*/) {}
    bool isCasual = false; // neither takes money nor brings a prize: the player needn't stay for the answer
};

}
