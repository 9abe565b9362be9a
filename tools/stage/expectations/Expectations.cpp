#include "tools/stage/expectations/Expectations.h"

// One line for each.
#define ALL_EXPECTATIONS(EXPECT)

#define DECLARE(T) std::unique_ptr<Expectation> Make##T();
ALL_EXPECTATIONS(DECLARE)
#undef DECLARE

Expectations::Expectations(const std::function<void(const std::string&)>& tell) {
#define MAKE(T) all.push_back(Make##T());
    ALL_EXPECTATIONS(MAKE)
#undef MAKE
    for (auto& expectation : all) expectation->tell = tell;
}

void Expectations::Before(const Deed& deed) {
    for (auto& expectation : all) expectation->Before(deed);
}

void Expectations::After(const Deed& deed) {
    for (auto& expectation : all) expectation->After(deed);
}

void Expectations::AtRest() {
    for (auto& expectation : all) expectation->AtRest();
}
