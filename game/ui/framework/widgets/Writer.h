// Shows a letter, or news, so that everybody sees whose words it holds. The makers have their seal, and give
// the window its title. All that another server writes stands on the paper, above the address that it comes
// from.
#pragma once
#include "engine/canvas/Text.h"

namespace game {

struct Letter {
    std::string title, content, name; // of who has signed it
};

class Writer final : public engine::Component { // on the paper
public:
    COMPONENT_FIELDS()
    void Show(const Letter& letter, engine::Text& title, engine::Text& content);

private:
    engine::Handle<engine::Object> sign, seal;
};

}
