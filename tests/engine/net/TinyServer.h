// Web servers on this machine, for tests of requests.
#pragma once
#include <arpa/inet.h>
#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

// A port of its own. Whoever calls there waits until somebody accepts the call.
class Listener {
public:
    explicit Listener(int longestQueue) {
        socklen_t size = sizeof address;
        const auto place = reinterpret_cast<sockaddr*>(&address);
        EXPECT_EQ(bind(handle, place, size), 0);
        EXPECT_EQ(listen(handle, longestQueue), 0);
        getsockname(handle, place, &size);
    }
    ~Listener() { close(handle); }
    Listener(const Listener&) = delete;

    std::string Url() const { return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/"; }

    const int handle = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
};

// Hears one request of each connection, and answers with whatever bytes the test gives, however wrong they
// are.
class TinyServer {
public:
    // Called on the server's thread. An empty answer leaves the client waiting, and so does one that says
    // "keep-alive" with whatever is asked next on its connection.
    using Answer = std::function<std::string(const std::string& request)>;

    explicit TinyServer(Answer answer) : answer(std::move(answer)) {
        url = listener.Url();
        thread = std::thread([this] { Serve(); });
    }
    ~TinyServer() {
        shutdown(listener.handle, SHUT_RDWR); // ends Serve
        thread.join();
        for (const int client : waiting) close(client);
    }
    TinyServer(const TinyServer&) = delete;

    std::string url; // ends with a slash

private:
    void Serve() {
        while (true) {
            const int client = accept(listener.handle, nullptr, nullptr);
            if (client < 0) return;
            const std::string bytes = answer(Read(client));
            (void)!write(client, bytes.data(), bytes.size()); // it may have gone
            const bool keeps = bytes.empty() || bytes.find("keep-alive") != bytes.npos;
            if (keeps)
                waiting.push_back(client);
            else
                close(client);
        }
    }
    static std::string Read(int client) {
        std::string request;
        char part[4096];
        while (!IsWhole(request)) {
            const ssize_t size = read(client, part, sizeof part);
            if (size <= 0) break;
            request.append(part, std::size_t(size));
        }
        return request;
    }
    static bool IsWhole(const std::string& request) {
        constexpr std::string_view kEndOfHead = "\r\n\r\n", kLength = "Content-Length: ";
        const std::size_t head = request.find(kEndOfHead), length = request.find(kLength);
        if (head == request.npos) return false;
        const std::size_t body =
            length == request.npos ? 0 : std::stoul(request.substr(length + kLength.size()));
        return request.size() >= head + kEndOfHead.size() + body;
    }

    const Answer answer;
    const Listener listener{8};
    std::vector<int> waiting; // clients that were left so
    std::thread thread;
};
