#pragma once

#include "engine/base/Log.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>

struct Process {
    pid_t id;
    int line;  // to it and from it
};

// The work gets its end of the line. It never outlives whoever has begun it.
template <class Work>
Process start(Work&& work)
{
    int ends[2];
    if (::socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0)
        ::exit(1);
    const pid_t id = ::fork();
    if (id == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        ::close(ends[0]);
        engine::setLogLevel(engine::LogLevel::Error);
        work(ends[1]);
        ::_exit(0);
    }
    ::close(ends[1]);  // else nobody would hear of its end
    return {id, ends[0]};
}

inline void send(int line, const void* data, std::size_t size)
{
    for (const char* next = static_cast<const char*>(data); size > 0;) {
        const auto part = ::write(line, next, size);
        if (part <= 0)
            ::_exit(1);
        next += part;
        size -= static_cast<std::size_t>(part);
    }
}

inline bool receive(int line, void* data, std::size_t size)
{
    for (char* next = static_cast<char*>(data); size > 0;) {
        const auto part = ::read(line, next, size);
        if (part <= 0)
            return false;
        next += part;
        size -= static_cast<std::size_t>(part);
    }
    return true;
}
