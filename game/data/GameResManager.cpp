#include "game/data/GameResManager.h"

#include "common/records/ServerLine.h"
#include "common/tables/AllTables.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "engine/base/TextSheet.h"
#include "engine/scene/Async.h"
#include "engine/scene/Layout.h"
#include "engine/text/Fonts.h"
#include "engine/text/Markup.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/Preparations.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"
#include "game/net/Stranger.h"

namespace fs = std::filesystem;

namespace game {

using engine::Assets::FindSprite;
using engine::Assets::FindThing;
using Sprite = GameResManager::Sprite;

namespace {

constexpr const char* kWordSeparator = "、";

const Sprite& FindSpriteOr(const std::string& name, const char* fallback) {
    const Sprite& sprite = FindSprite(name);
    return sprite.missing ? FindSprite(fallback) : sprite;
}

// The row's own picture; the checker without a row.
template <class T> const Sprite& IconOf(int id) {
    const T* row = FindRow<T>(id);
    return FindThing(row ? row->icon : "");
}

const Sprite& OfQuality(std::string name, int quality) {
    constexpr std::string_view kLetters = "dcbas";
    return FindSprite(quality >= 0 && quality < int(kLetters.size()) ? name + kLetters[quality] : name + "?");
}

// "map_dusk" has the companions "map_icon_dusk" and "map_tab_dusk".
const Sprite& MapPart(const SceneConfigData& scene, const char* part) {
    return FindSprite(engine::ReplaceAll(scene.nameBackground, "map_", part));
}

}

// What servers have sent to another version of the game. This one may have no use for it.
static fs::path FindOutdated() {
    if (Preferences::assetVersion.Get() == SysInfo::version) return {};
    return engine::Assets::WritableFolder() / "servers";
}

static void Remove(const fs::path& folder) {
    std::error_code none;
    fs::remove_all(folder, none);
}

void GameResManager::ReleaseResourceToDisk() {
    Remove(FindOutdated());
    Preferences::assetVersion = SysInfo::version;
}

engine::Task ReleaseInBackground() {
    co_await engine::InBackground([](const fs::path& folder) { Remove(folder); }, FindOutdated());
    Preferences::assetVersion = SysInfo::version;
}

static fs::path PackagedFile(const std::string& name) {
    const fs::path file = engine::Assets::PackageFolder() / name;
    // Tables that only servers bring have a folder of their own.
    const fs::path ofServer = engine::Assets::PackageFolder() / "Server" / file.filename();
    std::error_code none;
    return !fs::is_regular_file(file, none) && fs::is_regular_file(ofServer, none) ? ofServer : file;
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

enum class TermKind { Word, Name, Description }; // "heavy", "Marble pins", "For every member, every day"

static TermKind KindOf(std::string_view field) {
    if (field == "pinWeightDes" || field == "discount") return TermKind::Word;
    const bool isDescription = field == "description" || field == "unlockCondition";
    return isDescription ? TermKind::Description : TermKind::Name;
}

static std::string Held(const std::string& text, TermKind kind) {
    constexpr std::size_t kLongestWord = 10;
    if (kind == TermKind::Description) return ThingDescription(text);
    return ThingName(text, kind == TermKind::Word ? kLongestWord : kLongestName);
}

// The terms of all texts that tables name, such as those of balls and leagues, and how they are worded.
static std::map<std::string, TermKind> NamesIn(const std::function<fs::path(const std::string&)>& place) {
    std::map<std::string, TermKind> names;
    VisitTables([&](const auto& table) {
        const std::string text =
            engine::ReadFile(place(engine::Concat("Json/", table.name, ".json"))).value_or("");
        const std::vector<std::string> parts = engine::Split(text, "\""); // each second one was in quotes
        for (std::size_t i = 1; i + 1 < parts.size(); i += 2) {
            if (parts[i + 1].starts_with(':')) continue; // a field
            const TermKind kind = KindOf(parts[i - 1] == ":" ? parts[i - 2] : "");
            TermKind& known = names.emplace(parts[i], kind).first->second;
            known = std::min(known, kind);
        }
    });
    return names;
}

static std::string ReadSheet(const fs::path& file) {
    return engine::DecodeText(engine::ReadFile(file).value_or(""), "UTF-32LE");
}

// A server says what its things are called. What the game itself says, asks and lets players copy is nobody
// else's: of the server's sheet, only names stay. What has no text is shown as its term, which is a name too.
static std::string OnlyNames(const std::string& sheet) {
    engine::TextSheet theirs, ours;
    if (!theirs.Read(sheet).empty()) return sheet; // whoever imports it says what is wrong
    ours.Read(ReadSheet(PackagedFile("Localization.txt")));
    const std::map<std::string, TermKind> own = NamesIn(PackagedFile);
    std::string names = sheet.substr(0, sheet.find('\n') + 1);
    for (const auto& [term, kind] : NamesIn(GameResManager::FileInUse)) {
        const bool isKnown = ours.Has(term), isNamed = theirs.Has(term);
        if (isKnown && !(own.contains(term) && isNamed)) continue;
        names += term + "\t\t";
        for (std::size_t i = 0; i < theirs.names.size(); i++) {
            std::string text = isNamed ? *theirs.Find(term, i) : term;
            if (!isKnown || text != *ours.Find(term, ours.PlaceOf(theirs.names[i])))
                text = engine::EscapeMarkup(Held(text, kind));
            names += '\t' + engine::ReplaceAll(text, "\"", "”");
        }
        names += '\n';
    }
    return names;
}

std::vector<std::string> GameResManager::NamesCutElsewhere() {
    engine::TextSheet sheet;
    sheet.Read(ReadSheet(PackagedFile("Localization.txt")));
    std::vector<std::string> cut;
    for (const auto& [term, kind] : NamesIn(PackagedFile))
        for (std::size_t i = 0; sheet.Has(term) && i < sheet.names.size(); i++) {
            const std::string text = *sheet.Find(term, i), held = Held(text, kind);
            if (engine::LookOf(held) != engine::LookOf(text)) // signs may go
                cut.push_back(engine::Concat(term, ": \"", text, "\" becomes \"", held, '"'));
        }
    return cut;
}

bool GameResManager::LoadLocalizationTxt() {
    const fs::path file = FileInUse("Localization.txt");
    const std::string sheet = ReadSheet(file);
    if (sheet.empty()) {
        GameLog::LogErrorFormat("Localization file does not exist {0}", file.string());
        return false;
    }
    const bool isOwn = file == PackagedFile("Localization.txt");
    std::string fault = engine::Localization::Import(isOwn ? sheet : OnlyNames(sheet));
    if (isOwn && fault.empty() && !Session::Stranger().empty()) // whose tables may name things, too
        fault = engine::Localization::Import(OnlyNames(sheet));
    if (!fault.empty()) GameLog::LogErrorFormat("{0}: {1}", file.string(), fault);
    return fault.empty();
}

std::vector<std::string> GameResManager::PackagePrefabs() {
    constexpr const char* kGiftBags[] = {"Challenger",        "Growth",    "Junior_Discount_Pack",
                                         "Junior_Value_Pack", "Love_Pack", "Loveismore_Pack"};
    std::vector<std::string> names{"BallPackage", "ChestPackage", "CurrencyPackage", "MaterialPackage",
                                   "PinPackage"};
    for (const GiftData& row : Module<GameDataHub>::Instance()->GetAllData<GiftData>()) {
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

const std::vector<std::string>& GameResManager::SentiWords() {
    if (!words) {
        std::filesystem::path file = engine::Assets::PackageFolder() / "SensitiveWords.txt";
        std::optional<std::string> text = engine::ReadFile(file);
        if (!text) GameLog::LogErrorFormat("The words to hide can't be read from {0}", file.string());
        words.emplace();
        for (std::string& word : engine::Split(text.value_or(""), kWordSeparator))
            if (!word.empty()) words->push_back(std::move(word));
    }
    return *words;
}

// Tables name it, and those of each server are its own.
static std::string BackgroundKey() { return Session::AccountMark() + "default_background"; }

const Sprite& GameResManager::BackgroundTexture() const {
    constexpr const char* kFirst = "common_background_bg_1";
    const std::string saved = engine::Settings::GetString(BackgroundKey());
    return saved.empty() ? FindSprite(kFirst) : FindSpriteOr(saved, kFirst);
}

void GameResManager::LoadBackgroundTexture(const std::string& texture) {
    if (!texture.empty()) engine::Settings::SetString(BackgroundKey(), texture);
}

const Sprite& GameResManager::GetStarBright() { return FindSprite("ico-star"); }
const Sprite& GameResManager::GetStarDark() { return FindSprite("ico-star-off"); }
const Sprite& GameResManager::GetCurrencySprite(CostType type) {
    return FindSprite(type == CostType::Cash ? "ico-cash" : "ico-coin");
}
const Sprite& GameResManager::GetCurrencySprite(CurrencyType type) {
    return FindSprite(type == CurrencyType::Coin ? "ico-coin" : "ico-cash");
}
const Sprite& GameResManager::GetQualityCard(int quality) { return OfQuality("quality_card_", quality); }
const Sprite& GameResManager::GetQualityBackground(int quality) { return OfQuality("card-", quality); }
const Sprite& GameResManager::GetQualityBackgroundBar(int quality) { return OfQuality("crest-", quality); }
const Sprite& GameResManager::GetScoreGradeSprite(int grade) {
    return FindSprite("grade_" + std::to_string(grade));
}
const Sprite& GameResManager::GetCharacterTexture() {
    const auto user = Module<UserInfoKeeper>::Instance();
    const int id = Preferences::characterId(user ? user->characterIds : std::vector<int>{});
    return FindSpriteOr("character_" + std::to_string(id), "mascot");
}
const Sprite& GameResManager::GetCupSprite() { return FindSprite("cup_gold"); }
const Sprite& GameResManager::GetClubSprite(int id) { return FindSprite("club_" + std::to_string(id)); }
const Sprite& GameResManager::GetShopCurrencySprite(const std::string& resource) {
    return FindSprite(resource);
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
    for (const char* name : {"c", "Bx", "a", "s"})
        if (--quality == 0) return FindThing(std::string("equipment_icon_debris_") + name);
    return FindSprite("fragment_default");
}

const Sprite& GameResManager::GetItemSprite(const Item& item) {
    switch (item.type) {
    case EItemType::Coin:
        return GetCurrencySprite(CurrencyType::Coin);
    case EItemType::Cash:
        return GetCurrencySprite(CurrencyType::Cash);
    case EItemType::Card:
        return OfQuality("class_ball_", item.id); // some ball of that class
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
const Sprite& GameResManager::GetDefaultAvatarSprite() { return FindSprite("avatar_default"); }

const Sprite& GameResManager::GetChestIcon(const std::string& chest) { return FindSprite(chest); }
std::string GameResManager::GetChestControlPrefab(const BoxData& box) {
    const bool isDrawn = !box.resource.empty() && !FindSprite(box.resource + "_large").missing &&
                         !FindSprite(box.boxOpenRes + "_large").missing;
    return isDrawn ? "Prefab/Chest" : "";
}
const Sprite& GameResManager::GetChestBoardTexture(const std::string& board) { return FindSprite(board); }
const Sprite& GameResManager::GetMiniMapTexture(const SceneConfigData& scene) {
    return FindSprite(scene.miniTexture);
}
const Sprite& GameResManager::GetMiniMapAsset(const SceneConfigData& scene) {
    return FindSprite(scene.miniSpine);
}
const Sprite& GameResManager::GetMapTexture(const SceneConfigData& scene) {
    return FindSprite(scene.nameBackground);
}
const Sprite& GameResManager::GetMapIconTexture(const SceneConfigData& scene) {
    return MapPart(scene, "map_icon_");
}
const Sprite& GameResManager::GetMapToggleSprite(const SceneConfigData& scene) {
    return MapPart(scene, "map_tab_");
}
const Sprite& GameResManager::GetMapGroundTexture(const SceneConfigData& scene) {
    return MapPart(scene, "ground_");
}

}
