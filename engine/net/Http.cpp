#include "engine/net/Http.h"

#include "engine/base/Scheduler.h"

#include <curl/curl.h>

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

namespace engine {
namespace {

constexpr std::size_t largestReply = 64u << 20;

// One request on its way. The main thread's handle owns `wanted`; the other thread works as long as it's true.
struct Transfer {
    HttpRequest request;
    std::function<void(const HttpReply&)> answered;
    HttpReply reply;
    std::string form;
    curl_slist* headers = nullptr;
    std::atomic<bool> wanted = true;
    std::atomic<bool> progressPosted = false;

    ~Transfer() { curl_slist_free_all(headers); }
};
using TransferPtr = std::shared_ptr<Transfer>;

std::size_t receive(char* data, std::size_t size, std::size_t count, void* user)
{
    std::string& body = static_cast<Transfer*>(user)->reply.body;
    if (body.size() + size * count > largestReply)
        return 0;
    body.append(data, size * count);
    return size * count;
}

int report(void* user, curl_off_t all, curl_off_t done, curl_off_t, curl_off_t)
{
    Transfer& transfer = **static_cast<TransferPtr*>(user);
    if (transfer.request.progress && done > 0 && !transfer.progressPosted.exchange(true)) {
        scheduler().post([kept = *static_cast<TransferPtr*>(user), done, all] {
            kept->progressPosted = false;
            if (kept->wanted)
                kept->request.progress(done, all);
        });
    }
    return transfer.wanted ? 0 : 1;
}

// The thread that works on all transfers. It starts with the first one and ends with the program.
class Worker {
public:
    static Worker& instance()
    {
        static Worker worker;
        return worker;
    }

    void add(TransferPtr transfer)
    {
        {
            const std::lock_guard lock(mutex_);
            arrived_.push_back(std::move(transfer));
        }
        curl_multi_wakeup(multi_);
    }
    // Some handles live until the very end of the program, and longer than this.
    static void wake()
    {
        if (!isOver_)
            curl_multi_wakeup(instance().multi_);
    }

private:
    Worker()
    {
        scheduler();  // made first, so that it outlives this
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = curl_multi_init();
        thread_ = std::thread([this] { run(); });
    }
    ~Worker()
    {
        isOver_ = ending_ = true;
        curl_multi_wakeup(multi_);
        thread_.join();
        for (auto& [handle, transfer] : running_) {
            curl_multi_remove_handle(multi_, handle);
            curl_easy_cleanup(handle);
        }
        curl_multi_cleanup(multi_);
        curl_global_cleanup();
    }

    void run()
    {
        while (!ending_) {
            begin();
            int count = 0;
            curl_multi_perform(multi_, &count);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                if (message->msg == CURLMSG_DONE)
                    finish(message->easy_handle, message->data.result);
            }
            curl_multi_poll(multi_, nullptr, 0, running_.empty() ? 60'000 : 500, nullptr);
        }
    }

    void begin()
    {
        std::vector<TransferPtr> arrived;
        {
            const std::lock_guard lock(mutex_);
            arrived.swap(arrived_);
        }
        for (TransferPtr& transfer : arrived) {
            CURL* handle = curl_easy_init();
            TransferPtr& kept = running_[handle] = std::move(transfer);
            setUp(handle, kept);
            curl_multi_add_handle(multi_, handle);
        }
    }

    static void setUp(CURL* handle, TransferPtr& transfer)
    {
        const HttpRequest& request = transfer->request;
        curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
        // An address from outside must not turn into a file of this machine.
        curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 5L);
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_TIMEOUT, long(request.timeout.count()));
        curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, receive);
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
        curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, report);
        curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &transfer);
        for (const std::string& header : request.headers)
            transfer->headers = curl_slist_append(transfer->headers, header.c_str());
        curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer->headers);
        for (const auto& [name, value] : request.form)
            transfer->form += (transfer->form.empty() ? "" : "&") + percentEncoded(name) + "=" + percentEncoded(value);
        const std::string& body = request.form.empty() ? request.body : transfer->form;
        if (!body.empty() || !request.form.empty()) {
            curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE, long(body.size()));
            curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.c_str());
        }
    }

    void finish(CURL* handle, CURLcode result)
    {
        const TransferPtr transfer = running_[handle];
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        transfer->reply.status = result == CURLE_OK ? int(status) : 0;
        if (result != CURLE_OK)
            transfer->reply.error = curl_easy_strerror(result);
        curl_multi_remove_handle(multi_, handle);
        curl_easy_cleanup(handle);
        running_.erase(handle);
        scheduler().post([transfer] {
            if (transfer->wanted.exchange(false))
                transfer->answered(transfer->reply);
        });
    }

    inline static bool isOver_ = false;
    CURLM* multi_ = nullptr;
    std::map<CURL*, TransferPtr> running_;  // only the thread's
    std::mutex mutex_;
    std::vector<TransferPtr> arrived_;
    std::atomic<bool> ending_ = false;
    std::thread thread_;
};

}  // namespace

Listener sendHttp(HttpRequest request, std::function<void(const HttpReply&)> answered)
{
    const auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->answered = std::move(answered);
    Worker::instance().add(transfer);
    return Listener(std::shared_ptr<void>(transfer.get(), [transfer](void*) {
        transfer->wanted = false;
        Worker::wake();
    }));
}

static std::string encoded(std::string_view text, std::string_view alsoPlain)
{
    std::string result;
    for (const char letter : text) {
        const bool plain = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9') ||
                           alsoPlain.find(letter) != std::string_view::npos;
        if (plain) {
            result += letter;
        } else {
            constexpr std::string_view digits = "0123456789ABCDEF";
            result += '%';
            result += digits[std::uint8_t(letter) >> 4];
            result += digits[std::uint8_t(letter) & 15];
        }
    }
    return result;
}

std::string percentEncoded(std::string_view text)
{
    return encoded(text, "-._~");
}
std::string encodedPath(std::string_view path)
{
    return encoded(path, "-._~/");
}

}  // namespace engine
