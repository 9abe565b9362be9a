/*
 * Checks that a handle and a guarded call both notice when the entity they were made from has
 * expired.
 */
#include "engine/base/Entity.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Handle, IsEmptyOnceItsTargetIsGone) {
    auto entity = std::make_unique<Entity>();
    const Handle<Entity> handle(entity.get());
    // The handle has to be empty from here on, while the object's memory still exists.
    entity->Expire();
    EXPECT_FALSE(handle);
    entity = std::make_unique<Entity>(); // takes the place that has become free
    EXPECT_FALSE(handle) << "it means the former one";
}

TEST(Guarded, DoesNothingOnceItsOwnerIsGone) {
    Entity owner;
    int calls = 0;
    auto late = Guarded(&owner, [&] { calls++; });
    late();
    owner.Expire();
    late();
    EXPECT_EQ(calls, 1);
}
