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

namespace {

using HttpClock = std::chrono::steady_clock;

constexpr long kConnectSeconds = 20;
constexpr long kStallSeconds = 60, kLeastSpeed = 500; // bytes a second, or else it has stalled
constexpr std::size_t kMostHeaders = 64 << 10;        // bytes of all
constexpr long kIdleSeconds = 25;               // of a kept connection; the game's server closes it after 30
constexpr std::chrono::seconds kMostSilence{4}; // on a connection that was kept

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

// One transfer as the network thread sees it. The main thread touches only what is atomic, until it is over.
struct HttpTransfer::Exchange {
    HttpRequest request;
    HttpReply reply;
    std::atomic<std::uint64_t> received = 0, expected = 0; // bytes of the reply's body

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
        SetAddress();
        SetLimits();
        SetContent();
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_ERRORBUFFER, error);
        Set(CURLOPT_WRITEDATA, this);
        Set(CURLOPT_WRITEFUNCTION, &Receive<&Exchange::TakeBody>);
        Set(CURLOPT_HEADERDATA, this);
        Set(CURLOPT_HEADERFUNCTION, &Receive<&Exchange::TakeHeader>);
    }

    template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(curl, option, value); }

    void SetAddress() {
        const PinnedUrl address(request.url);
        Set(CURLOPT_URL, address.url.c_str());
        if (!address.key.empty()) {
            Set(CURLOPT_PINNEDPUBLICKEY, address.key.c_str());
            Set(CURLOPT_SSL_VERIFYPEER, 0L);
            Set(CURLOPT_SSL_VERIFYHOST, 0L);
        }
        const bool isSecure = request.url.starts_with("https:");
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 5L);
        if (IsNear(address.url)) Set(CURLOPT_PROXY, ""); // or else by the variables https_proxy and no_proxy
    }

    void SetLimits() {
        Set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
        Set(CURLOPT_MAXAGE_CONN, kIdleSeconds);
        Set(CURLOPT_LOW_SPEED_LIMIT, kLeastSpeed);
        Set(CURLOPT_LOW_SPEED_TIME, kStallSeconds);
        Set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
        Set(CURLOPT_MAXFILESIZE_LARGE, curl_off_t(request.sizeLimit));
    }

    void SetContent() {
        if (request.method == "POST") {
            Set(CURLOPT_POST, 1L);
            Set(CURLOPT_FRESH_CONNECT, request.mayRepeat ? 0L : 1L);
            Set(CURLOPT_POSTFIELDS, request.body.data()); // isn't copied
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        } else if (request.method == "HEAD") {
            Set(CURLOPT_NOBODY, 1L);
        }
        Set(CURLOPT_USERAGENT, "Lanecrest");
        for (auto& [name, value] : request.headers)
            headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": ") + value).c_str());
        headers = curl_slist_append(headers, "Expect:"); // else large bodies wait for leave to be sent
        Set(CURLOPT_HTTPHEADER, headers);
    }

    // What isn't taken ends the transfer.
    template <bool (Exchange::*take)(std::string_view)>
    static std::size_t Receive(char* data, std::size_t, std::size_t size, void* self) {
        bool isTaken = false;
        RunGuarded("HTTP", [&] { isTaken = (static_cast<Exchange*>(self)->*take)({data, size}); });
        return isTaken ? size : 0;
    }

    bool TakeBody(std::string_view data) {
        if (reply.body.empty()) { // the first part
            curl_off_t length = 0;
            curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
            expected = std::uint64_t(std::max<curl_off_t>(length, 0));
        }
        if (reply.body.size() + data.size() > request.sizeLimit) return Refuse("the reply is too large");
        reply.body += data;
        received = reply.body.size();
        return true;
    }

    bool TakeHeader(std::string_view line) {
        isAnswering = true;
        headerSize += line.size();
        if (headerSize > kMostHeaders) return Refuse("the reply has too many headers");
        if (line.starts_with("HTTP/")) { // of a redirection, then of its target
            reply.headers.clear();
            reply.body.clear();
        }
        const std::size_t colon = line.find(':');
        if (colon == line.npos) return true;
        reply.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
        const auto& [name, target] = reply.headers.back();
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        const bool isRedirection = status / 100 == 3 && strcasecmp(name.c_str(), "Location") == 0;
        if (!isRedirection || OriginOf(target) == OriginOf("")) return true;
        return Refuse("it leads to another server: " + target);
    }

    bool Refuse(std::string why) {
        reply.error = std::move(why);
        return false;
    }

    // Scheme, host and port of an address as redirections name it: whole, or only what changes.
    std::string OriginOf(const std::string& address) const {
        const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
        const std::string requested = PinnedUrl(request.url).url;
        for (const std::string& next : {requested, address}) // the second changes the first
            if (!next.empty() && curl_url_set(url.get(), CURLUPART_URL, next.c_str(), 0) != CURLUE_OK)
                return "";
        std::string origin;
        for (const CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
            char* text = nullptr;
            if (curl_url_get(url.get(), part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) origin += text;
            curl_free(text);
            origin += ' ';
        }
        return origin;
    }

    // Whether it was sent on a kept connection that leads nowhere any more, though nobody has said so. One
    // that is still being made has sent nothing, and has limits of its own.
    bool IsLost() const {
        long opened = 0, sent = 0;
        curl_easy_getinfo(curl, CURLINFO_NUM_CONNECTS, &opened);
        curl_easy_getinfo(curl, CURLINFO_REQUEST_SIZE, &sent);
        return !isAnswering && opened == 0 && sent > 0 && HttpClock::now() - startedAt > kMostSilence;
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

// The thread of all transfers.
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
        for (auto& transfer : running) curl_multi_remove_handle(multi, transfer->exchange->curl);
        running.clear(); // before what it used goes
        added.clear();
        curl_multi_cleanup(multi);
    }

    void Add(std::shared_ptr<HttpTransfer> transfer) {
        std::lock_guard lock(mutex);
        added.push_back(std::move(transfer));
        curl_multi_wakeup(multi);
    }

private:
    static CURLM* Open() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }
    void Work(std::stop_token stop) {
        sigset_t pipe;
        sigemptyset(&pipe);
        sigaddset(&pipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe, nullptr); // a peer that hangs up is an error value, not a signal
        while (!stop.stop_requested()) {
            RunGuarded("HTTP", [this] { Step(); });
            const int mostMilliseconds = running.empty() ? 60'000 : 500; // whoever adds one wakes it
            curl_multi_poll(multi, nullptr, 0, mostMilliseconds, nullptr);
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
        std::vector<std::shared_ptr<HttpTransfer>> fresh;
        {
            std::lock_guard lock(mutex);
            fresh.swap(added);
        }
        for (auto& transfer : fresh) {
            Exchange& exchange = *transfer->exchange;
            if (RunGuarded("HTTP", [&] { exchange.Prepare(); })) {
                Start(exchange);
                running.push_back(std::move(transfer));
            } else {
                exchange.Finish(CURLE_OUT_OF_MEMORY);
                Answer(std::move(transfer));
            }
        }
    }
    void Start(Exchange& exchange) {
        // It doesn't use connections that were made before the last loss, since they may be dead, too.
        const auto since = std::chrono::ceil<std::chrono::seconds>(HttpClock::now() - lastLoss);
        exchange.Set(CURLOPT_MAXLIFETIME_CONN, std::max(1L, long(since.count())));
        exchange.startedAt = HttpClock::now();
        curl_multi_add_handle(multi, exchange.curl);
    }
    void RepeatLost() {
        for (auto& transfer : running) {
            Exchange& exchange = *transfer->exchange;
            if (!exchange.IsLost()) continue;
            lastLoss = HttpClock::now();
            curl_multi_remove_handle(multi, exchange.curl);
            exchange.Set(CURLOPT_FRESH_CONNECT, 1L);
            Start(exchange);
        }
    }
    void Finish(CURL* curl, CURLcode result) {
        // There is one: all that were given to `multi` are in this list.
        const auto found = std::ranges::find_if(
            running, [curl](auto& transfer) { return transfer->exchange->curl == curl; });
        std::shared_ptr<HttpTransfer> transfer = std::move(*found);
        running.erase(found);
        transfer->exchange->Finish(result);
        curl_multi_remove_handle(multi, curl);
        Answer(std::move(transfer));
    }
    static void Answer(std::shared_ptr<HttpTransfer> transfer) {
        MainThread::Post([transfer = std::move(transfer)] {
            transfer->reply = std::move(transfer->exchange->reply);
            transfer->isDone = true;
            const auto done = std::exchange(transfer->done, nullptr);
            if (done) done(transfer->reply);
        });
    }

    CURLM* const multi = Open();
    std::mutex mutex;
    std::vector<std::shared_ptr<HttpTransfer>> added, running; // the first by the main thread
    HttpClock::time_point lastLoss = HttpClock::now();         // of a request on a dead connection
    // Last: it uses all of the above.
    std::jthread thread{[this](std::stop_token stop) { Work(stop); }};
};

float HttpTransfer::Progress() const {
    if (isDone && reply.IsOk()) return 1;
    const std::uint64_t expected = exchange->expected;
    return expected ? std::min(1.f, float(exchange->received) / float(expected)) : 0;
}

std::uint64_t HttpTransfer::ReceivedBytes() const { return exchange->received; }

std::shared_ptr<HttpTransfer> SendHttp(HttpRequest request, HttpDone done) {
    if (request.method != "GET" && request.method != "POST" && request.method != "HEAD")
        throw Fault("unknown HTTP method " + request.method);
    for (auto& [name, value] : request.headers) CheckHeader(name, value);
    auto transfer = std::make_shared<HttpTransfer>();
    transfer->done = std::move(done);
    transfer->exchange = std::make_shared<HttpTransfer::Exchange>();
    transfer->exchange->request = std::move(request);
    HttpTransfer::Client::Get().Add(transfer);
    return transfer;
}

}
