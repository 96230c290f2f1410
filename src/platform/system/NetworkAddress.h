#pragma once
#include <string>

struct sockaddr;

namespace Platform {

// False for addresses of this machine and of private networks: loopback, private, link-local and unique local
// ones, also when they are written as IPv6 addresses.
bool IsPublicAddress(const sockaddr& address);

// Whether `address` belongs to the host and port of a URL. Looks the host up, so it can block.
bool HostHasAddress(const std::string& url, const sockaddr& address);

}  // namespace Platform
