#include "engine/net/Http.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"

#include <atomic>
#include <csignal>
#include <curl/curl.h>
#include <regex>
#include <strings.h>

namespace engine {

namespace {
using HttpClock = std::chrono::steady_clock;

constexpr long kConnectSeconds = 20;
constexpr long kStallSeconds = 60, kLeastSpeed = 500; // bytes a second, or else it has stalled
constexpr std::size_t kMostHeaders = 64 << 10;        // bytes of all
constexpr long kIdleSeconds = 25;        // that a connection is kept; the game's server closes it after 30
constexpr std::chrono::seconds kDead{4}; // without an answer, on a connection that was kept

void CheckHeader(const std::string& name, const std::string& value) {
    if ((name + value).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos)
        throw Fault("an HTTP header can't hold a line break: " + name);
}

// On this machine or in its own networks, where no proxy leads: an address of these, or a plain name.
bool IsNear(const std::string& url) {
    static const std::regex near(
        R"(https?://(127\.0\.0\.1|(10|192\.168|169\.254|172\.(1[6-9]|2\d|3[01]))\.[\d.]+)"
        R"(|100\.(6[4-9]|[7-9]\d|1[01]\d|12[0-7])\.[\d.]+)" // as some VPNs give them
        R"(|\[(::1|f[cd][\da-f]{2}:[^\]]*|fe[89ab][\da-f]:[^\]]*)\]|[^.:/\[]+|[^:/]+\.local)([:/]|$))",
        std::regex::icase);
    return std::regex_search(url, near, std::regex_constants::match_continuous);
}
}

// One transfer as the network thread sees it. The main thread touches only what is atomic.
struct HttpTransfer::Exchange {
    HttpRequest request;
    HttpReply reply;
    HttpTransfer* transfer = nullptr; // which owns this; main thread only
    std::atomic<std::uint64_t> received = 0, expected = 0;

    CURL* curl = nullptr;
    curl_slist* headers = nullptr;
    HttpClock::time_point startedAt;
    bool isAnswering = false;
    std::size_t headerSize = 0; // with those of redirections
    char error[CURL_ERROR_SIZE] = {};

    ~Exchange() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }

    void Prepare() {
        curl = curl_easy_init();
        if (!curl) throw std::bad_alloc();
        auto set = [this](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
        bool isSecure = request.url.starts_with("https:");
        const PinnedUrl address(request.url);
        set(CURLOPT_URL, address.url.c_str());
        if (!address.key.empty()) {
            set(CURLOPT_PINNEDPUBLICKEY, address.key.c_str());
            set(CURLOPT_SSL_VERIFYPEER, 0L);
            set(CURLOPT_SSL_VERIFYHOST, 0L);
        }
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        if (IsNear(address.url)) set(CURLOPT_PROXY, ""); // or else by the variables https_proxy and no_proxy
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_USERAGENT, "Lanecrest");
        set(CURLOPT_ERRORBUFFER, error);
        set(CURLOPT_PRIVATE, this);
        set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
        set(CURLOPT_MAXAGE_CONN, kIdleSeconds);
        set(CURLOPT_LOW_SPEED_LIMIT, kLeastSpeed);
        set(CURLOPT_LOW_SPEED_TIME, kStallSeconds);
        set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
        set(CURLOPT_MAXFILESIZE_LARGE, curl_off_t(request.sizeLimit));
        if (request.method == "POST") {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_FRESH_CONNECT, request.mayRepeat ? 0L : 1L);
            set(CURLOPT_POSTFIELDS, request.body.data());
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        } else if (request.method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        }
        for (auto& [name, value] : request.headers)
            headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": ") + value).c_str());
        headers = curl_slist_append(headers, "Expect:"); // else large bodies wait for leave to be sent
        set(CURLOPT_HTTPHEADER, headers);

        set(CURLOPT_WRITEDATA, this);
        set(
            CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
                bool isTaken = false;
                RunGuarded("HTTP", [&] { isTaken = static_cast<Exchange*>(self)->TakeBody({data, size}); });
                return isTaken ? size : 0;
            });
        set(CURLOPT_HEADERDATA, this);
        set(
            CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
                bool isTaken = false;
                RunGuarded("HTTP", [&] { isTaken = static_cast<Exchange*>(self)->TakeHeader({data, size}); });
                return isTaken ? size : 0;
            });
    }

    bool TakeBody(std::string_view data) {
        if (reply.body.empty()) {
            curl_off_t length = 0;
            curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
            expected = std::uint64_t(std::max<curl_off_t>(length, 0));
        }
        if (reply.body.size() + data.size() > request.sizeLimit) {
            reply.error = "the reply is too large";
            return false;
        }
        reply.body += data;
        received = reply.body.size();
        return true;
    }
    bool TakeHeader(std::string_view line) {
        isAnswering = true;
        headerSize += line.size();
        if (headerSize > kMostHeaders) {
            reply.error = "the reply has too many headers";
            return false;
        }
        if (line.starts_with("HTTP/")) { // of a redirection, then of its target
            reply.headers.clear();
            reply.body.clear();
        }
        std::size_t colon = line.find(':');
        if (colon == line.npos) return true;
        reply.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
        const auto& [name, target] = reply.headers.back();
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        const bool leadsOn = status / 100 == 3 && strcasecmp(name.c_str(), "Location") == 0;
        if (!leadsOn || OriginOf(target) == OriginOf("")) return true;
        reply.error = "it leads to another server: " + target;
        return false;
    }
    // Scheme, host and port of an address, which may begin at that of the request.
    std::string OriginOf(const std::string& address) const {
        const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
        const std::string start = PinnedUrl(request.url).url;
        std::string origin;
        for (const std::string& next : {start, address})
            if (!next.empty() && curl_url_set(url.get(), CURLUPART_URL, next.c_str(), 0) != CURLUE_OK)
                return "";
        for (const CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
            char* text = nullptr;
            if (curl_url_get(url.get(), part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) origin += text;
            curl_free(text);
            origin += ' ';
        }
        return origin;
    }

    // It was sent on a connection that leads nowhere any more, though nobody has said so. One that is still
    // being made has sent nothing, and has limits of its own.
    bool IsLost() const {
        long opened = 0, sent = 0;
        curl_easy_getinfo(curl, CURLINFO_NUM_CONNECTS, &opened);
        curl_easy_getinfo(curl, CURLINFO_REQUEST_SIZE, &sent);
        return !isAnswering && opened == 0 && sent > 0 && HttpClock::now() - startedAt > kDead;
    }

    void Finish(CURLcode result) {
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        reply.status = int(status);
        reply.isNetworkError = result != CURLE_OK;
        reply.isHttpError = !reply.isNetworkError && status >= 400;
        reply.hasOtherKey = result == CURLE_SSL_PINNEDPUBKEYNOTMATCH ||
                            result == CURLE_PEER_FAILED_VERIFICATION ||
                            result == CURLE_SSL_CACERT_BADFILE; // a machine that trusts no authority
        if (reply.isNetworkError && reply.error.empty())
            reply.error = *error ? error : curl_easy_strerror(result);
        if (reply.isHttpError) reply.error = Concat("HTTP status ", status);
    }
};

class HttpTransfer::Client {
public:
    static Client& Get() {
        static Client client;
        return client;
    }
    ~Client() {
        thread.request_stop();
        curl_multi_wakeup(multi);
        thread.join();
        running.insert(running.end(), added.begin(), added.end());
        for (auto& exchange : running) curl_multi_remove_handle(multi, exchange->curl);
        running.clear();
        curl_multi_cleanup(multi);
    }

    void Add(std::shared_ptr<Exchange> exchange) {
        std::lock_guard lock(mutex);
        added.push_back(std::move(exchange));
        curl_multi_wakeup(multi);
    }

private:
    void Work(std::stop_token stop) {
        sigset_t pipe;
        sigemptyset(&pipe);
        sigaddset(&pipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe, nullptr); // a peer that hangs up is an error value, not a signal
        while (!stop.stop_requested()) {
            RunGuarded("HTTP", [this] { Step(); });
            curl_multi_poll(multi, nullptr, 0, running.empty() ? 60'000 : 500, nullptr);
        }
    }
    void Step() {
        StartAdded();
        RepeatLost();
        int active = 0, left = 0;
        curl_multi_perform(multi, &active);
        while (CURLMsg* message = curl_multi_info_read(multi, &left))
            if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
    }
    void StartAdded() {
        std::vector<std::shared_ptr<Exchange>> fresh;
        {
            std::lock_guard lock(mutex);
            fresh.swap(added);
        }
        for (auto& exchange : fresh) {
            if (RunGuarded("HTTP", [&] { exchange->Prepare(); })) {
                Start(*exchange);
                running.push_back(std::move(exchange));
            } else {
                exchange->Finish(CURLE_OUT_OF_MEMORY);
                Answer(std::move(exchange));
            }
        }
    }
    void Start(Exchange& exchange) {
        // Connections from before the last loss are as dead.
        const auto since = std::chrono::ceil<std::chrono::seconds>(HttpClock::now() - lastLoss);
        curl_easy_setopt(exchange.curl, CURLOPT_MAXLIFETIME_CONN, std::max(1L, long(since.count())));
        exchange.startedAt = HttpClock::now();
        curl_multi_add_handle(multi, exchange.curl);
    }
    void RepeatLost() {
        for (auto& exchange : running) {
            if (!exchange->IsLost()) continue;
            lastLoss = HttpClock::now();
            curl_multi_remove_handle(multi, exchange->curl);
            curl_easy_setopt(exchange->curl, CURLOPT_FRESH_CONNECT, 1L);
            Start(*exchange);
        }
    }
    void Finish(CURL* curl, CURLcode result) {
        auto found = std::find_if(running.begin(), running.end(),
                                  [&](auto& exchange) { return exchange->curl == curl; });
        std::shared_ptr<Exchange> exchange = std::move(*found);
        running.erase(found);
        exchange->Finish(result);
        curl_multi_remove_handle(multi, curl);
        Answer(std::move(exchange));
    }
    static void Answer(std::shared_ptr<Exchange> exchange) {
        MainThread::Post([exchange = std::move(exchange)] {
            HttpTransfer* const transfer = exchange->transfer;
            transfer->reply = std::move(exchange->reply);
            transfer->isDone = true;
            auto done = std::exchange(transfer->done, nullptr);
            if (done) done(transfer->reply);
        });
    }

    CURLM* multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
    std::mutex mutex;
    std::vector<std::shared_ptr<Exchange>> added; // by the main thread
    std::vector<std::shared_ptr<Exchange>> running;
    HttpClock::time_point lastLoss = HttpClock::now();                 // of a request on a dead connection
    std::jthread thread{[this](std::stop_token stop) { Work(stop); }}; // last: it uses all of the above
};

PinnedUrl::PinnedUrl(const std::string& whole) {
    const std::size_t mark = whole.find("#sha256//");
    url = whole.substr(0, mark);
    if (mark != whole.npos) key = whole.substr(mark + 1);
}

std::string_view HttpReply::Header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (key.size() == name.size() && strncasecmp(key.data(), name.data(), name.size()) == 0) return value;
    return {};
}

float HttpTransfer::Progress() const {
    if (isDone && reply.IsOk()) return 1;
    std::uint64_t expected = exchange->expected;
    return expected ? std::min(1.f, float(exchange->received) / float(expected)) : 0;
}

std::uint64_t HttpTransfer::ReceivedBytes() const { return exchange->received; }

std::shared_ptr<HttpTransfer> SendHttp(HttpRequest request, std::function<void(const HttpReply&)> done) {
    if (request.method != "GET" && request.method != "POST" && request.method != "HEAD")
        throw Fault("unknown HTTP method " + request.method);
    for (auto& [name, value] : request.headers) CheckHeader(name, value);
    auto transfer = std::make_shared<HttpTransfer>();
    transfer->done = std::move(done);
    transfer->exchange = std::make_shared<HttpTransfer::Exchange>();
    transfer->exchange->request = std::move(request);
    transfer->exchange->transfer = transfer.get();
    HttpTransfer::Client::Get().Add({transfer, transfer->exchange.get()}); // keeps the whole transfer
    return transfer;
}

}
