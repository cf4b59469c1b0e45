/*
 * Builds one OpenSSL store from the system's default certificates and those of added PEM files,
 * and makes curl handles verify against it. applyTo() only registers a callback; the store is
 * attached when curl sets up the TLS context of a connection.
 */
#include "platform/Trust.h"

#include <curl/curl.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace dunmire {

Trust::Trust() : _store(X509_STORE_new(), X509_STORE_free) {
    X509_STORE_set_default_paths(_store.get());
    // accept any trusted certificate as the end of a chain, not only root certificates, as curl does
    X509_STORE_set_flags(_store.get(), X509_V_FLAG_PARTIAL_CHAIN);
}

Status Trust::add(const std::string& certificateFile) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(BIO_new_file(certificateFile.c_str(), "r"), BIO_free);
    size_t found = 0;
    // One file may hold several certificates; reading stops at the first null, be it the end or
    // unreadable data.
    while (X509* certificate = file ? PEM_read_bio_X509(file.get(), nullptr, nullptr, nullptr) : nullptr) {
        X509_STORE_add_cert(_store.get(), certificate);
        // The store holds its own reference.
        X509_free(certificate);
        ++found;
    }
    // The read that ends the loop leaves an error in the thread's queue, where later TLS calls
    // could mistake it for their own.
    ERR_clear_error();
    if (!found) return Error{fmt::format("{} contains no certificate", certificateFile)};
    return {};
}

void Trust::applyTo(void* curl) const {
    auto useStore = +[](CURL*, void* context, void* user) {
        SSL_CTX_set1_cert_store(static_cast<SSL_CTX*>(context), static_cast<const Trust*>(user)->_store.get());
        return CURLE_OK;
    };
    curl_easy_setopt(curl, CURLOPT_CAINFO, nullptr);
    curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, useStore);
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, this);
}

}
