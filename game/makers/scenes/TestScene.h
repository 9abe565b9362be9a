// A script that tries one facility by itself. Its widgets, if it has any, are in layouts/Test/NAME.xml; the
// window of test scenes finds it by its name, shows what it logs, and ends it.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/View.h"

namespace game {

class TestScene : public View {
public:
    virtual std::string_view Keys() const { return ""; } // there are buttons for them as well
    virtual void OnKey(char /*letter*/) {}
    virtual void OnLog(const std::string& /*line*/, bool /*isError*/) {}
};

}
