// Connections as the network library Boost.Beast wants them, for the game's websockets and the server's
// listener. The library calls functions by the names in small letters. A connection is only used in the
// thread that runs its io_context. The library's headers are large: only for .cpp files.
#pragma once
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket/teardown.hpp>
#include <boost/container/static_vector.hpp>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>

namespace engine {

namespace detail {

// A handler of the library, which can only be moved and is called once, as a function of a fixed type.
template <class... Results, class Handler> std::function<void(Results...)> Once(Handler&& handler) {
    auto kept = std::make_shared<std::optional<std::decay_t<Handler>>>(std::forward<Handler>(handler));
    return [kept](Results... results) {
        auto called = std::move(kept->value());
        kept->reset();
        std::move(called)(results...);
    };
}
// Calls `start` with so many of the buffers as `Few` has room for, and with what to call in the end.
// Reading and writing "some" may stop there: the library then asks again for the rest.
template <class Few, class All, class Token, class Start>
auto Transfer(const All& buffers, Token&& token, Start start) {
    return boost::asio::async_initiate<Token, void(boost::beast::error_code, std::size_t)>(
        [start](auto handler, const All& all) {
            Few few;
            const auto end = boost::asio::buffer_sequence_end(all);
            for (auto i = boost::asio::buffer_sequence_begin(all); i != end; ++i)
                if (few.size() < few.capacity()) few.push_back(*i);
            start(few, Once<boost::beast::error_code, std::size_t>(std::move(handler)));
        },
        token, buffers);
}

}

// A TCP connection.
class TcpStream : public boost::beast::tcp_stream {
    using Base = boost::beast::tcp_stream;
    using error_code = boost::beast::error_code;

public:
    using Buffers = boost::container::static_vector<boost::asio::mutable_buffer, 8>;
    using Done = std::function<void(error_code, std::size_t)>;

    using Base::Base;

    // A server sets this, so that what arrives waits for its turn among all connections. It gets the work
    // that a few KB have brought: of TLS, of HTTP, and what follows at once. It has to call that soon, in the
    // same thread. Without this function, the work is done when they arrive.
    //     stream.turn = [&](auto work) { waiting.push_back(std::move(work)); };
    std::function<void(std::function<void()> work)> turn;

    // As those of the base, but the time until its turn doesn't count.
    void expires_at(std::chrono::steady_clock::time_point time) {
        end = time;
        Base::expires_at(time);
    }
    void expires_after(std::chrono::steady_clock::duration time) {
        expires_at(std::chrono::steady_clock::now() + time);
    }
    void expires_never() {
        end.reset();
        Base::expires_never();
    }
    template <class All, class Token> auto async_read_some(const All& buffers, Token&& token) {
        return detail::Transfer<Buffers>(
            buffers, std::forward<Token>(token),
            [this](const Buffers& into, Done done) { Read(into, std::move(done)); });
    }

    // End a websocket on this connection, as on any other.
    template <class Handler>
    friend void async_teardown(boost::beast::role_type role, TcpStream& stream, Handler&& handler) {
        boost::beast::websocket::async_teardown(role, stream.socket(), std::forward<Handler>(handler));
    }
    friend void teardown(boost::beast::role_type role, TcpStream& stream, error_code& error) {
        boost::beast::websocket::teardown(role, stream.socket(), error);
    }

private:
    void Read(const Buffers& into, Done done);

    std::optional<std::chrono::steady_clock::time_point> end; // when it expires
};

// A TCP connection, behind TLS or not, as one type: so HTTP and websockets are compiled only once.
class NetStream {
    using error_code = boost::beast::error_code;

public:
    using next_layer_type = TcpStream;
    using executor_type = TcpStream::executor_type;

    explicit NetStream(TcpStream plain) : tcp(std::make_unique<TcpStream>(std::move(plain))) {}
    NetStream(TcpStream plain, boost::asio::ssl::context& context)
        : tls(std::make_unique<Tls>(std::move(plain), context)) {}

    TcpStream& next_layer() { return tls ? tls->next_layer() : *tcp; }
    const TcpStream& next_layer() const { return tls ? tls->next_layer() : *tcp; }
    executor_type get_executor() { return next_layer().get_executor(); }

    bool IsSecure() const { return tls != nullptr; }
    // ---- only of a secure one
    SSL* Connection() { return tls->native_handle(); }
    template <class Check> void VerifyWith(Check check) { tls->set_verify_callback(std::move(check)); }
    void VerifyNothing() { tls->set_verify_mode(boost::asio::ssl::verify_none); }
    template <class Token>
    auto async_handshake(boost::asio::ssl::stream_base::handshake_type type, Token&& token) {
        return boost::asio::async_initiate<Token, void(error_code)>(
            [this, type](auto handler) { Handshake(type, detail::Once<error_code>(std::move(handler))); },
            token);
    }

    // ---- of both
    template <class All, class Token> auto async_read_some(const All& buffers, Token&& token) {
        return detail::Transfer<ReadBuffers>(
            buffers, std::forward<Token>(token),
            [this](const ReadBuffers& into, Done done) { Read(into, std::move(done)); });
    }
    template <class All, class Token> auto async_write_some(const All& buffers, Token&& token) {
        return detail::Transfer<WriteBuffers>(
            buffers, std::forward<Token>(token),
            [this](const WriteBuffers& from, Done done) { Write(from, std::move(done)); });
    }

    // End a websocket on this connection.
    template <class Handler>
    friend void async_teardown(boost::beast::role_type role, NetStream& stream, Handler&& handler) {
        stream.TearDown(role, detail::Once<error_code>(std::forward<Handler>(handler)));
    }
    friend void teardown(boost::beast::role_type role, NetStream& stream, error_code& error) {
        stream.TearDownNow(role, error);
    }

private:
    using Tls = boost::beast::ssl_stream<TcpStream>;
    using ReadBuffers = TcpStream::Buffers;
    using WriteBuffers = boost::container::static_vector<boost::asio::const_buffer, 8>;
    using Done = TcpStream::Done;
    using Ended = std::function<void(error_code)>;

    void Handshake(boost::asio::ssl::stream_base::handshake_type type, Ended done);
    void Read(const ReadBuffers& into, Done done);
    void Write(const WriteBuffers& from, Done done);
    void TearDown(boost::beast::role_type role, Ended done);
    void TearDownNow(boost::beast::role_type role, error_code& error);

    // One of the two; the other is null.
    std::unique_ptr<TcpStream> tcp;
    std::unique_ptr<Tls> tls;
};

}
