#pragma once

#include "net/Certificate.h"
#include "net/Pipe.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

enum class Secrecy { OutsideThisMachine, Always };

// Lines to hosts over TCP. They run inside TLS, but to a host on this machine that would only cost time.
PipeOpener tcpOpener(std::filesystem::path knownHosts, Secrecy secrecy = Secrecy::OutsideThisMachine);

// Takes lines from clients. Those from elsewhere must speak TLS.
class TcpListener {
public:
    TcpListener(const std::string& address, int port, const std::filesystem::path& certificateFolder);
    ~TcpListener();
    TcpListener(const TcpListener&) = delete;
    TcpListener& operator=(const TcpListener&) = delete;

    int port() const;
    std::vector<std::unique_ptr<Pipe>> accept();

    // Sleeps until something arrives on any line, at most this long. Lines see what has come only through this, so it
    // belongs to every round, if need be with no time to sleep.
    void wait(std::chrono::milliseconds longest);

private:
    int socket_;
    int traffic_;
    std::uint64_t mostFiles_;
    bool somebodyKnocks_ = true;
    TlsContext tls_;
};
