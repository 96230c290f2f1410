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

std::atomic<bool> aborted = false;

// Each thread keeps its connections open for later requests.
struct Connection {
    CURLM* multi = curl_multi_init();
    CURL* easy = curl_easy_init();
    ~Connection() {
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }
};

struct PendingReply {
    const HttpRequest& request;
    Reply reply;
    bool tooLarge = false;
};

size_t ReceiveHeader(char* data, size_t, size_t size, void* userData) {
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

size_t ReceiveBody(char* data, size_t, size_t size, void* userData) {
    auto& pending = *static_cast<PendingReply*>(userData);
    if (pending.reply.body.size() + size > pending.request.byteLimit) {
        pending.tooLarge = true;
        return 0;
    }
    pending.reply.body.append(data, size);
    return size;
}

int ReportProgress(void* userData, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    auto& request = *static_cast<const HttpRequest*>(userData);
    if (request.progress && total > 0)
        *request.progress = static_cast<float>(now) / static_cast<float>(total);
    return 0;
}

// Requests to this machine never go through a proxy, which would look for them on its own machine. For all
// other addresses the user's settings apply.
const std::string& HostsWithoutProxy() {
    static const std::string hosts = [] {
        const char* set = std::getenv("no_proxy");
        if (!set) set = std::getenv("NO_PROXY");
        std::string users = set ? set : "", ours = "localhost,127.0.0.0/8,::1";
        return users.empty() ? ours : users == "*" ? users : users + "," + ours;
    }();
    return hosts;
}

curl_socket_t ConnectToPublicHost(void* userData, curlsocktype, curl_sockaddr* address) {
    auto& exempt = *static_cast<const HttpRequest*>(userData)->publicHostsExcept;
    if (!IsPublicAddress(address->addr) && !IsAddressOf(exempt, address->addr)) return CURL_SOCKET_BAD;
    return socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
}

void SetUp(CURL* easy, PendingReply& pending) {
    auto& request = pending.request;
    curl_easy_reset(easy);
    curl_easy_setopt(easy, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
    curl_easy_setopt(easy, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout.count()));
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.stallTimeout.count()));
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.stallTimeout.count()));
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, request.followsRedirects ? 1L : 0L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, ReceiveHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &pending);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, ReceiveBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &pending);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, ReportProgress);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, &request);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    if (request.publicHostsExcept) {
        curl_easy_setopt(easy, CURLOPT_OPENSOCKETFUNCTION, ConnectToPublicHost);
        curl_easy_setopt(easy, CURLOPT_OPENSOCKETDATA, &request);
    }
}
void SetBody(CURL* easy, const std::string& body) {
    // If the server has closed a reused connection, curl sends the request again, although the server may
    // have processed the first one. So use a new connection.
    curl_easy_setopt(easy, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(easy, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(easy, CURLOPT_POST, 1L);
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body.data());
}

using Lines = std::unique_ptr<curl_slist, void (*)(curl_slist*)>;
void Add(Lines& lines, const std::string& line) {
    lines.reset(curl_slist_append(lines.release(), line.c_str()));
}

CURLcode Perform(const Connection& connection, const HttpRequest& request) {
    auto stopped = [&] { return aborted || (request.cancelled && *request.cancelled); };
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    curl_multi_add_handle(connection.multi, connection.easy);
    for (int running = 1; running && !stopped();) {
        if (curl_multi_perform(connection.multi, &running) != CURLM_OK) break;
        if (running) curl_multi_poll(connection.multi, nullptr, 0, 50, nullptr);
        int left = 0;
        while (auto* message = curl_multi_info_read(connection.multi, &left))
            if (message->msg == CURLMSG_DONE) result = message->data.result;
    }
    curl_multi_remove_handle(connection.multi, connection.easy);
    return result;
}

}  // namespace

std::string Headers::operator[](const std::string& name) const {
    for (auto& [key, value] : all)
        if (strcasecmp(key.c_str(), name.c_str()) == 0) return value;
    return "";
}

int64_t Reply::Date() const {
    return std::max<int64_t>(0, curl_getdate(headers["Date"].c_str(), nullptr)) * 1000;
}

Reply Run(const HttpRequest& request) {
    static const bool once = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    // Separate connections, since a reused one isn't checked again.
    thread_local Connection toAnyHost, toPublicHosts;
    auto& connection = request.publicHostsExcept ? toPublicHosts : toAnyHost;
    if (!once || !connection.easy) return {.failure = "can't initialise curl"};

    PendingReply pending{request, {}};
    SetUp(connection.easy, pending);
    Lines headers(nullptr, curl_slist_free_all);
    for (auto& [name, value] : request.headers) Add(headers, name + ": " + value);
    if (request.body) {
        Add(headers, "Expect:");  // don't wait for "100 Continue": that costs a round trip
        SetBody(connection.easy, *request.body);
    }
    curl_easy_setopt(connection.easy, CURLOPT_HTTPHEADER, headers.get());
    CURLcode result = Perform(connection, request);

    auto& reply = pending.reply;
    long status = 0;
    curl_easy_getinfo(connection.easy, CURLINFO_RESPONSE_CODE, &status);
    reply.status = static_cast<int>(status);
    reply.complete = result == CURLE_OK;
    if (pending.tooLarge)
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
