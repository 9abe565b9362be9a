// A copy of what the server reads, whose tables can be changed: games fetch them when they sign in.
#pragma once
#include "engine/base/TempFolder.h"

#include <string>

class ChangedPackage : public engine::TempFolder {
public:
    ChangedPackage();
    void Set(const std::string& table, const std::string& field, const std::string& value); // in all rows
};
