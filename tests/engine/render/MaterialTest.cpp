#include "engine/render/Material.h"

#include "engine/render/MeshView.h"
#include "tests/engine/render/WorldTest.h"

using namespace engine;

TEST_F(WorldTest, MaterialsAreSharedUntilOneIsOwned) {
    const auto material = std::make_shared<Material>();
    auto &one = Put<MeshView>(), &other = Put<MeshView>();
    one.SetMaterial(material);
    other.SetMaterial(material);
    one.SharedMaterial()->SetFloat("_Smoothness", 0.1f);
    one.OwnMaterial().SetColor("_Tint", {1, 0, 0, 1});
    EXPECT_EQ(other.SharedMaterial()->GetFloat("_Smoothness"), 0.1f);
    EXPECT_EQ(other.SharedMaterial()->tint, Color());
    EXPECT_EQ(&one.OwnMaterial(), one.SharedMaterial().get());
}

TEST(Material, HasNoSmoothnessWithoutLight) {
    Material material;
    EXPECT_TRUE(material.HasFloat("_Smoothness"));
    material.unlit = true;
    EXPECT_FALSE(material.HasFloat("_Smoothness"));
    EXPECT_ANY_THROW(material.SetFloat("_Smoothness", 1));
}
