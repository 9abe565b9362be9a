/*
 * Puts the test store in place first, then works through a table of touches that ends in buying.
 */
#include "tools/src/journey/Offers.h"

#include "game/core/providers/TestStore.h"
#include "tools/src/journey/Looks.h"

namespace {

constexpr Look kOffers[] = {
    {"gift", "gift-bag"},
    {"right", "gift-bag-next"},
    {"left"},
    {"buy", "gift-bag-bought"},
};

}

bool BuyOffers(Stage& stage) {
    game::TestStore::Use();
    return LookAt(stage, kOffers);
}
