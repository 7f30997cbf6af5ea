/*
 * Keeps one line per host and port in a text file, with the key it showed, and compares a later
 * visit with it. A place without a line is written down and accepted.
 */
#include "net/KnownHosts.h"

#include "engine/base/Files.h"

#include <sstream>

bool KnownHosts::accept(const std::string& host, int port, const std::string& key, const std::string& certificate)
{
    const std::string place = host + ":" + std::to_string(port);
    std::string hosts = std::filesystem::exists(file_) ? engine::readFile(file_) : std::string{};
    std::istringstream in{hosts};
    for (std::string name, known; in >> name >> known;) {
        if (name != place)
            continue;
        if (known == certificate)  // its key is better to know: certificates get lost
            engine::writeFile(file_, hosts.replace(hosts.find(known), known.size(), key));
        // Another key is refused and the file stays as it was.
        return known == key || known == certificate;
    }
    std::filesystem::create_directories(file_.parent_path());
    engine::writeFile(file_, hosts + place + ' ' + key + '\n');
    return true;
}
