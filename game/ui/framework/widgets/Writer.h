// Shows a letter or news, and who has written it. What the makers write has their seal, and gives the window
// its title. What any other server writes stands on the paper alone, above that server's address.
#pragma once
#include "engine/canvas/Text.h"

namespace game {

struct Letter {
    std::string title, content;
    std::string name; // of who has signed it
};

class Writer final : public engine::Component {
public:
    COMPONENT_FIELDS()
    void Show(const Letter& letter, engine::Text& title, engine::Text& content);

private:
    engine::Handle<engine::Object> sign; // a text: the name of who writes
    engine::Handle<engine::Object> seal;
};

}
