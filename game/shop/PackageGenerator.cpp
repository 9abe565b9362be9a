/*
 * Picks a layout name from a package's table row, makes that layout under its own object and hands
 * the package to the PackageViewBase on it. SetData leads through LayoutFor and Make. The view is
 * kept in packageView and used again while the name stays the same. The name in shown counts just
 * while packageView holds an object, because Clear leaves it as it was.
 */
#include "game/shop/PackageGenerator.h"

#include "common/tables/EquipmentTables.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/shop/PackageViews.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PackageGenerator)
DEFINE_FIELDS(PackageGenerator, folder)

std::string PackageGenerator::LayoutFor(const GiftData& row) {
    if (row.IsActivityPackage()) return row.param + "Package";
    if (row.packageType == EPackageType::CurrencyPackage) return "CurrencyPackage";
    switch (row.toolType) {
    case EPackageToolType::Equip:
        return Tables().GetPackageEquipType(row) == EquipType::Ball ? "BallPackage" : "PinPackage";
    case EPackageToolType::Material:
        return "MaterialPackage";
    case EPackageToolType::Chest:
        return "ChestPackage";
    case EPackageToolType::Fragments:
        return "BallPackage";
    case EPackageToolType::Coin:
    case EPackageToolType::Cash:
        break; // these are in a CurrencyPackage
    }
    // Coin and Cash rows end here too when their packageType isn't CurrencyPackage.
    GameLog::LogErrorFormat("Package {0} sells an unknown kind of tool", row.name);
    return "";
}

void PackageGenerator::SetData(const ShopPackage& package) {
    const auto* row = FindRow<GiftData>(package.id);
    if (!row) {
        Clear();
        return GameLog::LogErrorFormat("error package id {0}", package.id);
    }
    const std::string name = LayoutFor(*row);
    if (!packageView || shown != name) Make(name);
    // Make leaves no view when the name is empty or no layout is found for it.
    if (packageView) packageView->Need<PackageViewBase>().SetData(package, *row);
}

void PackageGenerator::Make(const std::string& name) {
    Clear();
    if (name.empty()) return;
    const std::string layout = GameResManager::GetPackagePrefab(folder + name);
    if (layout.empty()) return GameLog::LogErrorFormat("Cannot get package {0}", name);
    Object* made = Instantiate(layout, &Owner());
    if (!made) return;
    packageView = *made;
    shown = name;
    Owner().rect->SetSize(made->rect->Size());
}

void PackageGenerator::SetDataByItems(const ShopPackage& package) {
    SetData(package);
    // The row is looked up again, because SetData returns nothing and may have stopped at an
    // unknown id.
    const auto* row = FindRow<GiftData>(package.id);
    if (packageView && row) packageView->Need<PackageViewBase>().ShowOtherItems(*row);
}

void PackageGenerator::Clear() {
    if (packageView) Destroy(*packageView);
    packageView = {};
}

}
