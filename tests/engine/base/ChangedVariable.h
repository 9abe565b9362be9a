// Another value of an environment variable, such as TZ, for as long as this lives.
#pragma once
#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

class ChangedVariable {
public:
    ChangedVariable(std::string name, const char* value) : name(std::move(name)) { // null: it isn't set
        if (const char* former = std::getenv(this->name.c_str())) before = former;
        Set(value);
    }
    ~ChangedVariable() { Set(before ? before->c_str() : nullptr); }
    ChangedVariable(const ChangedVariable&) = delete;

    void Set(const char* value) {
        if (value)
            setenv(name.c_str(), value, 1);
        else
            unsetenv(name.c_str());
        tzset(); // else a new TZ wouldn't count yet
    }

private:
    const std::string name;
    std::optional<std::string> before;
};
