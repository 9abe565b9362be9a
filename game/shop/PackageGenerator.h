// Shows a package in the template that belongs to what it sells, and takes its size. "Cell/Package" is one in
// a list:
//
//     Instantiate("Cell/Package", &list)->Need<PackageGenerator>().SetData(package);
//
// ShopPackageChanged tells when it was bought or its time is over: whoever shows packages then shows them
// anew.
#pragma once
#include "engine/scene/Object.h"

namespace game {

struct GiftData;
struct ShopPackage;

class PackageGenerator final : public engine::Component {
public:
    void SetData(const ShopPackage& package);
    void SetDataByItems(const ShopPackage& package); // and with a line for each further thing in it
    void Clear();

    COMPONENT_FIELDS()

private:
    static std::string TemplateOf(const GiftData& row); // nothing for a kind that isn't known

    std::string folder; // of templates for another place
    std::string shown;
    engine::Handle<engine::Object> packageView;
};

}
