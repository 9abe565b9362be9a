/*
 * Checks when particles and trails begin and end as their object is switched off and on. The first
 * test counts the quads that both effects add to a batch, and the second draws one large spark and
 * looks for its red.
 */
#include "engine/render/Batch.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "tests/engine/render/WorldTest.h"

using namespace engine;

TEST_F(WorldTest, EffectsStartAnewWhenSwitchedOn) {
    Object& object = At({});
    auto& sparks = object.Add<Particles>();
    sparks.loops = false;
    sparks.rate = 0;
    sparks.burst = 20;
    auto& trail = object.Add<Trail>();
    trail.seconds = 10;
    const auto quads = [&] {
        std::vector<MeshItem> meshes;
        Batch batch;
        sparks.Show({}, meshes, batch);
        trail.Show({}, meshes, batch);
        return batch.QuadCount();
    };
    object.SetActive(false);
    object.SetActive(true);
    // Three moves with a frame after each make three pieces of trail.
    for (const float x : {1.f, 2.f, 3.f}) {
        object.SetPosition({x, 0, 0});
        Frames(1);
    }
    EXPECT_EQ(quads(), 20u + 3) << "a quad for each spark, and for each step of the way";
    // The trail lasts 10 seconds and stays. The sparks don't loop, so only switching on can bring
    // them back.
    Frames(20);
    EXPECT_EQ(quads(), 3u) << "the sparks have gone";
    object.SetActive(false);
    object.SetActive(true);
    Frames(1);
    EXPECT_GE(quads(), 20u);
}

TEST_F(DrawnWorldTest, BurstsBeginWhereTheirMakerPutThem) {
    Put<Camera>().hall = false;
    auto& sparks = Put<Particles>({0, 0, -5}); // behind the camera
    sparks.rate = 0;
    sparks.burst = 1;
    sparks.speed = {};
    sparks.size = {9, 9};
    sparks.Owner().SetActive(false);
    sparks.Owner().SetActive(true);
    // Moved after switching on but before a frame runs. With no speed, a spark sent out at the old
    // place would stay behind the camera and leave the picture dark.
    sparks.Owner().SetPosition({0, 0, 2});
    Frames(1);
    EXPECT_GT(RedAt(4), 100);
}
