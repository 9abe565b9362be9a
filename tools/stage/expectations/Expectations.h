// All expectations. Tools that play the game tell them what the player does, and hear what is wrong.
#pragma once
#include "tools/stage/expectations/Expectation.h"

class Expectations {
public:
    // `tell` gets each fault once, also when it comes again with other numbers.
    explicit Expectations(const std::function<void(const std::string&)>& tell);
    ~Expectations();

    void Before(const Deed& deed);
    void After(const Deed& deed);
    void AtRest();

private:
    void TellIfNew(const std::string& fault);
    static void LetThemWatchFrames();

    const std::function<void(const std::string&)> tell;
    std::vector<std::unique_ptr<Expectation>> all;
    std::set<std::string> told; // faults, without their numbers
};
