#include "server/store/Networks.h"

#include <boost/asio/ip/network_v6.hpp>

namespace game::server {

std::string LineOf(const std::string& address) {
    constexpr int kBits = 48;
    boost::system::error_code isOther;
    const auto wide = boost::asio::ip::make_address_v6(address, isOther);
    return isOther ? address : boost::asio::ip::network_v6(wide, kBits).canonical().to_string();
}

}
