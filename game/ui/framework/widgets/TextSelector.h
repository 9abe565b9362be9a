// Makes the links of a text work: "url" opens the address that it shows, any other is told to the lobby.
#pragma once
#include "engine/canvas/Text.h"

namespace game {

class TextSelector final : public engine::Component {
public:
    engine::Event<> leaving; // the link leads to another place in the game, which comes next

    void OnAwake() override;

private:
    void OnLink(const engine::TextLink& link);
};

}
