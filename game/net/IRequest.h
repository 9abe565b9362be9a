// What others may know of a request that is on its way.
#pragma once
#include "engine/base/Entity.h"

#include <string>

namespace game {

class IRequest : public engine::Entity {
public:
    virtual void Abort() = 0;             // nothing is called back any more
    virtual bool Requesting() const = 0;  // waits for an answer, or is sent again
    virtual std::string Name() const = 0; // for the log
    // Requests of one number count once, however many of them arrive. Only before it goes out.
    virtual void SetNumber(int /*number*/) {}
    bool isCasual = false; // neither money nor a prize is on its way: who waits may go elsewhere
};

}
