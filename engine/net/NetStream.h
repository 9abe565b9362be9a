// A TCP connection, behind TLS or not, as one type: HTTP and websockets are compiled for it once.
// Brings the network library's headers along, so only .cpp files include it.
#pragma once
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/container/static_vector.hpp>
#include <functional>
#include <memory>

namespace engine {

class NetStream {
    using error_code = boost::beast::error_code;

public:
    using next_layer_type = boost::beast::tcp_stream;
    using executor_type = next_layer_type::executor_type;

    explicit NetStream(next_layer_type plain) : tcp(std::make_unique<next_layer_type>(std::move(plain))) {}
    NetStream(next_layer_type plain, boost::asio::ssl::context& context)
        : tls(std::make_unique<Tls>(std::move(plain), context)) {}

    next_layer_type& next_layer() { return tls ? tls->next_layer() : *tcp; }
    const next_layer_type& next_layer() const { return tls ? tls->next_layer() : *tcp; }
    executor_type get_executor() { return next_layer().get_executor(); }

    bool IsSecure() const { return tls != nullptr; }
    SSL* Connection() { return tls->native_handle(); }
    template <class Check> void VerifyWith(Check check) { tls->set_verify_callback(std::move(check)); }
    void VerifyNothing() { tls->set_verify_mode(boost::asio::ssl::verify_none); }

    // `heard`: what the other side has said already.
    template <class Token> auto async_handshake(boost::asio::ssl::stream_base::handshake_type type,
                                                boost::asio::const_buffer heard, Token&& token) {
        return boost::asio::async_initiate<Token, void(error_code, std::size_t)>(
            [this, type, heard](auto handler) {
                Handshake(type, heard, Once<error_code, std::size_t>(std::move(handler)));
            },
            token);
    }
    template <class Buffers, class Token> auto async_read_some(const Buffers& buffers, Token&& token) {
        return boost::asio::async_initiate<Token, void(error_code, std::size_t)>(
            [this](auto handler, const Buffers& into) {
                Read(FirstOf<ReadBuffers>(into), Once<error_code, std::size_t>(std::move(handler)));
            },
            token, buffers);
    }
    template <class Buffers, class Token> auto async_write_some(const Buffers& buffers, Token&& token) {
        return boost::asio::async_initiate<Token, void(error_code, std::size_t)>(
            [this](auto handler, const Buffers& from) {
                Write(FirstOf<WriteBuffers>(from), Once<error_code, std::size_t>(std::move(handler)));
            },
            token, buffers);
    }

    // Closes a websocket's connection; the network library finds this function by its name.
    template <class Handler>
    friend void async_teardown(boost::beast::role_type role, NetStream& stream, Handler&& handler) {
        stream.TearDown(role, Once<error_code>(std::forward<Handler>(handler)));
    }
    friend void teardown(boost::beast::role_type role, NetStream& stream, error_code& error) {
        stream.TearDownNow(role, error);
    }

private:
    using Tls = boost::beast::ssl_stream<next_layer_type>;
    using ReadBuffers = boost::container::static_vector<boost::asio::mutable_buffer, 8>;
    using WriteBuffers = boost::container::static_vector<boost::asio::const_buffer, 8>;
    using Done = std::function<void(error_code, std::size_t)>;
    using Ended = std::function<void(error_code)>;

    // Handlers can only be moved, and are called once.
    template <class... Results, class Handler>
    static std::function<void(Results...)> Once(Handler&& handler) {
        auto kept = std::make_shared<std::optional<std::decay_t<Handler>>>(std::forward<Handler>(handler));
        return [kept](Results... results) {
            auto called = std::move(**kept);
            kept->reset();
            std::move(called)(results...);
        };
    }
    // "Some" may be less than all: the rest is asked for again.
    template <class Few, class Buffers> static Few FirstOf(const Buffers& buffers) {
        Few few;
        for (auto i = boost::asio::buffer_sequence_begin(buffers);
             i != boost::asio::buffer_sequence_end(buffers); ++i) {
            if (few.size() == few.capacity()) break;
            few.push_back(*i);
        }
        return few;
    }
    void Handshake(boost::asio::ssl::stream_base::handshake_type type, boost::asio::const_buffer heard,
                   Done done);
    void Read(const ReadBuffers& into, Done done);
    void Write(const WriteBuffers& from, Done done);
    void TearDown(boost::beast::role_type role, Ended done);
    void TearDownNow(boost::beast::role_type role, error_code& error);

    std::unique_ptr<next_layer_type> tcp;
    std::unique_ptr<Tls> tls; // one of the two
};

}
