// Requests over HTTP. They run on a thread of their own, but everything here is called, and calls back, on
// the main thread. The game sends its requests by Transport, which tests can replace.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

// "https://10.0.0.5:7421/path#sha256//…" ends in the digest of the server's public key, in Base64. It is
// trusted without an authority that vouches for its certificate.
struct PinnedUrl {
    explicit PinnedUrl(const std::string& whole);
    std::string url, key; // "sha256//…", or empty
};

struct HttpRequest {
    std::string url;            // http or https; certificates are verified, see PinnedUrl
    std::string method = "GET"; // or "POST", "HEAD"
    HttpHeaders headers = {};
    std::string body = {};
    double timeout = 0; // seconds for the whole transfer; 0: as long as data keeps coming
    std::uint64_t sizeLimit = 256 << 20;
    // Whether the server would notice if this POST reached it twice. Only then is it sent on a connection
    // that was kept since an earlier request, and again if no answer begins within seconds: that connection
    // may be dead. Others make a new one, which takes two more ways there and back.
    bool mayRepeat = false;
};

struct HttpReply {
    bool isNetworkError = false; // no complete answer came
    bool isHttpError = false;    // one came, with a status of 400 or more
    bool hasOtherKey = false;    // the server isn't the one that the address names
    int status = 0;
    std::string error = {};
    HttpHeaders headers = {};
    std::string body = {};

    bool IsOk() const { return !isNetworkError && !isHttpError; }
    std::string_view Header(std::string_view name) const; // empty when missing
};

using HttpDone = std::function<void(const HttpReply&)>;

class HttpTransfer {
public:
    bool IsDone() const { return isDone; }
    const HttpReply& Reply() const { return reply; } // once done
    float Progress() const;                          // 0..1 of the reply's body; 0 while its size is unknown
    std::uint64_t ReceivedBytes() const;

private:
    friend std::shared_ptr<HttpTransfer> SendHttp(HttpRequest, HttpDone);
    struct Exchange;
    class Client;
    std::shared_ptr<Exchange> exchange; // never null
    HttpDone done;
    HttpReply reply;
    bool isDone = false;
};

// The transfer goes on when nobody keeps the result. `done` is called once.
std::shared_ptr<HttpTransfer> SendHttp(HttpRequest request, HttpDone done = {});

}
