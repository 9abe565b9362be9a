// The files that the game works with, and every shared picture by what it shows. A picture that isn't there
// is the grey checker, and logged.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"

namespace game {

class GameResManager {
public:
    using Sprite = engine::Assets::Sprite;

    // Frees the disk of what other versions of the game have kept there of servers.
    void ReleaseResourceToDisk();
    // "Json/Elo.json": what the server has sent or, if that is nothing, that of the package.
    static std::filesystem::path FileInUse(const std::string& name);
    // From now on, what the server has sent takes the place of the package's.
    static void UseDownloadedArt();
    // Takes the texts from there. False when they are missing or damaged: the old ones stay.
    bool LoadLocalizationTxt();
    // What the package's tables call things, where games of another version would show less of it.
    static std::vector<std::string> NamesCutElsewhere();
    // Templates of packages: "BallPackage". Loaded once after the tables, since events bring their own.
    static void LoadPackagePrefab();
    static std::vector<std::string> PackagePrefabs();
    static std::string GetPackagePrefab(const std::string& name); // its layout; nothing when there is none
    // Words that players may not write.
    const std::vector<std::string>& SentiWords();

    // Behind the lobby; the last one loaded is kept for the next start.
    const Sprite& BackgroundTexture() const;
    void LoadBackgroundTexture(const std::string& texture);

    static const Sprite& GetStarBright();
    static const Sprite& GetStarDark();
    static const Sprite& GetCurrencySprite(CostType type); // coins for real money too
    static const Sprite& GetCurrencySprite(CurrencyType type);
    static const Sprite& GetQualityCard(int quality);
    static const Sprite& GetQualityBackground(int quality);
    static const Sprite& GetQualityBackgroundBar(int quality);
    static const Sprite& GetScoreGradeSprite(int grade); // 0 C to 3 S
    static const Sprite& GetCharacterTexture();          // the player's own figure
    static const Sprite& GetCupSprite();
    static const Sprite& GetClubSprite(int id);
    static const Sprite& GetShopCurrencySprite(const std::string& resource);

    static const Sprite& GetEquipSprite(int equipId);
    static const Sprite& GetMaterialSprite(int materialId);
    static const Sprite& GetFragmentSprite(int fragmentId);
    static const Sprite& GetCommonFragmentSprite(int quality); // 1 C to 4 S
    static const Sprite& GetItemSprite(const Item& item);

    static const Sprite& GetEloIcon(int eloScore);
    static const Sprite& GetEloIconById(int eloId);
    static const Sprite& GetNationSprite(int nationId);
    static const Sprite& GetAchievementSprite(int achievementId);
    static const Sprite& GetAvatarSprite(int avatarId); // the default one for 0, -1 and what is missing
    static const Sprite& GetDefaultAvatarSprite();

    static const Sprite& GetChestIcon(const std::string& chest);
    // The layout of the chest as it is opened; nothing when it lacks the pictures.
    static std::string GetChestControlPrefab(const BoxData& box);
    static const Sprite& GetChestBoardTexture(const std::string& board);
    static const Sprite& GetMiniMapTexture(const SceneConfigData& scene);
    static const Sprite& GetMiniMapAsset(const SceneConfigData& scene); // the one that moves
    static const Sprite& GetMapTexture(const SceneConfigData& scene);
    static const Sprite& GetMapIconTexture(const SceneConfigData& scene);
    static const Sprite& GetMapToggleSprite(const SceneConfigData& scene);
    static const Sprite& GetMapGroundTexture(const SceneConfigData& scene); // with room for figures

private:
    std::optional<std::vector<std::string>> words;
};

}
