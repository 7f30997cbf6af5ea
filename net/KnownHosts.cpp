#include "net/KnownHosts.h"

#include <fstream>

bool KnownHosts::accept(const std::string& host, int port, const std::string& fingerprint)
{
    const std::string place = host + ":" + std::to_string(port);
    std::ifstream in{file_};
    for (std::string name, known; in >> name >> known;)
        if (name == place)
            return known == fingerprint;
    in.close();
    std::filesystem::create_directories(file_.parent_path());
    std::ofstream{file_, std::ios::app} << place << ' ' << fingerprint << '\n';
    return true;
}
