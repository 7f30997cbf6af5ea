#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

// A line between two programs, or inside one, that carries bytes in order until it breaks.
class Pipe {
public:
    enum class State { Opening, Open, Closed };

    virtual ~Pipe() = default;
    virtual State state() = 0;
    virtual void send(std::string_view bytes) = 0;  // returns at once; what can't leave yet waits
    virtual void flush() {}                         // a host's end sends what has gathered until here as one
    virtual std::string receive() = 0;              // what has come since the last call, or a part of it

    // Of the host's certificate, at either end; none on a plain line. What players sign names it, so whoever wraps a line
    // passes it on.
    virtual std::string fingerprint() const = 0;

    // Whether there is anything to see: something came, or the line changed. Between two calls of `onNews` the answer is no
    // once everything has been received, so a host with thousands of lines looks at those only that have news.
    virtual bool hasNews() const { return true; }
    std::function<void()> onNews;

    // Closed, because the host isn't the one that it was before.
    virtual bool isOfAnother() const { return false; }

    virtual std::size_t waiting() const { return 0; }  // bytes that couldn't leave yet
    virtual std::string from() const { return {}; }    // the other end's address; none on this machine
};

// Starts a line to a host and returns at once; its state tells how it went.
using PipeOpener = std::function<std::unique_ptr<Pipe>(const std::string& host, int port)>;

// A pipe in memory: both ends of a line inside this program.
std::pair<std::unique_ptr<Pipe>, std::unique_ptr<Pipe>> memoryPipe();
