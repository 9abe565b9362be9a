/*
 * Checks two ways to have a single object: Module, which is created and destroyed by explicit
 * calls, and MonoSingleton, a component that is made when Instance is first asked for. Destroying
 * a module disposes of it at once but frees its memory only with the work posted to the main
 * thread, so a module can end itself from its own method.
 */
#include "game/core/service/Singleton.h"
#include "game/core/service/Module.h"

#include "engine/base/MainThread.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace game;

namespace {

std::string courseOfKeeper; // what the keeper went through

struct Keeper : engine::Entity {
    ~Keeper() override { courseOfKeeper += "freed "; }
    void Dispose() {
        // Dispose has to run while Instance still returns this object.
        const bool isStillThere = Module<Keeper>::Instance() == this;
        courseOfKeeper += isStillThere ? "disposed " : "disposed too late ";
    }
    void EndItself() {
        // After Destroy the handle is empty at once, although the memory stays until RunPosted.
        const engine::Handle<Keeper> handle(this);
        Module<Keeper>::Destroy();
        courseOfKeeper += handle ? "still there " : "gone ";
        coins++; // its memory is still there
    }
    int coins = 0;
};

TEST(Module, LivesFromCreateToDestroy) {
    CaughtLog log;
    courseOfKeeper.clear();
    // With no module there, this must do nothing: neither the course nor the log below shows a
    // trace of it.
    Module<Keeper>::Destroy();
    EXPECT_EQ(Module<Keeper>::Instance(), nullptr);
    Keeper& keeper = Module<Keeper>::Create();
    // A second Create returns the existing module and logs a fault.
    EXPECT_EQ(&Module<Keeper>::Create(), &keeper);
    EXPECT_EQ(log.faults, "[Keeper Module recreated.] \n");
    keeper.EndItself();
    EXPECT_EQ(Module<Keeper>::Instance(), nullptr);
    engine::MainThread::RunPosted();
    EXPECT_EQ(courseOfKeeper, "disposed gone freed ");
    EXPECT_EQ(log.infos, "[Module Keeper created] \n"
                         "Module Keeper destroyed\n");
}

class Sounds : public MonoSingleton<Sounds> {
public:
    void OnCreated() override { made++; }
    static inline int made = 0;
};

TEST(MonoSingleton, KeepsTheFirst) {
    CaughtLog log;
    Sounds::made = 0;
    Sounds& first = Sounds::Instance();
    EXPECT_THAT(first.Owner().name, testing::StartsWith("Singleton of "));
    engine::Object& other = engine::Object::Create("other");
    other.Add<Sounds>();
    // The second component is taken off its object, which itself lives on. OnCreated isn't called
    // for it, so `made` stays 1.
    EXPECT_EQ(other.Get<Sounds>(), nullptr);
    EXPECT_TRUE(other.IsAlive());
    EXPECT_EQ(&Sounds::Instance(), &first);
    EXPECT_EQ(Sounds::made, 1);
    EXPECT_THAT(log.faults, testing::HasSubstr("Already exist singleton instance"));

    Destroy(first.Owner());
    // Once the owner is destroyed, the next Instance makes a new component.
    EXPECT_NE(&Sounds::Instance(), &first);
    EXPECT_EQ(Sounds::made, 2);
    engine::World::Quit();
}

}
