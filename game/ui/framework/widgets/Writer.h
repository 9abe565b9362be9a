// On the paper of a letter or of news: shows it so that everybody sees whose words it holds. Those of the
// makers have their seal, and give the window its title. What any other server writes stands on the paper
// alone, above the address that it comes from.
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
