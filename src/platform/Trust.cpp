#include "platform/Trust.h"

#include <curl/curl.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace dunmire {

Status Trust::add(const std::string& certificateFile) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(BIO_new_file(certificateFile.c_str(), "r"), BIO_free);
    size_t found = 0;
    while (X509* certificate = file ? PEM_read_bio_X509(file.get(), nullptr, nullptr, nullptr) : nullptr) {
        _certificates.emplace_back(certificate, X509_free);
        ++found;
    }
    ERR_clear_error();
    if (!found) return Error{fmt::format("{} holds no certificate", certificateFile)};
    return {};
}

void Trust::applyTo(void* curl) const {
    auto addAll = +[](CURL*, void* context, void* user) {
        X509_STORE* store = SSL_CTX_get_cert_store(static_cast<SSL_CTX*>(context));
        for (const auto& certificate : static_cast<const Trust*>(user)->_certificates)
            X509_STORE_add_cert(store, certificate.get());
        return CURLE_OK;
    };
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, addAll);
    curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, this);
}

}
