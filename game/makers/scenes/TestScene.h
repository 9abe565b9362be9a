// A test scene tries one thing by itself, such as a download or a kind of list, for the makers who work on
// it. Each is a class in a file of this folder, with its name in the list of TestScenes.cpp. Its widgets,
// if it has any, are in layouts/Test/NAME.xml. TestScenes begins it, shows what it logs, and ends it.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/View.h"

namespace game {

class TestScene : public View {
public:
    // The keys that it listens to: small letters or a blank. Each has a button on the screen as well.
    virtual std::string_view Keys() const { return ""; }
    virtual void OnKey(char /*key*/) {}
    virtual void OnLog(const std::string& /*line*/, bool /*isError*/) {} // a frame later, on the main thread
};

}
