#include "game/ui/framework/StackPage.h"

using namespace engine;

namespace game {

void StackPage::OnCreate() { Owner().Add<StackWindowController>(); }

void StackPage::OnEnterBegin(const std::any& data) { windowController().ShowWindow(home, {data}); }

}
