#pragma once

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
    virtual std::string receive() = 0;              // whatever has come since the last call
};

// Starts a line to a host and returns at once; its state tells how it went.
using PipeOpener = std::function<std::unique_ptr<Pipe>(const std::string& host, int port)>;

// Both ends of a line inside this program.
std::pair<std::unique_ptr<Pipe>, std::unique_ptr<Pipe>> memoryPipe();
