#pragma once

#include <cstddef>
#include <exception>
#include <functional>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>

#include <sys/wait.h>
#include <unistd.h>

using Lines = std::set<std::string>;

// The test goes on in a copy of its process, from exactly this moment, and says what came of it. Nothing that happens there
// touches the test itself, not even a crash.
class Copy {
public:
    explicit Copy(const std::function<Lines()>& life)
    {
        int ends[2];
        if (::pipe(ends) != 0 || (process_ = ::fork()) < 0)
            throw std::runtime_error{"this process can't be copied"};
        hears_ = ends[0];
        if (process_ != 0) {
            ::close(ends[1]);
            return;
        }
        try {
            tell(ends[1], life());
        } catch (const std::exception& error) {
            tell(ends[1], {error.what()});
        }
        ::_exit(0);
    }

    // Waits until it has ended.
    Lines hear()
    {
        std::string all;
        char part[4096];
        for (auto count = ::read(hears_, part, sizeof part); count > 0; count = ::read(hears_, part, sizeof part))
            all.append(part, std::size_t(count));
        ::close(hears_);
        int end = 0;
        ::waitpid(process_, &end, 0);
        Lines lines;
        std::istringstream text{all};
        for (std::string line; std::getline(text, line);)
            lines.insert(line);
        if (!WIFEXITED(end) || WEXITSTATUS(end) != 0)
            lines.insert("it crashes");
        return lines;
    }

private:
    static void tell(int pipe, const Lines& lines)
    {
        std::string all;
        for (const std::string& line : lines)
            all += line + '\n';
        for (std::size_t sent = 0; sent < all.size();) {
            const auto count = ::write(pipe, all.data() + sent, all.size() - sent);
            if (count <= 0)
                return;
            sent += std::size_t(count);
        }
    }

    pid_t process_ = 0;
    int hears_ = 0;
};
