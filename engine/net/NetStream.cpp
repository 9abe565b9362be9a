#include "engine/net/NetStream.h"

#include <boost/beast/websocket/ssl.hpp>

namespace engine {

void TcpStream::Read(const Buffers& into, Done done) {
    constexpr std::size_t kPiece = 4096;                        // more at once could bring work for too long
    const bool isNothing = boost::asio::buffer_size(into) == 0; // so the library puts off a call
    if (!turn || isNothing) return Base::async_read_some(into, std::move(done));
    // `done` keeps whoever reads, and with it this stream.
    auto awaitTurn = [this, done = std::move(done)](error_code error, std::size_t size) {
        if (error) return done(error, size);
        const auto arrival = std::chrono::steady_clock::now();
        turn([this, done, size, arrival] {
            if (!socket().is_open()) // nobody waits for that work any more
                return done(boost::asio::error::operation_aborted, 0);
            if (end) expires_at(*end + (std::chrono::steady_clock::now() - arrival));
            done({}, size);
        });
    };
    Base::async_read_some(boost::beast::buffers_prefix(kPiece, into), std::move(awaitTurn));
}

void NetStream::Handshake(boost::asio::ssl::stream_base::handshake_type type, Ended done) {
    tls->async_handshake(type, std::move(done));
}

void NetStream::Read(const ReadBuffers& into, Done done) {
    if (tls)
        tls->async_read_some(into, std::move(done));
    else
        tcp->async_read_some(into, std::move(done));
}

void NetStream::Write(const WriteBuffers& from, Done done) {
    if (tls)
        tls->async_write_some(from, std::move(done));
    else
        tcp->async_write_some(from, std::move(done));
}

void NetStream::TearDown(boost::beast::role_type role, Ended done) {
    using boost::beast::websocket::async_teardown;
    if (tls)
        async_teardown(role, *tls, std::move(done));
    else
        async_teardown(role, tcp->socket(), std::move(done));
}

void NetStream::TearDownNow(boost::beast::role_type role, error_code& error) {
    using boost::beast::websocket::teardown;
    if (tls)
        teardown(role, *tls, error);
    else
        teardown(role, tcp->socket(), error);
}

}
