#include "platform/system/Http.h"

#include <curl/curl.h>
#include <strings.h>
#include <sys/socket.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "platform/system/HttpRequest.h"
#include "platform/system/NetworkAddress.h"

namespace Platform::Http {

namespace {

std::atomic<bool> aborted = false;  // set by AbortAll(), and never reset

// Performs one request at a time, and keeps the connections to servers open for later requests. `easy` is the
// request; `multi` runs it, so that Perform() can cancel it at any time.
struct CurlHandles {
    CURLM* multi = curl_multi_init();
    CURL* easy = curl_easy_init();
    ~CurlHandles() {
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }
};

struct PendingReply {
    const HttpRequest& request;
    Reply reply;
    bool isTooLarge = false;
};

// Called by curl for each line of the header.
size_t ReceiveHeader(char* data, size_t /*always 1*/, size_t size, void* userData) {
    auto& reply = static_cast<PendingReply*>(userData)->reply;
    std::string_view line(data, size);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
    // Drop the headers of an earlier response, such as a redirect.
    if (line.starts_with("HTTP/")) reply.headers.all.clear();
    auto colon = line.find(':');
    if (colon == line.npos) return size;
    auto value = line.substr(colon + 1);
    while (!value.empty() && value.front() == ' ') value.remove_prefix(1);
    reply.headers.all.emplace_back(line.substr(0, colon), value);
    return size;
}

size_t ReceiveBody(char* data, size_t /*always 1*/, size_t size, void* userData) {
    auto& pending = *static_cast<PendingReply*>(userData);
    if (pending.reply.body.size() + size > pending.request.byteLimit) {
        pending.isTooLarge = true;
        return 0;  // makes curl cancel the request
    }
    pending.reply.body.append(data, size);
    return size;
}

int ReportProgress(void* userData, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    auto& request = *static_cast<const HttpRequest*>(userData);
    if (request.progress && total > 0)
        *request.progress = static_cast<float>(received) / static_cast<float>(total);
    return 0;  // continue the request
}

// Hosts that are accessed directly: those that the user has configured, and always this machine, since a
// proxy would take "localhost" for itself.
const std::string& HostsWithoutProxy() {
    static const std::string hosts = [] {
        const char* variable = std::getenv("no_proxy");
        if (!variable) variable = std::getenv("NO_PROXY");
        std::string configured = variable ? variable : "", thisMachine = "localhost,127.0.0.0/8,::1";
        if (configured == "*") return configured;  // all hosts
        return configured.empty() ? thisMachine : configured + "," + thisMachine;
    }();
    return hosts;
}

// Called by curl before it connects. Refuses addresses of this machine and of private networks, except those
// of the server that the request exempts.
curl_socket_t OpenSocketToPublicHost(void* userData, curlsocktype, curl_sockaddr* address) {
    auto& request = *static_cast<const HttpRequest*>(userData);
    if (!IsPublicAddress(address->addr) && !HostHasAddress(request.exemptServer, address->addr))
        return CURL_SOCKET_BAD;
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

void SetUp(CURL* easy, PendingReply& pending) {
    auto& request = pending.request;
    curl_easy_reset(easy);
    curl_easy_setopt(easy, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
    curl_easy_setopt(easy, CURLOPT_PATH_AS_IS, 1L);  // keeps ".." in paths
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);    // required with several threads
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // a cancelled request doesn't wait for the name server
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout.count()));
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.stallTimeout.count()));
    // Fail if less than 1 byte per second arrives for this time.
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stallTimeout.count()));
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, request.followsRedirects ? 1L : 0L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, ReceiveHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &pending);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, ReceiveBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &pending);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, ReportProgress);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, &request);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    if (request.onlyPublicHosts) {
        curl_easy_setopt(easy, CURLOPT_OPENSOCKETFUNCTION, OpenSocketToPublicHost);
        curl_easy_setopt(easy, CURLOPT_OPENSOCKETDATA, &request);
    }
}

void SetBody(CURL* easy, const std::string& body) {
    // Use a new connection: if the server closes a reused one, curl sends the request again, although the
    // server may have processed it already.
    curl_easy_setopt(easy, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(easy, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(easy, CURLOPT_POST, 1L);
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body.data());
}

using HeaderLines = std::unique_ptr<curl_slist, void (*)(curl_slist*)>;
void Add(HeaderLines& lines, const std::string& line) {
    lines.reset(curl_slist_append(lines.release(), line.c_str()));
}

CURLcode Perform(const CurlHandles& curl, const HttpRequest& request) {
    auto isCancelled = [&] { return aborted || (request.cancelled && *request.cancelled); };
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;  // unless the request ends by itself
    curl_multi_add_handle(curl.multi, curl.easy);
    for (int running = 1; running && !isCancelled();) {
        if (curl_multi_perform(curl.multi, &running) != CURLM_OK) break;
        constexpr int pollMillis = 50;  // how soon a cancellation is noticed
        if (running) curl_multi_poll(curl.multi, nullptr, 0, pollMillis, nullptr);
        int remaining = 0;
        while (auto* message = curl_multi_info_read(curl.multi, &remaining))
            if (message->msg == CURLMSG_DONE) result = message->data.result;
    }
    curl_multi_remove_handle(curl.multi, curl.easy);
    return result;
}

}  // namespace

std::string Headers::operator[](const std::string& name) const {
    for (auto& [key, value] : all)
        if (strcasecmp(key.c_str(), name.c_str()) == 0) return value;
    return "";
}

// In milliseconds since 1970; 0 without a valid header.
int64_t Reply::Date() const {
    return std::max<int64_t>(0, curl_getdate(headers["Date"].c_str(), nullptr)) * 1000;
}

std::string Encode(const std::string& text) {
    std::unique_ptr<char, void (*)(void*)> encoded(
        curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), curl_free);
    return encoded ? encoded.get() : "";
}

Reply Run(const HttpRequest& request) {
    static const bool isInitialised = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    // Requests that are limited to public hosts have connections of their own: the address of a host is only
    // checked when a connection is opened.
    thread_local CurlHandles forAnyHost, forPublicHosts;
    auto& curl = request.onlyPublicHosts ? forPublicHosts : forAnyHost;
    if (!isInitialised || !curl.easy) return {.failure = "can't initialise curl"};

    PendingReply pending{request, {}};
    SetUp(curl.easy, pending);
    HeaderLines headers(nullptr, curl_slist_free_all);
    for (auto& [name, value] : request.headers) Add(headers, name + ": " + value);
    if (request.body) {
        Add(headers, "Expect:");  // don't wait for "100 Continue": that costs a round trip
        SetBody(curl.easy, *request.body);
    }
    curl_easy_setopt(curl.easy, CURLOPT_HTTPHEADER, headers.get());
    CURLcode result = Perform(curl, request);

    auto& reply = pending.reply;
    long status = 0;
    curl_easy_getinfo(curl.easy, CURLINFO_RESPONSE_CODE, &status);
    reply.status = static_cast<int>(status);
    reply.complete = result == CURLE_OK;
    // If only a part of the body has arrived, `complete` is false, but `failure` stays empty.
    if (pending.isTooLarge)
        reply.failure = "larger than allowed";
    else if (result != CURLE_OK && result != CURLE_PARTIAL_FILE)
        reply.failure = curl_easy_strerror(result);
    return reply;
}

Reply Post(const std::string& address, const std::vector<std::pair<std::string, std::string>>& headers,
           const std::string& body, std::chrono::milliseconds timeout) {
    return Run({.address = address, .headers = headers, .body = &body, .timeout = timeout});
}

void AbortAll() { aborted = true; }
bool IsAborted() { return aborted; }

}  // namespace Platform::Http
