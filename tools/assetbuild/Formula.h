// A small language for textures. Each line is "name = expression", computed for many points at once:
//
//     ring  = abs(length(vec(x, y, 0)) - 0.5)
//     color = mix(#203040, #ffffff, smooth(0.1, 0.2, ring))
//
// Every value has three parts: a colour (#rrggbb) red, green and blue, a number three times itself.
// There are + - * / and the functions that Formula.cpp lists.
#pragma once
#include "engine/math/Vectors.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

class Formula {
public:
    using Values = std::vector<engine::Vec3>; // one for each point
    using Variables = std::map<std::string, Values>;

    void AddLine(const std::string& line); // throws std::runtime_error with what is wrong
    // Computes the lines in their order, and adds their values to the variables. One must be there already:
    // it says how many points there are.
    void Evaluate(Variables& variables) const;

    struct Node; // of an expression's tree

private:
    struct Line {
        std::string name;
        std::shared_ptr<Node> expression;
    };
    std::vector<Line> lines;
};
