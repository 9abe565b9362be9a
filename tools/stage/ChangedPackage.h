// A copy of the files that the server reads, in a folder of its own, so that a test can change tables in
// it. Games fetch them from the server when they sign in.
#pragma once
#include "engine/base/TempFolder.h"

#include <string>

class ChangedPackage : public engine::TempFolder {
public:
    ChangedPackage();
    // Gives a field of numbers or truths this value in all rows of the table: Set("Elo", "round", "3").
    void Set(const std::string& table, const std::string& field, const std::string& value);
};
