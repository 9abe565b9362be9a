#include "game/data/check/ContentChecker.h"

#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"

namespace game {

using engine::Concat;

void ContentChecker::Fault(const std::string& fault) { faults.push_back(place + fault); }

void ContentChecker::Expect(bool holds, const std::string& fault) {
    if (!holds) Fault(fault);
}

void ContentChecker::Term(const std::string& term) {
    Expect(!checksAll || engine::Localization::Has(term), Concat("no text for the term \"", term, '"'));
}

void ContentChecker::Picture(const std::string& name) {
    Expect(!checksAll || !engine::Assets::FindSprite(name).missing, "no picture is called " + name);
}

void ContentChecker::File(const std::string& path) {
    Expect(!checksAll || std::filesystem::exists(engine::Assets::PackageFolder() / path),
           "there is no " + path);
}

void ContentChecker::Reward(EItemType type, int id) {
    static_assert(int(EItemType::Fragment) == int(ETokenItemType::Fragment)); // and all before it
    if (type == EItemType::FragmentCard) return Row<QualityData>(id);
    Reward(ETokenItemType(type), id);
}

void ContentChecker::Reward(ETokenItemType type, int id) {
    switch (type) {
    case ETokenItemType::Coin:
    case ETokenItemType::Cash:
        return;
    case ETokenItemType::Card:
        return Row<QualityData>(id);
    case ETokenItemType::Equip:
        return Row<EquipmentData>(id);
    case ETokenItemType::Material:
        return Row<UpgradeMaterialData>(id);
    case ETokenItemType::Fragment:
        return Row<FragmentData>(id);
    case ETokenItemType::Box:
        return Row<BoxData>(id);
    }
    Fault(Concat("there is no reward of the kind ", int(type)));
}

}
