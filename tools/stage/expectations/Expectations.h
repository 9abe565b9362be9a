// All expectations, asked together.
#pragma once
#include "tools/stage/expectations/Expectation.h"

#include <set>

class Expectations {
public:
    explicit Expectations(const std::function<void(const std::string&)>& tell);
    ~Expectations();

    void Before(const Deed& deed);
    void After(const Deed& deed);
    void AtRest();

private:
    std::vector<std::unique_ptr<Expectation>> all;
    std::set<std::string> told; // faults, without their numbers
};
