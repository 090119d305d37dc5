/*
 * Builds a self-signed certificate in memory, serves it from a thread over OpenSSL, and requests a
 * page from there. The client must give up during the handshake, name the certificate in its error
 * and send no byte of the request.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <unistd.h>

#include <memory>
#include <thread>

#include "host/web/exchange.h"
#include "world/listener.h"

namespace velmora::host {
namespace {

// Turns a C function that frees something into a deleter type without state.
template <auto Free>
using Freed = decltype([](auto* held) { Free(held); });

/// A server that shows a certificate which nobody but itself vouches for.
TEST(TlsTest, AnUnknownCertificateIsRefusedBeforeAnythingIsSent) {
  const std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>> key(EVP_EC_gen("P-256"));
  const std::unique_ptr<X509, Freed<X509_free>> certificate(X509_new());
  // Valid from a minute ago for an hour from now, so the dates can't be the reason for the
  // refusal.
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -60);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
  X509_set_pubkey(certificate.get(), key.get());
  X509_NAME* name = X509_get_subject_name(certificate.get());
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("127.0.0.1"), -1, -1, 0);
  // The issuer is the subject itself and the name fits the address in the URL, which leaves the
  // missing trust as the flaw.
  X509_set_issuer_name(certificate.get(), name);
  X509_sign(certificate.get(), key.get(), EVP_sha256());

  const std::unique_ptr<SSL_CTX, Freed<SSL_CTX_free>> context(SSL_CTX_new(TLS_server_method()));
  ASSERT_EQ(SSL_CTX_use_certificate(context.get(), certificate.get()), 1);
  ASSERT_EQ(SSL_CTX_use_PrivateKey(context.get(), key.get()), 1);

  Listener listener;
  int received = 0;
  std::jthread server([&] {
    const int client = listener.Accept();
    const std::unique_ptr<SSL, Freed<SSL_free>> session(SSL_new(context.get()));
    SSL_set_fd(session.get(), client);
    char byte;
    // Without a finished handshake nothing is read and the count stays 0. A failed read may make
    // it negative.
    if (SSL_accept(session.get()) == 1) received = SSL_read(session.get(), &byte, 1);
    close(client);
  });
  const auto never = [](const auto&) -> bool { throw std::logic_error("There was an answer"); };
  const HttpAnswer answer = Exchange({.url = "https://127.0.0.1:" + std::to_string(listener.Port())}, never, never);
  // The count is a plain int written by the thread, so it may be read only after the join.
  server.join();
  EXPECT_THAT(answer.error, testing::HasSubstr("certificate"));
  EXPECT_LE(received, 0);
}

}  // namespace
}  // namespace velmora::host
