// A place for a package of the shop. There is a layout for each kind of package, such as "BallPackage", with
// a view of PackageViews.h: this component makes the one that fits what the package sells, and takes its
// size. "Cell/Package" is such a place in a list:
//
//     Instantiate("Cell/Package", &list)->Need<PackageGenerator>().SetData(package);
//
// The signal ShopPackageChanged tells when a package was bought or its time is over: whoever shows packages
// then shows them anew.
#pragma once
#include "engine/scene/Object.h"

namespace game {

struct GiftData;
struct ShopPackage;

class PackageGenerator final : public engine::Component {
public:
    void SetData(const ShopPackage& package);
    void SetDataByItems(const ShopPackage& package); // also shows each further thing that is in it
    void Clear();

    COMPONENT_FIELDS()

private:
    static std::string LayoutFor(const GiftData& row); // empty, and logged, for a kind that isn't known
    void Make(const std::string& name);                // a view with this layout, in place of the former

    std::string folder; // "Popup/" for the layouts that PackagePopup shows; else empty
    std::string shown;  // the layout of the view
    engine::Handle<engine::Object> packageView;
};

}
