#include "server/net/OwnAddress.h"

#include "engine/base/Log.h"

#include <boost/asio/ip/udp.hpp>
#include <ifaddrs.h>
#include <linux/in6.h>
#include <net/if.h>
#include <optional>

namespace game::server {

namespace {

using boost::asio::ip::udp;

// A machine may have several addresses of IPv6. Some change each day; this asks for one that stays.
void PreferLastingAddress(udp::socket& way) {
    const int isLasting = IPV6_PREFER_SRC_PUBLIC;
    setsockopt(way.native_handle(), IPPROTO_IPV6, IPV6_ADDR_PREFERENCES, &isLasting, sizeof isLasting);
}

// The address with which this machine would reach others far away, if there is a way. Nothing is sent.
std::optional<std::string> AddressOfWayOut() {
    boost::asio::io_context io;
    for (const char* outside : {"192.0.2.1", "2001:db8::1"}) { // addresses that nobody has
        const udp::endpoint there(boost::asio::ip::make_address(outside), 9);
        const bool isV6 = there.address().is_v6();
        udp::socket way(io);
        boost::system::error_code isClosed;
        way.open(there.protocol(), isClosed);
        if (!isClosed && isV6) PreferLastingAddress(way);
        if (!isClosed) way.connect(there, isClosed);
        if (isClosed) continue;
        const std::string address = way.local_endpoint().address().to_string();
        return isV6 ? engine::Concat('[', address, ']') : address;
    }
    return {};
}

// The first address in any network. For those without a way out, such as two machines and a cable.
std::optional<std::string> AddressInNetwork() {
    std::optional<std::string> found;
    ifaddrs* all = nullptr;
    getifaddrs(&all);
    for (const ifaddrs* each = all; each && !found; each = each->ifa_next) {
        const bool isV4 = each->ifa_addr && each->ifa_addr->sa_family == AF_INET;
        if (!isV4 || (each->ifa_flags & IFF_LOOPBACK) != 0) continue;
        const auto* place = reinterpret_cast<const sockaddr_in*>(each->ifa_addr);
        found = boost::asio::ip::address_v4(ntohl(place->sin_addr.s_addr)).to_string();
    }
    freeifaddrs(all);
    return found;
}

}

std::string AddressForOthers() {
    if (const auto address = AddressOfWayOut()) return *address;
    if (const auto address = AddressInNetwork()) return *address;
    engine::LogWarning(
        "This machine is in no network yet. Once it is, others need its address there in place of"
        " 127.0.0.1");
    return "127.0.0.1";
}

}
