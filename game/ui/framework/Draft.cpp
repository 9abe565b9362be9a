#include "game/ui/framework/Draft.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"

#include <map>

namespace game {

static std::map<std::pair<std::string, std::type_index>, std::any> drafts;

std::any& DraftOf(std::type_index type) { return drafts[{PlayerMark(), type}]; }
void ForgetDrafts() { drafts.clear(); }

}
