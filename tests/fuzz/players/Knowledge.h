// Random players don't know what their requests mean. They remember what they have read in the server's
// answers, by the names of fields, and mostly put it where a request has a field of that name.
#pragma once
#include "engine/base/Fields.h"
#include "server/store/Luck.h"

#include <deque>

namespace game::server {

class Knowledge {
public:
    void Read(std::string_view source, std::string_view json); // `source`: the route or frame
    void Note(const std::string& name, std::string value);
    // Any that would fit a request's field; nothing when nobody has told such a thing.
    std::optional<std::string> For(const std::string& field, Luck& luck) const;

private:
    std::map<std::string, std::deque<std::string>> values; // the latest, by "field" and by "parent.field"
};

// Fills a request's fields, so that it is valid in itself.
class Filler final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    // Values of which fields mostly get one, by "field", or by "Route.field" for one route only.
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
    // Items of a list have no name of their own, but the list's.
    std::string NameOf(const char* name) const { return name ? name : lists.back(); }
    bool Enter(const char* name) override;
    bool EnterList(const char* name, std::size_t& size) override;
    bool EnterMap(const char* name, std::vector<std::string>& keys) override;
    void Leave() override { lists.pop_back(); }
    bool Presence(const char*, bool& isPresent) override {
        isPresent = true;
        return true;
    }

    const std::string route;
    const Knowledge& knowledge;
    const Usual usual;
    Luck& luck;
    std::vector<std::string> lists{""}; // the names of those around the field, and of records
};

}
