#include "server/net/Guests.h"

#include "server/store/Networks.h"

#include <sys/resource.h>

namespace game::server {

namespace {

namespace ip = boost::asio::ip;
using ip::tcp;

constexpr rlim_t kOpenFiles = 16384; // each connection takes one; where the system allows as many
constexpr rlim_t kShare = 4;         // nobody gets more than this part of them,
constexpr rlim_t kMostOfOne = 512;   // nor an address more than this, which is plenty for a school,
constexpr rlim_t kMostOfLine = 2048; // nor all of one line, such as those of a campus

// Lets this program open more files if it can, and returns how many connections a line may have.
std::size_t AllowManyConnections() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return 256;
    if (files.rlim_cur < kOpenFiles) {
        files.rlim_cur = std::min(files.rlim_max, kOpenFiles);
        setrlimit(RLIMIT_NOFILE, &files); // every program may go up to its `rlim_max`
    }
    return std::min(std::min(files.rlim_cur, kOpenFiles) / kShare, kMostOfLine);
}

// A single home has endless addresses of IPv6, all of one network: that stands for them.
std::string AddressOf(const tcp::socket& socket) {
    boost::system::error_code isGone;
    const ip::address address = socket.remote_endpoint(isGone).address();
    if (address.is_v4()) return address.to_string();
    const ip::address_v6 wide = address.to_v6();
    if (wide.is_v4_mapped()) return ip::make_address_v4(ip::v4_mapped, wide).to_string();
    constexpr int kNetworkBytes = 8;
    ip::address_v6::bytes_type bytes = wide.to_bytes();
    std::fill(bytes.begin() + kNetworkBytes, bytes.end(), 0);
    return ip::address_v6(bytes).to_string();
}

// Of whoever has most connections there, that goes which has been silent longest. All strangers count as one,
// so that those who have signed in keep theirs. `here`: not empty.
Guest& FirstToGo(const std::set<Guest*>& here) {
    std::map<PlayerId, int> connections;
    for (const Guest* each : here) connections[each->player]++;
    const auto order = [&](const Guest* each) {
        return std::pair(-connections[each->player], each->heardAt);
    };
    return **std::ranges::min_element(here, {}, order);
}

}

// ---- a guest

Guest::Guest(Guests& all, tcp::socket socket)
    : number(all.NewNumber()), address(AddressOf(socket)), line(LineOf(address)), arrived(std::move(socket)),
      close([this] {
          boost::system::error_code none; // it may be closed already
          arrived.close(none);
      }),
      all(all) {
    all.Add(*this);
}
Guest::~Guest() { all.Remove(*this); }

// ---- all of them

Guests::Guests() : mostOfLine(AllowManyConnections()) {}

void Guests::Add(Guest& guest) {
    AddAt(guest.address, std::min<std::size_t>(mostOfLine, kMostOfOne), guest);
    AddAt(guest.line, mostOfLine, guest);
}

void Guests::AddAt(const std::string& place, std::size_t most, Guest& guest) {
    if (places[place].size() >= most) {
        Guest& gone = FirstToGo(places[place]);
        gone.close();
        Remove(gone);
    }
    places[place].insert(&guest);
}

void Guests::Remove(Guest& guest) {
    for (const std::string& place : {guest.address, guest.line}) {
        const auto here = places.find(place);
        if (here == places.end()) continue;
        here->second.erase(&guest);
        if (here->second.empty()) places.erase(here);
    }
}

}
