#include "game/data/GameResManager.h"

#include "common/tables/AllTables.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/scene/Async.h"
#include "engine/scene/Layout.h"
#include "engine/text/Fonts.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/Downloads.h"
#include "game/data/GameDataHub.h"
#include "game/data/ServerTexts.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

namespace fs = std::filesystem;

namespace game {

using engine::Assets::FindSprite;
using engine::Assets::FindThing; // for things on cards, whose pictures a server may replace
using Sprite = GameResManager::Sprite;

namespace {

const Sprite& FindSpriteOr(const std::string& name, const char* fallback) {
    const Sprite& sprite = FindSprite(name);
    return sprite.missing ? FindSprite(fallback) : sprite;
}

template <class T> const Sprite& IconOf(int id) {
    const T* row = FindRow<T>(id);
    return FindThing(row ? row->icon : ""); // no name gives the checker
}

}

// ---- files

// The folder with all that servers have sent, if that was to another version of the game; else no path.
static fs::path OutdatedFolder() {
    if (Preferences::assetVersion.Get() == SysInfo::version) return {};
    return ServersFolder();
}

static void RemoveFolder(const fs::path& folder) { // no path removes nothing
    std::error_code none;
    fs::remove_all(folder, none);
}

void GameResManager::ReleaseResourceToDisk() {
    RemoveFolder(OutdatedFolder());
    Preferences::assetVersion = SysInfo::version;
}

engine::Task ReleaseInBackground() {
    co_await engine::InBackground([](const fs::path& folder) { RemoveFolder(folder); }, OutdatedFolder());
    Preferences::assetVersion = SysInfo::version;
}

// Some tables lie in "Server", since usually servers send them.
fs::path GameResManager::PackagedFile(const std::string& name) {
    const fs::path file = engine::Assets::PackageFolder() / name;
    const fs::path ofServer = engine::Assets::PackageFolder() / "Server" / file.filename();
    std::error_code none;
    const bool isOnlyThere = !fs::is_regular_file(file, none) && fs::is_regular_file(ofServer, none);
    return isOnlyThere ? ofServer : file;
}

fs::path GameResManager::FileInUse(const std::string& name) {
    const fs::path file = engine::Assets::FileInUse(name), packaged = engine::Assets::PackageFolder() / name;
    return file == packaged ? PackagedFile(name) : file;
}

void TellLoadedLength(const std::string& name) {
    constexpr float kMegabyte = 1024 * 1024;
    std::uintmax_t bytes = 0;
    const auto add = [&bytes](const std::string& file) {
        std::error_code missing;
        const std::uintmax_t size = fs::file_size(GameResManager::FileInUse(file), missing);
        if (!missing) bytes += size;
    };
    if (name == "Json")
        VisitTables([&](const auto& table) { add(engine::Concat("Json/", table.name, ".json")); });
    else
        add(name);
    SignalMgr::Raise<EGameEvent::LoadResourceLength>(float(bytes) / kMegabyte);
}

void GameResManager::UseDownloadedArt() {
    engine::Assets::UseDownloads(true);
    engine::Fonts::Renew();
}

// ---- texts

bool GameResManager::LoadLocalizationTxt() {
    const fs::path file = FileInUse(kTexts);
    const std::string sheet = ReadSheet(file);
    if (sheet.empty()) {
        GameLog::LogErrorFormat("Localization file does not exist {0}", file.string());
        return false;
    }
    const bool isOwn = file == PackagedFile(kTexts);
    std::string fault = engine::Localization::Import(isOwn ? sheet : OnlyNames(sheet));
    // A server without a sheet may still have tables, whose terms are then names without a text.
    if (isOwn && fault.empty() && !Session::Stranger().empty())
        fault = engine::Localization::Import(OnlyNames(sheet));
    if (!fault.empty()) GameLog::LogErrorFormat("{0}: {1}", file.string(), fault);
    return fault.empty();
}

const std::vector<std::string>& GameResManager::SentiWords() {
    constexpr const char* kSeparator = "、";
    if (sensitiveWords) return *sensitiveWords;
    const fs::path file = engine::Assets::PackageFolder() / "SensitiveWords.txt";
    const std::optional<std::string> text = engine::ReadFile(file);
    if (!text) GameLog::LogErrorFormat("The words to hide can't be read from {0}", file.string());
    sensitiveWords.emplace();
    for (std::string& word : engine::Split(text.value_or(""), kSeparator))
        if (!word.empty()) sensitiveWords->push_back(std::move(word));
    return *sensitiveWords;
}

// ---- layouts of packages

std::vector<std::string> GameResManager::PackagePrefabs() {
    // Gift bags have layouts of their own, in Package/Bag.
    constexpr const char* kGiftBags[] = {"Challenger",        "Growth",    "Junior_Discount_Pack",
                                         "Junior_Value_Pack", "Love_Pack", "Loveismore_Pack"};
    std::vector<std::string> names{"BallPackage", "ChestPackage", "CurrencyPackage", "MaterialPackage",
                                   "PinPackage"};
    for (const GiftData& row : Tables().GetAllData<GiftData>()) {
        const std::string name = row.param + "Package";
        if (!row.param.empty() && !std::ranges::count(kGiftBags, row.param) &&
            !std::ranges::count(names, name))
            names.push_back(name);
    }
    return names;
}

void GameResManager::LoadPackagePrefab() {
    for (const std::string& name : PackagePrefabs()) {
        const std::string layout = GetPackagePrefab(name);
        if (layout.empty())
            GameLog::LogError("Load package error", name);
        else
            engine::Layout::Get(layout);
    }
}

std::string GameResManager::GetPackagePrefab(const std::string& name) {
    const std::string layout = "Package/" + name;
    return engine::Layout::Exists(layout) ? layout : "";
}

// ---- pictures

// Each server has its own tables, which name the background.
static std::string BackgroundKey() { return Session::AccountMark() + "default_background"; }

const Sprite& GameResManager::BackgroundTexture() const {
    constexpr const char* kFirst = "common_background_bg_1";
    const std::string saved = engine::Settings::GetString(BackgroundKey());
    return saved.empty() ? FindSprite(kFirst) : FindSpriteOr(saved, kFirst);
}

void GameResManager::LoadBackgroundTexture(const std::string& texture) {
    if (!texture.empty()) engine::Settings::SetString(BackgroundKey(), texture);
}

const Sprite& GameResManager::OfQuality(const std::string& name, int quality) {
    constexpr std::string_view kLetters = "dcbas";
    static_assert(int(EquipQuality::D) == 0 && int(EquipQuality::S) == kLetters.size() - 1);
    const bool isKnown = quality >= 0 && quality < int(kLetters.size());
    return FindSprite(name + (isKnown ? kLetters[quality] : '?'));
}

const Sprite& GameResManager::MapPart(const SceneConfigData& scene, const char* part) {
    return FindSprite(engine::ReplaceAll(scene.nameBackground, "map_", part));
}

const Sprite& GameResManager::GetCharacterTexture() {
    const auto user = Module<UserInfoKeeper>::Instance();
    const int id = Preferences::characterId(user ? user->characterIds : std::vector<int>{});
    return FindSpriteOr("character_" + std::to_string(id), "mascot");
}

const Sprite& GameResManager::GetEquipSprite(int equipId) { return IconOf<EquipmentData>(equipId); }
const Sprite& GameResManager::GetMaterialSprite(int materialId) {
    const UpgradeMaterialData* row = FindRow<UpgradeMaterialData>(materialId);
    return FindSprite(row ? row->icon : "");
}
const Sprite& GameResManager::GetFragmentSprite(int fragmentId) {
    const FragmentData* row = FindRow<FragmentData>(fragmentId);
    return FindThing(row ? row->icon : "fragment_default");
}

const Sprite& GameResManager::GetCommonFragmentSprite(int quality) {
    constexpr const char* kEnds[] = {"c", "Bx", "a", "s"}; // as the files are called
    if (quality < 1 || quality > int(std::size(kEnds))) return FindSprite("fragment_default");
    return FindThing(std::string("equipment_icon_debris_") + kEnds[quality - 1]);
}

const Sprite& GameResManager::GetItemSprite(const Item& item) {
    switch (item.type) {
    case EItemType::Coin:
        return FindSprite("ico-coin");
    case EItemType::Cash:
        return FindSprite("ico-cash");
    case EItemType::Card:
        return OfQuality("class_ball_", item.id); // the id is a class: it gives some ball of that
    case EItemType::Equip:
        return GetEquipSprite(item.id);
    case EItemType::Material:
        return GetMaterialSprite(item.id);
    case EItemType::Fragment:
        return GetFragmentSprite(item.id);
    case EItemType::FragmentCard:
        return GetCommonFragmentSprite(item.id);
    }
    return FindSprite("");
}

const Sprite& GameResManager::GetEloIcon(int eloScore) {
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return GetEloIconById(hub ? hub->GetEloDataId(eloScore) : 0);
}
const Sprite& GameResManager::GetEloIconById(int eloId) { return IconOf<EloData>(eloId); }
const Sprite& GameResManager::GetNationSprite(int nationId) { return IconOf<NationConfigData>(nationId); }
const Sprite& GameResManager::GetAchievementSprite(int achievementId) {
    return IconOf<AchievementData>(achievementId);
}

const Sprite& GameResManager::GetAvatarSprite(int avatarId) {
    if (avatarId == 0 || avatarId == -1) return GetDefaultAvatarSprite();
    const Sprite& avatar = IconOf<AvatarIconData>(avatarId);
    if (!avatar.missing) return avatar;
    GameLog::LogErrorFormat("Get avatar error id {0}", avatarId);
    return GetDefaultAvatarSprite();
}

std::string GameResManager::GetChestControlPrefab(const BoxData& box) {
    const bool isDrawn = !box.resource.empty() && !FindSprite(box.resource + "_large").missing &&
                         !FindSprite(box.boxOpenRes + "_large").missing;
    return isDrawn ? "Prefab/Chest" : "";
}

}
