// What a player has read in the server's answers, by the names of their fields, and requests made of it.
#pragma once
#include "engine/base/Fields.h"
#include "server/store/Luck.h"

#include <deque>

namespace game::server {

class Knowledge {
public:
    void Read(std::string_view source, std::string_view json); // `source`: the route or frame
    void Note(const std::string& name, std::string value);
    // For a request's field; nothing when nobody has told such a thing.
    std::optional<std::string> For(const std::string& field, Luck& luck) const;

private:
    std::map<std::string, std::deque<std::string>> values; // also by "parent.field"
};

// Writes requests that are valid in themselves.
class Filler final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    // `usual`: one of which these fields mostly get, some of them only in one route: "Route.field".
    using Usual = std::multimap<std::string, std::string>;
    Filler(std::string route, const Knowledge& knowledge, Usual usual, Luck& luck)
        : route(std::move(route)), knowledge(knowledge), usual(std::move(usual)), luck(luck) {}

    void operator()(const char*, bool& value) override { value = luck() % 2; }
    void operator()(const char* name, std::int32_t& value) override { value = int(Number(name)); }
    void operator()(const char* name, std::int64_t& value) override { value = Number(name); }
    void operator()(const char* name, float& value) override { value = float(Number(name)); }
    void operator()(const char* name, double& value) override { value = double(Number(name)); }
    void operator()(const char* name, std::string& value) override { value = Text(name); }

private:
    std::int64_t Number(const char* name);
    std::string Text(const char* name);
    std::optional<std::string> Find(const std::string& name);
    std::string NameOf(const char* name) const { return name ? name : lists.back(); }
    bool Enter(const char* name) override;
    bool EnterList(const char* name, std::size_t& size) override;
    bool EnterMap(const char* name, std::vector<std::string>& keys) override;
    void Leave() override { lists.pop_back(); }
    bool Presence(const char*, bool& present) override { return present = true; }

    const std::string route;
    const Knowledge& knowledge;
    const Usual usual;
    Luck& luck;
    std::vector<std::string> lists{""};
};

}
