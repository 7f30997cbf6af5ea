#pragma once

#include <set>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

namespace engine {

// Everything of one kind that registered itself when the program started, in no order that anybody may rely on.
// Where an entry has a key, a second one under the same key ends the program at its start.
template <class Entry>
class Registry {
public:
    static const std::vector<const Entry*>& all() { return entries(); }

protected:
    explicit Registry(const Entry* entry) { entries().push_back(entry); }
    template <class Key>
    Registry(const Entry* entry, const Key& key)
    {
        static std::set<Key> keys;
        if (!keys.insert(key).second)
            throw std::logic_error{std::string{"two entries under one key: "} + typeid(Entry).name()};
        entries().push_back(entry);
    }
    Registry(const Registry&) = delete;
    Registry& operator=(const Registry&) = delete;

private:
    static std::vector<const Entry*>& entries()
    {
        static std::vector<const Entry*> registered;
        return registered;
    }
};

}  // namespace engine
