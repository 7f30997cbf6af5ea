/*
 * Carries the bytes of a Pipe over sockets that don't block, with TLS where a line needs it.
 * TcpPipe moves them between the socket, an optional Tls and its two buffers. ClientPipe adds the
 * lookup of a name, the connection and the check of the host's key; HostPipe tells TLS from plain
 * by the first byte. Apart from the lookup a line moves on only when it is asked: state() repeats
 * open() until it stands, receive() reads. TcpListener takes new lines and wakes those on whose
 * sockets something has happened.
 */
#include "net/Tcp.h"

#include "engine/base/Hexadecimal.h"
#include "engine/base/Log.h"
#include "net/KnownHosts.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <functional>
#include <limits>
#include <optional>
#include <system_error>
#include <thread>

namespace {

constexpr std::size_t mostReadAtOnce = 8 << 10;  // each of many lines may stop in the middle of something
constexpr int filesForTheWorld = 64;
constexpr std::size_t mostLinesAtOnce = 100;

struct Address {
    sockaddr_storage storage{};
    socklen_t size = 0;

    // An address of the older kind, also where it comes inside one of the newer.
    std::optional<in_addr> older() const
    {
        if (storage.ss_family == AF_INET)
            return reinterpret_cast<const sockaddr_in&>(storage).sin_addr;
        const in6_addr& address = newer();
        if (!IN6_IS_ADDR_V4MAPPED(&address))
            return std::nullopt;
        in_addr inside{};
        std::copy_n(address.s6_addr + 12, 4, reinterpret_cast<unsigned char*>(&inside));
        return inside;
    }

    bool isThisMachine() const
    {
        // Any address whose first byte is 127 counts: in the host's order 0x7F000001 >> 24 is 127.
        if (const auto address = older())
            return ntohl(address->s_addr) >> 24 == IN_LOOPBACKNET;
        return IN6_IS_ADDR_LOOPBACK(&newer());
    }

    // Whose lines count together. A household has a whole /64 of the newer addresses.
    std::string household() const
    {
        char text[INET6_ADDRSTRLEN]{};
        if (const auto address = older()) {
            if (address->s_addr != htonl(INADDR_LOOPBACK))
                ::inet_ntop(AF_INET, &*address, text, sizeof text);
        } else if (!isThisMachine()) {
            in6_addr network = newer();
            // Without the last 8 of its 16 bytes an address names its /64, so all machines of a
            // household give the same text.
            std::fill(network.s6_addr + 8, network.s6_addr + 16, 0);
            ::inet_ntop(AF_INET6, &network, text, sizeof text);
        }
        return text;
    }

private:
    const in6_addr& newer() const { return reinterpret_cast<const sockaddr_in6&>(storage).sin6_addr; }
};

bool lookUp(const std::string& host, int port, int flags, Address& address)
{
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = flags;
    addrinfo* found = nullptr;
    if (::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
        return false;
    std::copy_n(reinterpret_cast<const char*>(found->ai_addr), found->ai_addrlen, reinterpret_cast<char*>(&address.storage));
    address.size = found->ai_addrlen;
    ::freeaddrinfo(found);
    return true;
}

// Of a certificate, or of its key alone.
std::string fingerprintOf(const X509* certificate, decltype(&X509_digest) digestOf = X509_digest)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    // A renewed certificate with the same key has another fingerprint, but that of its key stays.
    // Without a certificate the result is empty.
    return certificate && digestOf(certificate, EVP_sha256(), digest, &size) ? engine::hexadecimal({digest, size}) : "";
}

// TLS between buffers: it neither knows nor touches the socket.
class Tls {
public:
    Tls(const TlsContext& context, bool isHost) : context_(context), ssl_(SSL_new(context.get()), SSL_free)
    {
        // The SSL takes over both buffers and frees them with itself. The first holds cipher that
        // has arrived, the second cipher that is to leave.
        SSL_set_bio(ssl_.get(), BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
        isHost ? SSL_set_accept_state(ssl_.get()) : SSL_set_connect_state(ssl_.get());
    }

    void arrived(std::string_view cipher) { BIO_write(SSL_get_rbio(ssl_.get()), cipher.data(), static_cast<int>(cipher.size())); }

    // False when the other side doesn't speak TLS.
    bool shakeHands() { return succeeded(SSL_do_handshake(ssl_.get())); }
    bool ready() const { return SSL_is_init_finished(ssl_.get()); }
    SSL* handle() { return ssl_.get(); }

    void write(std::string_view plain)
    {
        if (!plain.empty())
            SSL_write(ssl_.get(), plain.data(), static_cast<int>(plain.size()));
    }

    bool read(std::string& plain)
    {
        char part[16384];
        int size = 0;
        while ((size = SSL_read(ssl_.get(), part, sizeof part)) > 0)
            plain.append(part, static_cast<std::size_t>(size));
        // The loop ends with a failed read in any case. It is no fault if TLS merely waits for
        // more cipher.
        return succeeded(size);
    }

    std::string toSend()
    {
        std::string cipher(BIO_pending(SSL_get_wbio(ssl_.get())), '\0');
        if (!cipher.empty())
            BIO_read(SSL_get_wbio(ssl_.get()), cipher.data(), static_cast<int>(cipher.size()));
        return cipher;
    }

private:
    bool succeeded(int result)
    {
        const int error = SSL_get_error(ssl_.get(), result);
        // SSL_get_error() also looks into the error queue of the thread, which all lines share.
        // What one line left there would be taken for a fault of the next.
        ERR_clear_error();
        return result > 0 || error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE;
    }

    TlsContext context_;
    std::unique_ptr<SSL, decltype(&SSL_free)> ssl_;
};

// What both ends have in common. A subclass decides in open() when the line stands, and in
// trusts() whether the certificate of the other side will do.
class TcpPipe : public Pipe {
public:
    TcpPipe(int socket, std::size_t mostAtOnce) : socket_(socket), mostAtOnce_(mostAtOnce) {}
    ~TcpPipe() override { hangUp(); }
    TcpPipe(const TcpPipe&) = delete;
    TcpPipe& operator=(const TcpPipe&) = delete;

    State state() override
    {
        if (state_ == State::Opening)
            open();
        else if (state_ == State::Open)
            flush();
        // What arrived before the break can still be fetched, so the line counts as open until
        // receive() has taken it.
        return state_ == State::Closed && !arrived_.empty() ? State::Open : state_;
    }

    void send(std::string_view bytes) override
    {
        if (tls_)
            tls_->write(bytes);
        else
            outgoing_.append(bytes);
        if (!gathers_)
            flush();
    }

    void flush() override
    {
        if (tls_)
            outgoing_ += tls_->toSend();
        while (!outgoing_.empty() && socket_ >= 0) {
            // Without MSG_NOSIGNAL a broken line would end the program by SIGPIPE. The socket may
            // take a part only; the rest waits for the next flush(), which state() brings too.
            const ssize_t size = ::send(socket_, outgoing_.data(), outgoing_.size(), MSG_NOSIGNAL);
            if (size >= 0)
                outgoing_.erase(0, static_cast<std::size_t>(size));
            else if (errno == EAGAIN || errno == EWOULDBLOCK)
                break;
            else if (errno != EINTR)
                hangUp();
        }
    }

    std::string receive() override
    {
        if (state_ == State::Open)
            readSocket();
        return std::exchange(arrived_, {});
    }

    std::size_t waiting() const override { return outgoing_.size(); }

protected:
    virtual void open() = 0;
    virtual bool trusts(SSL*) { return true; }

    void speakTls(const TlsContext& context, bool isHost) { tls_ = std::make_unique<Tls>(context, isHost); }

    void shakeHands()
    {
        // One step of the handshake, which open() repeats until it is done: first what the other
        // side sent, then TLS, then the answer.
        readSocket();
        if (state_ == State::Closed)
            return;
        if (!tls_->shakeHands())
            return hangUp();
        // The last step may leave an answer too. It has to go out before ready() is asked, because
        // the other side still waits for it.
        flush();
        if (!tls_->ready())
            return;
        if (trusts(tls_->handle()))
            state_ = State::Open;
        else
            hangUp();
    }

    void hangUp()
    {
        if (socket_ >= 0)
            ::close(socket_);
        // A second call then closes nothing; the old number may belong to another file by that
        // time.
        socket_ = -1;
        state_ = State::Closed;
    }

    int socket_ = -1;
    State state_ = State::Opening;
    std::unique_ptr<Tls> tls_;
    bool isDry_ = false;    // everything has been read
    bool gathers_ = false;  // what is sent, until somebody says that it is all

private:
    void readSocket()
    {
        char part[16384];
        std::size_t total = 0;
        // The limit keeps one busy line from holding up the others. isDry_ is set only when the
        // socket has nothing left, so a line that stops at the limit still has news, though epoll
        // won't report the rest again. With 8 KiB at once, 20 KiB take three calls of 8, 8 and 4,
        // and the third finds the socket dry.
        while (state_ != State::Closed && total < mostAtOnce_) {
            const ssize_t size = ::recv(socket_, part, std::min(sizeof part, mostAtOnce_ - total), 0);
            if (size < 0 && errno == EINTR)
                continue;
            if (size < 0 && (errno == EAGAIN || errno == EWOULDBLOCK)) {
                isDry_ = true;
                break;
            }
            if (size <= 0) {
                hangUp();
                break;
            }
            total += static_cast<std::size_t>(size);
            const std::string_view bytes{part, static_cast<std::size_t>(size)};
            if (tls_)
                tls_->arrived(bytes);
            else
                arrived_.append(bytes);
        }
        // Runs after a break as well, so what came before it is still deciphered. Until the
        // handshake is done the cipher belongs to shakeHands().
        if (tls_ && tls_->ready() && !tls_->read(arrived_))
            hangUp();
    }

    std::size_t mostAtOnce_;
    std::string outgoing_;
    std::string arrived_;
};

void makeQuick(int socket)
{
    const int yes = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
}

class ClientPipe final : public TcpPipe {
public:
    ClientPipe(const std::string& host, int port, std::shared_ptr<KnownHosts> known, TlsContext tls, Secrecy secrecy)
        : TcpPipe(-1, std::numeric_limits<std::size_t>::max()),
          host_(host),
          port_(port),
          known_(std::move(known)),
          tlsContext_(std::move(tls)),
          secrecy_(secrecy)
    {
        Address address;
        // AI_NUMERICHOST accepts only a written number and asks nobody, so this doesn't wait. A
        // name fails here and goes to the thread; localhost is replaced to spare it that way.
        if (lookUp(host == "localhost" ? "127.0.0.1" : host, port, AI_NUMERICHOST, address)) {
            dial(address);
            return;
        }
        // Asking for a name can take seconds.
        answer_ = std::make_shared<Answer>();
        // The thread shares the Answer and has its own host and port, so the pipe may go before it
        // ends.
        std::thread{[answer = answer_, host, port] {
            answer->found = lookUp(host, port, 0, answer->address);
            // Has to come last: open() touches the rest only after it has seen this, and the
            // atomic makes sure that the rest is visible by then.
            answer->done = true;
        }}.detach();
    }

    std::string fingerprint() const override { return fingerprint_; }
    bool isOfAnother() const override { return isOfAnother_; }

private:
    struct Answer {
        Address address;
        bool found = false;
        std::atomic<bool> done = false;
    };

    void dial(const Address& address)
    {
        secret_ = secrecy_ == Secrecy::Always || !address.isThisMachine();
        socket_ = ::socket(address.storage.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (socket_ < 0)
            return hangUp();
        makeQuick(socket_);
        // A socket that doesn't block answers EINPROGRESS while it connects; open() learns later
        // how it went.
        if (::connect(socket_, reinterpret_cast<const sockaddr*>(&address.storage), address.size) < 0 && errno != EINPROGRESS)
            hangUp();
    }

    void open() override
    {
        // Goes through name, connection and TLS as far as they have come. A step that isn't
        // finished returns, and the next state() asks again.
        if (answer_) {
            if (!answer_->done)
                return;
            const auto answer = std::exchange(answer_, nullptr);
            if (!answer->found)
                return hangUp();
            dial(answer->address);
        }
        if (tls_)
            return shakeHands();
        pollfd writable{socket_, POLLOUT, 0};
        if (state_ == State::Closed || ::poll(&writable, 1, 0) == 0)
            return;
        // Writable means only that the attempt is over. Whether it succeeded stands in SO_ERROR.
        int error = 0;
        socklen_t size = sizeof error;
        ::getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size);
        if (error != 0)
            return hangUp();
        if (!secret_) {
            state_ = State::Open;
            return;
        }
        speakTls(tlsContext_, false);
        shakeHands();
    }

    bool trusts(SSL* ssl) override
    {
        const std::unique_ptr<X509, decltype(&X509_free)> certificate{SSL_get1_peer_certificate(ssl), X509_free};
        fingerprint_ = fingerprintOf(certificate.get());
        // Hands over the fingerprint of the key besides that of the certificate. A refusal makes
        // shakeHands() hang up, and isOfAnother() then tells why.
        isOfAnother_ = !known_->accept(host_, port_, fingerprintOf(certificate.get(), X509_pubkey_digest), fingerprint_);
        if (isOfAnother_)
            engine::logError("{}:{} shows another key than at the first visit", host_, port_);
        return !isOfAnother_;
    }

    std::string host_;
    int port_;
    std::shared_ptr<KnownHosts> known_;
    TlsContext tlsContext_;
    Secrecy secrecy_;
    std::shared_ptr<Answer> answer_;
    bool secret_ = false;
    bool isOfAnother_ = false;
    std::string fingerprint_;
};

class HostPipe final : public TcpPipe {
public:
    HostPipe(int socket, const Address& peer, TlsContext tls)
        : TcpPipe(socket, mostReadAtOnce), remote_(!peer.isThisMachine()), from_(peer.household()), tlsContext_(std::move(tls))
    {
        gathers_ = true;
    }

    // The listener saw something on the socket.
    void wake()
    {
        isDry_ = false;
        if (onNews)
            onNews();
    }
    // A closed line has news too, though nothing more comes: its owner has to learn of the end.
    bool hasNews() const override { return !isDry_ || state_ == State::Closed; }
    std::string from() const override { return from_; }
    std::string fingerprint() const override { return tls_ ? fingerprintOf(SSL_CTX_get0_certificate(tlsContext_.get())) : std::string{}; }

private:
    void open() override
    {
        if (tls_)
            return shakeHands();
        // Any TLS greeting begins with this byte, none of ours does.
        constexpr char tlsGreeting = 22;
        char first = 0;
        // MSG_PEEK leaves the byte in the socket, where TLS or receive() finds it again as the
        // first.
        const ssize_t size = ::recv(socket_, &first, 1, MSG_PEEK);
        if (size == 0 || (size < 0 && errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR))
            return hangUp();
        if (size < 0) {
            // An interrupted call says nothing about the socket. If the line counted as dry then,
            // a byte already there might not wake it any more.
            isDry_ = errno != EINTR;
            return;
        }
        if (first == tlsGreeting) {
            speakTls(tlsContext_, true);
            shakeHands();
        } else if (remote_) {
            hangUp();
        } else {
            state_ = State::Open;
        }
    }

    bool remote_;
    std::string from_;
    TlsContext tlsContext_;
};

// A program may have as many files open as the system allows at most. Some stay free for the world's own: a database that
// can't open its files keeps nothing.
rlim_t raiseFileLimit()
{
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
    ::getrlimit(RLIMIT_NOFILE, &files);
    return files.rlim_cur;
}

} // namespace

PipeOpener tcpOpener(std::filesystem::path knownHosts, Secrecy secrecy)
{
    const auto known = std::make_shared<KnownHosts>(std::move(knownHosts));
    const TlsContext tls = clientTls();
    return [known, tls, secrecy](const std::string& host, int port) -> std::unique_ptr<Pipe> {
        return std::make_unique<ClientPipe>(host, port, known, tls, secrecy);
    };
}

TcpListener::TcpListener(const std::string& address, int port, const std::filesystem::path& certificateFolder)
    : socket_(-1), traffic_(::epoll_create1(EPOLL_CLOEXEC)), mostFiles_(raiseFileLimit()), tls_(hostTls(certificateFolder))
{
    Address place;
    if (!lookUp(address, port, AI_PASSIVE, place))
        throw std::runtime_error{"no address " + address};
    socket_ = ::socket(place.storage.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // Lets a host that starts again take its port while old connections still fade out.
    const int yes = 1;
    ::setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    if (::bind(socket_, reinterpret_cast<const sockaddr*>(&place.storage), place.size) < 0 || ::listen(socket_, 512) < 0)
        throw std::system_error{errno, std::generic_category(), "port " + std::to_string(port)};
    // The data stays null, which tells the listener's own events in wait() from those of a line.
    epoll_event event{};
    // EPOLLET reports a change once, so somebodyKnocks_ remembers it until accept4() finds nobody
    // waiting.
    event.events = EPOLLIN | EPOLLET;
    ::epoll_ctl(traffic_, EPOLL_CTL_ADD, socket_, &event);
}

TcpListener::~TcpListener()
{
    ::close(socket_);
    ::close(traffic_);
}

int TcpListener::port() const
{
    Address address;
    address.size = sizeof address.storage;
    ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address.storage), &address.size);
    // The port lies at the same place in the older and the newer kind of address, so this serves
    // both.
    return ntohs(reinterpret_cast<const sockaddr_in&>(address.storage).sin_port);
}

std::vector<std::unique_ptr<Pipe>> TcpListener::accept()
{
    std::vector<std::unique_ptr<Pipe>> lines;
    // When the limit ends the loop, somebodyKnocks_ stays true and the next call goes on without a
    // new event.
    while (somebodyKnocks_ && lines.size() < mostLinesAtOnce) {
        Address peer;
        peer.size = sizeof peer.storage;
        const int socket = ::accept4(socket_, reinterpret_cast<sockaddr*>(&peer.storage), &peer.size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) {
            // Any other fault, such as too many files, is tried again at the next call.
            somebodyKnocks_ = errno != EAGAIN && errno != EWOULDBLOCK;
            return lines;
        }
        // A new file gets the lowest free number, so the number tells how many are open. With 1024
        // allowed, 959 is taken and 960 refused, as 960 + 64 reaches the limit.
        if (static_cast<rlim_t>(socket) + filesForTheWorld >= mostFiles_) {
            engine::logWarning("no more lines: {} files are open", socket);
            ::close(socket);
            continue;
        }
        makeQuick(socket);
        auto line = std::make_unique<HostPipe>(socket, peer, tls_);
        epoll_event event{};
        // EPOLLOUT wakes a line whose socket has room again, so that the next state() sends what
        // waited.
        event.events = EPOLLIN | EPOLLOUT | EPOLLRDHUP | EPOLLET;
        event.data.ptr = line.get();
        ::epoll_ctl(traffic_, EPOLL_CTL_ADD, socket, &event);  // ends by itself when the line closes its socket
        lines.push_back(std::move(line));
    }
    return lines;
}

void TcpListener::wait(std::chrono::milliseconds longest)
{
    std::array<epoll_event, 256> events;
    int timeout = static_cast<int>(longest.count());
    int count = 0;
    do {
        count = ::epoll_wait(traffic_, events.data(), static_cast<int>(events.size()), timeout);
        for (int i = 0; i < count; ++i) {
            // onNews must not destroy a line here, since a later event of the same batch may still
            // point to it.
            if (auto* const line = static_cast<HostPipe*>(events[i].data.ptr))
                line->wake();
            else
                somebodyKnocks_ = true;
        }
        // Only the first look may wait. A full batch means that there may be more: 300 events come
        // as 256 and 44, and the 44 end the loop.
        timeout = 0;
    } while (count == static_cast<int>(events.size()));
}
