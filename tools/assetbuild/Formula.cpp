/*
 * Parses lines of a small formula language into trees and computes them for many points at once.
 * AddLine has a Parser read the expression by recursive descent, where signs become calls to the
 * same function table as names do. Evaluate then runs the lines in order, each node giving a whole
 * list of values, and stores each result under its name for the lines after it. Wrong syntax,
 * unknown functions and wrong argument counts show up in AddLine, but an unknown variable only in
 * Evaluate.
 */
#include "tools/assetbuild/Formula.h"

#include <cmath>
#include <functional>
#include <stdexcept>

#define STB_PERLIN_IMPLEMENTATION
#include <stb/stb_perlin.h>

using engine::Vec3;

namespace {

using Function = std::function<Vec3(const Vec3* arguments)>;

}

// A call if it has a function, else a variable if it has a name, else a constant.
struct Formula::Node {
    std::string name;
    Vec3 constant;
    std::vector<std::shared_ptr<Node>> arguments;
    const Function* function = nullptr; // lives as long as the program

    // The order of the tests matters: a call has a name as well, so its function must be looked at
    // before the name. The values found for a variable need to be `count` long, since Call indexes
    // them without a check.
    Values Evaluate(const Variables& variables, std::size_t count) const {
        if (function) return Call(variables, count);
        if (name.empty()) return Values(count, constant);
        const auto found = variables.find(name);
        if (found == variables.end()) throw std::runtime_error("unknown name " + name);
        return found->second;
    }

private:
    Values Call(const Variables& variables, std::size_t count) const {
        std::vector<Values> inputs;
        // Each argument is computed for all points first; the loop below then gathers the
        // arguments of one point side by side, as a Function expects them.
        for (const auto& argument : arguments) inputs.push_back(argument->Evaluate(variables, count));
        Values results(count);
        // One buffer serves all points, so a function may read its arguments only during the call.
        std::vector<Vec3> atPoint(inputs.size());
        for (std::size_t i = 0; i < count; i++) {
            for (std::size_t k = 0; k < inputs.size(); k++) atPoint[k] = inputs[k][i];
            results[i] = (*function)(atPoint.data());
        }
        return results;
    }
};

namespace {

// How a plain number is kept: functions that need just one number can then read x alone.
Vec3 InAllParts(float value) { return {value, value, value}; }

// Computes each of the three parts by itself.
Function Each(float (*f)(float)) {
    return [f](const Vec3* a) { return Vec3{f(a->x), f(a->y), f(a->z)}; };
}
Function Each(float (*f)(float, float)) {
    return [f](const Vec3* a) { return Vec3{f(a[0].x, a[1].x), f(a[0].y, a[1].y), f(a[0].z, a[1].z)}; };
}

// 0 up to `from`, 1 from `to` on, and a smooth way between.
float Smooth(float from, float to, float x) {
    // The share of the way, held within 0..1; the curve below is level at both ends. From 0.1 to
    // 0.2, x = 0.125 gives t = 0.25 and 0.0625 * 2.5 = 0.15625. With `from` above `to` the result
    // falls as x grows.
    float t = engine::Clamp01((x - from) / (to - from));
    return t * t * (3 - 2 * t);
}

float Random(Vec3 p) { // 0..1, the same for the same point
    // The large factor blows up tiny differences of the sine, so that the fraction kept below
    // looks unrelated even for close points.
    float wild = std::sin(p.x * 127.1f + p.y * 311.7f + p.z * 74.7f) * 43758.547f;
    // Subtracting the floor also brings negative numbers into range: -2.3 becomes 0.7.
    return wild - std::floor(wild);
}

struct KnownFunction {
    std::size_t arguments;
    Function function;
};

// The number is how many arguments a function reads; Parser::Call compares it, so the functions
// index theirs unchecked. sqrt and pow raise a negative first argument to 0, which would otherwise
// give NaN for a root or a broken power. Nodes point at these entries, so the table must stay as
// it is.
const std::map<std::string, KnownFunction> kFunctions = {
    {"+", {2, [](auto a) { return a[0] + a[1]; }}},
    {"-", {2, [](auto a) { return a[0] - a[1]; }}},
    {"*", {2, Each([](float a, float b) { return a * b; })}},
    {"/", {2, Each([](float a, float b) { return a / b; })}},
    {"abs", {1, Each([](float a) { return std::fabs(a); })}},
    {"sin", {1, Each([](float a) { return std::sin(a); })}},
    {"cos", {1, Each([](float a) { return std::cos(a); })}},
    {"sqrt", {1, Each([](float a) { return std::sqrt(std::max(a, 0.f)); })}},
    {"floor", {1, Each([](float a) { return std::floor(a); })}},
    {"fract", {1, Each([](float a) { return a - std::floor(a); })}},
    {"min", {2, Each([](float a, float b) { return std::min(a, b); })}},
    {"max", {2, Each([](float a, float b) { return std::max(a, b); })}},
    {"pow", {2, Each([](float a, float b) { return std::pow(std::max(a, 0.f), b); })}},
    {"atan", {2, Each([](float a, float b) { return std::atan2(a, b); })}},
    {"length", {1, [](auto a) { return InAllParts(a->Length()); }}},
    {"dot", {2, [](auto a) { return InAllParts(Dot(a[0], a[1])); }}},
    {"vec", {3, [](auto a) { return Vec3{a[0].x, a[1].x, a[2].x}; }}},
    // from, to, share between
    {"mix", {3, [](auto a) { return Lerp(a[0], a[1], a[2].x); }}},
    // from, to, value
    {"smooth", {3, [](auto a) { return InAllParts(Smooth(a[0].x, a[1].x, a[2].x)); }}},
    {"random", {1, [](auto a) { return InAllParts(Random(*a)); }}},
    {"noise", {1, [](auto a) { return InAllParts(stb_perlin_noise3(a->x, a->y, a->z, 0, 0, 0)); }}},
    {"fbm", {1, [](auto a) { return InAllParts(stb_perlin_fbm_noise3(a->x, a->y, a->z, 2, 0.5f, 5)); }}},
    {"turb",
     {1, [](auto a) { return InAllParts(stb_perlin_turbulence_noise3(a->x, a->y, a->z, 2, 0.5f, 5)); }}},
};

// Reads one expression. A sum is made of products, and these of values.
class Parser {
public:
    explicit Parser(const std::string& expression) : text(expression), next(text.c_str()) {}
    Parser(const Parser&) = delete; // `next` points into `text`

    // Something left over is an error: "1 2" stops after the 1 and fails with "what is 2".
    std::shared_ptr<Formula::Node> ReadAll() {
        auto node = Sum();
        if (Peek()) Fail();
        return node;
    }

private:
    // An own copy, declared before `next` because members are initialized in this order and `next`
    // starts at its first character.
    const std::string text;
    const char* next; // character of it; the last one is 0

    using NodePtr = std::shared_ptr<Formula::Node>;

    // Skips blanks but takes nothing else. The closing 0 is no blank, so this stops at the end and
    // returns 0.
    char Peek() {
        while (*next == ' ') next++;
        return *next;
    }
    // Moves on only if the character fits, so callers can try one after another.
    bool Take(char c) {
        if (Peek() != c) return false;
        next++;
        return true;
    }
    [[noreturn]] void Fail() {
        throw std::runtime_error(*next ? std::string("what is ") + next : "ends too early");
    }

    // Signs and names both end up here. With the count checked now, evaluation needs no check of
    // its own.
    static NodePtr Call(const std::string& name, std::vector<NodePtr> arguments) {
        auto found = kFunctions.find(name);
        if (found == kFunctions.end()) throw std::runtime_error("unknown function " + name);
        if (found->second.arguments != arguments.size())
            throw std::runtime_error(name + " takes " + std::to_string(found->second.arguments) + " values");
        return std::make_shared<Formula::Node>(name, Vec3{}, std::move(arguments), &found->second.function);
    }
    // The empty name is what marks a constant.
    static NodePtr Constant(Vec3 value) { return std::make_shared<Formula::Node>("", value); }

    // A product is read whole before the next + or - is looked at, so 1+2*3 becomes 1+(2*3).
    NodePtr Sum() { return Chain('+', '-', &Parser::Product); }
    NodePtr Product() { return Chain('*', '/', &Parser::Value); }
    // Such parts, joined from the left by these signs.
    NodePtr Chain(char sign, char otherSign, NodePtr (Parser::*readPart)()) {
        NodePtr left = (this->*readPart)();
        for (char c = Peek(); c == sign || c == otherSign; c = Peek()) {
            next++;
            // What has been read so far becomes the left argument: 8-3-2 is (8-3)-2 = 3, not
            // 8-(3-2) = 7.
            left = Call({c}, {left, (this->*readPart)()});
        }
        return left;
    }
    NodePtr Value() {
        // Unsigned, as isdigit is undefined for negative characters. A Take that fails leaves this
        // character the next one.
        const unsigned char c = Peek();
        // Binds tighter than * and /, and calls itself, so that 2*-x and --x work.
        if (Take('-')) return Call("-", {Constant({}), Value()}); // 0 minus it
        if (Take('(')) {
            NodePtr inner = Sum();
            if (!Take(')')) Fail();
            return inner;
        }
        if (Take('#')) return ReadColor();
        if (std::isdigit(c) || c == '.') return ReadNumber();
        return ReadNamed();
    }
    NodePtr ReadColor() { // rrggbb
        char* end = nullptr;
        const auto rgb = unsigned(std::strtoul(next, &end, 16));
        // The run of hex digits must be six long, neither more nor less. #203040 splits into 32,
        // 48 and 64, which over 255 make about 0.125, 0.188 and 0.251.
        if (end - next != 6) Fail();
        next = end;
        return Constant(Vec3{float(rgb >> 16), float(rgb >> 8 & 255), float(rgb & 255)} * (1 / 255.f));
    }
    NodePtr ReadNumber() {
        char* end = nullptr;
        const float number = std::strtof(next, &end);
        // strtof has found the end of the number itself: in 2.5*x it stops at the sign.
        next = end;
        return Constant(InAllParts(number));
    }
    NodePtr ReadNamed() { // a variable or a call
        std::string name;
        while (std::isalnum(static_cast<unsigned char>(*next))) name += *next++;
        // No letter or digit here means a stray character or the end of the text, such as after
        // "1+".
        if (name.empty()) Fail();
        // Without a parenthesis it is a variable, which isn't looked up yet: an earlier line or
        // the caller may supply it.
        if (!Take('(')) return std::make_shared<Formula::Node>(name);
        std::vector<NodePtr> arguments;
        // Each argument is a full expression, and there is at least one, so "f()" fails.
        do arguments.push_back(Sum());
        while (Take(','));
        if (!Take(')')) Fail();
        return Call(name, std::move(arguments));
    }
};

}

void Formula::AddLine(const std::string& line) {
    // For "ring  = x" the name ends at 4 and the sign is at 6. A line without a blank or a sign
    // gives npos for both.
    const std::size_t nameEnd = line.find_first_of(" ="), equals = line.find_first_not_of(' ', nameEnd);
    if (equals == line.npos || line[equals] != '=') throw std::runtime_error("expected name = expression");
    // The expression is parsed before the line is added, so one that throws leaves the earlier
    // lines as they were.
    lines.push_back({line.substr(0, nameEnd), Parser(line.substr(equals + 1)).ReadAll()});
}

void Formula::Evaluate(Variables& variables) const {
    // The first variable in the map sets the count, so all of them must be equally long.
    const std::size_t points = variables.begin()->second.size();
    // The right side is computed before the name is added or overwritten: "x = x * 2" reads the
    // old x, and fails if there is none.
    for (const auto& [name, expression] : lines) variables[name] = expression->Evaluate(variables, points);
}
