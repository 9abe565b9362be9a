#include "common/tables/DataHub.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/TypeName.h"

namespace game {

engine::JsonResult IDataMgr::Init(std::string_view text) {
    engine::JsonResult result = engine::ReadJsonInto(Rows(), text);
    if (!result) return result;
    keys = KeysOfRows();
    for (std::size_t i = 0; i < keys.size(); i++)
        if (!places.emplace(keys[i], i).second) return {engine::Concat('[', i, "]: its key is taken")};
    return {};
}

std::optional<std::size_t> IDataMgr::PlaceOf(int key, const std::type_info& rowType) const {
    auto place = places.find(key);
    if (place != places.end()) return place->second;
    engine::LogError(engine::Format("[Config] 不存在的{0}表id: {1}", engine::TypeName(rowType), key));
    return std::nullopt;
}

}
