#include "engine/net/NetStream.h"

#include <boost/beast/websocket/ssl.hpp>

namespace engine {

void NetStream::Handshake(boost::asio::ssl::stream_base::handshake_type type, boost::asio::const_buffer heard,
                          Done done) {
    // The network library also wants to be able to call it without `used`.
    tls->async_handshake(
        type, heard, [done = std::move(done)](error_code error, std::size_t used = 0) { done(error, used); });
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
