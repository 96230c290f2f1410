#include "platform/system/NetworkAddress.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>

namespace Platform {

namespace {

// The IPv4 addresses whose first bits equal those of `start`.
struct Network {
    uint32_t start;
    int prefixBits;
};
constexpr Network privateNetworks[] = {
    {0x00000000, 8},   // 0.0.0.0, this machine
    {0x0a000000, 8},   // 10.0.0.0
    {0x64400000, 10},  // 100.64.0.0, shared by the customers of a provider
    {0x7f000000, 8},   // 127.0.0.0, loopback
    {0xa9fe0000, 16},  // 169.254.0.0, link-local
    {0xac100000, 12},  // 172.16.0.0
    {0xc0a80000, 16},  // 192.168.0.0
};

// An IPv4 address, in host byte order.
bool IsPublic(uint32_t address) {
    return std::ranges::none_of(privateNetworks, [address](const Network& network) {
        return (address ^ network.start) >> (32 - network.prefixBits) == 0;
    });
}

bool IsPublic(const in6_addr& address) {
    auto* bytes = address.s6_addr;
    auto startsWith = [bytes](std::string_view prefix) {
        return std::memcmp(bytes, prefix.data(), prefix.size()) == 0;
    };
    auto ipv4At = [bytes](int index) {
        uint32_t ipv4;
        std::memcpy(&ipv4, bytes + index, sizeof ipv4);
        return ntohl(ipv4);
    };
    using namespace std::string_view_literals;
    constexpr auto nat64 = "\x00\x64\xff\x9b\0\0\0\0\0\0\0\0"sv;  // 64:ff9b::, for IPv4 via a gateway
    constexpr auto tunnel = "\x20\x02"sv;                         // 2002::, for IPv6 via IPv4 ("6to4")
    if (IN6_IS_ADDR_V4MAPPED(&address) || startsWith(nat64)) return IsPublic(ipv4At(12));
    if (startsWith(tunnel)) return IsPublic(ipv4At(2));
    return (bytes[0] & 0xe0) == 0x20;  // 2000::/3, to which all other public addresses belong
}

// Compares the address and the port.
bool AreEqual(const sockaddr& a, const sockaddr& b) {
    if (a.sa_family != b.sa_family) return false;
    if (a.sa_family == AF_INET) {
        auto &first = reinterpret_cast<const sockaddr_in&>(a),
             &second = reinterpret_cast<const sockaddr_in&>(b);
        return first.sin_port == second.sin_port && first.sin_addr.s_addr == second.sin_addr.s_addr;
    }
    auto &first = reinterpret_cast<const sockaddr_in6&>(a),
         &second = reinterpret_cast<const sockaddr_in6&>(b);
    return first.sin6_port == second.sin6_port && IN6_ARE_ADDR_EQUAL(&first.sin6_addr, &second.sin6_addr);
}

}  // namespace

bool IsPublicAddress(const sockaddr& address) {
    if (address.sa_family == AF_INET)
        return IsPublic(ntohl(reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr));
    return address.sa_family == AF_INET6 &&
           IsPublic(reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
}

bool HostHasAddress(const std::string& url, const sockaddr& address) {
    std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return false;
    auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parts.get(), which, &text, CURLU_DEFAULT_PORT);
        std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    auto host = part(CURLUPART_HOST);
    if (host.starts_with('['))  // IPv6
        host = host.substr(1, host.size() - 2);
    addrinfo* list = nullptr;
    if (getaddrinfo(host.c_str(), part(CURLUPART_PORT).c_str(), nullptr, &list) != 0) return false;
    bool isFound = false;
    for (auto* entry = list; entry; entry = entry->ai_next) isFound |= AreEqual(*entry->ai_addr, address);
    freeaddrinfo(list);
    return isFound;
}

}  // namespace Platform
