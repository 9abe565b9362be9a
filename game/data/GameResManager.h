// Which of the game's files are in use, its own or those that a server has sent, and all pictures that
// several windows share, by what they show. In place of a picture that is missing, there is a grey checker,
// and a line in the log.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Task.h"

namespace game {

class GameResManager {
public:
    using Sprite = engine::Assets::Sprite;

    // ---- files
    // Deletes what servers have sent to another version of the game, which this one may have no use for.
    static void ReleaseResourceToDisk();
    // Where a file such as "Json/Elo.json" lies: the one that the server has sent, or else that of the
    // package.
    static std::filesystem::path FileInUse(const std::string& name);
    static std::filesystem::path PackagedFile(const std::string& name); // always that of the package
    // From now on, files that the server has sent take the place of the package's.
    static void UseDownloadedArt();

    // ---- texts
    // False when the file in use is missing or damaged: the old texts stay.
    static bool LoadLocalizationTxt();
    const std::vector<std::string>& SentiWords(); // words that players may not write; read on the first call

    // ---- layouts of the shop's packages, such as "BallPackage"
    static void LoadPackagePrefab(); // after the tables, which name some of them
    static std::vector<std::string> PackagePrefabs();
    static std::string GetPackagePrefab(const std::string& name); // empty if there is none

    // ---- pictures
    // Behind the lobby. The last one that was loaded is there again after the next start.
    const Sprite& BackgroundTexture() const;
    void LoadBackgroundTexture(const std::string& texture); // only notes its name

    static const Sprite& GetStarBright() { return Find("ico-star"); }
    static const Sprite& GetStarDark() { return Find("ico-star-off"); }
    // For real money, too, it shows coins.
    static const Sprite& GetCurrencySprite(CostType type) {
        return Find(type == CostType::Cash ? "ico-cash" : "ico-coin");
    }
    static const Sprite& GetCurrencySprite(CurrencyType type) {
        return Find(type == CurrencyType::Coin ? "ico-coin" : "ico-cash");
    }
    static const Sprite& GetQualityCard(int quality) { return OfQuality("quality_card_", quality); }
    static const Sprite& GetQualityBackground(int quality) { return OfQuality("card-", quality); }
    static const Sprite& GetQualityBackgroundBar(int quality) { return OfQuality("crest-", quality); }
    static const Sprite& GetScoreGradeSprite(int grade) { // from 0 for "C" to 3 for "S"
        return Find("grade_" + std::to_string(grade));
    }
    static const Sprite& GetCharacterTexture(); // the player's own figure
    static const Sprite& GetCupSprite() { return Find("cup_gold"); }
    static const Sprite& GetClubSprite(int id) { return Find("club_" + std::to_string(id)); }
    static const Sprite& GetShopCurrencySprite(const std::string& resource) { return Find(resource); }

    static const Sprite& GetEquipSprite(int equipId);
    static const Sprite& GetMaterialSprite(int materialId);
    static const Sprite& GetFragmentSprite(int fragmentId);
    static const Sprite& GetCommonFragmentSprite(int quality); // from 1 for "C" to 4 for "S"
    static const Sprite& GetItemSprite(const Item& item);

    static const Sprite& GetEloIcon(int eloScore);
    static const Sprite& GetEloIconById(int eloId);
    static const Sprite& GetNationSprite(int nationId);
    static const Sprite& GetAchievementSprite(int achievementId);
    static const Sprite& GetAvatarSprite(int avatarId); // the default one for 0, -1 and unknown ids
    static const Sprite& GetDefaultAvatarSprite() { return Find("avatar_default"); }

    static const Sprite& GetChestIcon(const std::string& chest) { return Find(chest); }
    // The layout in which the chest opens; empty if there are no large pictures of it.
    static std::string GetChestControlPrefab(const BoxData& box);
    static const Sprite& GetChestBoardTexture(const std::string& board) { return Find(board); }
    static const Sprite& GetMiniMapTexture(const SceneConfigData& scene) { return Find(scene.miniTexture); }
    // The small map that moves.
    static const Sprite& GetMiniMapAsset(const SceneConfigData& scene) { return Find(scene.miniSpine); }
    static const Sprite& GetMapTexture(const SceneConfigData& scene) { return Find(scene.nameBackground); }
    static const Sprite& GetMapIconTexture(const SceneConfigData& scene) {
        return MapPart(scene, "map_icon_");
    }
    static const Sprite& GetMapToggleSprite(const SceneConfigData& scene) {
        return MapPart(scene, "map_tab_");
    }
    // The one with room for figures.
    static const Sprite& GetMapGroundTexture(const SceneConfigData& scene) {
        return MapPart(scene, "ground_");
    }

private:
    static const Sprite& Find(const std::string& name) { return engine::Assets::FindSprite(name); }
    // Such as "card-s" of "card-": the names of these pictures end in the class.
    static const Sprite& OfQuality(const std::string& name, int quality);
    // "map_dusk" has the companions "map_icon_dusk" and "map_tab_dusk".
    static const Sprite& MapPart(const SceneConfigData& scene, const char* part);

    std::optional<std::vector<std::string>> sensitiveWords;
};

engine::Task ReleaseInBackground(); // does the same as ReleaseResourceToDisk, while the game goes on
// Raises LoadResourceLength with the size of what has been loaded: a file's name, or "Json" for all tables.
void TellLoadedLength(const std::string& name);

}
