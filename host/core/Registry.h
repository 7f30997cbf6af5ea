#pragma once

#include <vector>

// Everything of one kind that registered itself when the program started, in no order that anybody may rely on.
template <class Entry>
class Registry {
public:
    static const std::vector<const Entry*>& all() { return entries(); }

protected:
    explicit Registry(const Entry* entry) { entries().push_back(entry); }
    Registry(const Registry&) = delete;
    Registry& operator=(const Registry&) = delete;

private:
    static std::vector<const Entry*>& entries()
    {
        static std::vector<const Entry*> registered;
        return registered;
    }
};
