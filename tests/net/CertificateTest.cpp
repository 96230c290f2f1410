#include <gtest/gtest.h>
#include <httplib.h>
#include <openssl/x509.h>

#include <thread>

#include "platform/system/Http.h"

namespace {

// Any attacker on the network could present a certificate like this.
struct SelfSignedCertificate {
    std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key{EVP_EC_gen("P-256"), EVP_PKEY_free};
    std::unique_ptr<X509, void (*)(X509*)> certificate{X509_new(), X509_free};

    SelfSignedCertificate() {
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_set_pubkey(certificate.get(), key.get());
        auto* name = X509_get_subject_name(certificate.get());
        auto* host = reinterpret_cast<const unsigned char*>("localhost");
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0);
        X509_set_issuer_name(certificate.get(), name);
        X509_sign(certificate.get(), key.get(), EVP_sha256());
    }
};

TEST(Https, SendsNothingToAServerWithAnUntrustedCertificate) {
    SelfSignedCertificate untrusted;
    httplib::SSLServer server(untrusted.certificate.get(), untrusted.key.get());
    ASSERT_TRUE(server.is_valid());
    int requests = 0;
    server.Post("/login", [&](auto&, auto&) { ++requests; });
    int port = server.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { server.listen_after_bind(); });

    auto reply = Platform::Http::Post("https://localhost:" + std::to_string(port) + "/login", {}, "token");
    EXPECT_FALSE(reply.failure.empty());
    server.stop();
    thread.join();
    EXPECT_EQ(requests, 0);
}

}  // namespace
