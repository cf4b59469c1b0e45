/*
 * Makes and stores what the server needs to prove who it is: random secrets, their hashes, and a
 * self-signed certificate with its key. Secrets and hashes leave as lowercase hex text. Both kinds
 * of files follow the same pattern: what is on disk is used if it can be, and otherwise it is
 * generated and written through create(), which sets the access rights. They differ when a file is
 * damaged: secretIn() throws on an empty secret, while Certificate::in() replaces an unusable
 * pair.
 */
#include "server/Secrets.h"

#include <array>
#include <fcntl.h>
#include <fstream>
#include <memory>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>
#include <span>
#include <stdexcept>
#include <unistd.h>

namespace dunmire::server {

// Each byte gives two digits, with a leading zero if needed, so 0a ff becomes "0aff" and the text
// is twice as long as the input.
static std::string hex(std::span<const uint8_t> bytes) {
    return fmt::format("{:02x}", fmt::join(bytes.begin(), bytes.end(), ""));
}

std::string newSecret() {
    std::array<uint8_t, 16> bytes;
    if (RAND_bytes(bytes.data(), int(bytes.size())) != 1)
        throw std::runtime_error("the system's random generator failed");
    return hex(bytes);
}

// SHA-256 without a salt: equal secrets give equal text of 64 digits, so the result can serve as a
// lookup key.
std::string fingerprint(std::string_view secret) {
    std::array<uint8_t, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    EVP_Digest(secret.data(), secret.size(), digest.data(), &size, EVP_sha256(), nullptr);
    // The array has room for the longest digest; only the first `size` bytes, here 32, have been
    // written.
    return hex(std::span(digest).first(size));
}

// --- files

namespace {

// One deleter for all three C types. unique_ptr doesn't call it for null, so a failed fopen()
// needs no special case.
struct Free {
    void operator()(X509* certificate) const { X509_free(certificate); }
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
    void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, Free>;

// The old file is removed first because open() applies `mode` only to a file that it creates;
// O_EXCL makes it fail if the path exists again by then.
File create(const std::filesystem::path& path, mode_t mode) {
    std::filesystem::remove(path);
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL, mode);
    if (file < 0) throw std::runtime_error(fmt::format("{} can't be written", path.string()));
    return File(fdopen(file, "w"));
}

}

std::string secretIn(const std::filesystem::path& file) {
    std::string secret;
    if (std::filesystem::exists(file)) {
        std::getline(std::ifstream(file), secret);
        if (secret.empty()) throw std::runtime_error(fmt::format("{} can't be read", file.string()));
        return secret;
    }
    secret = newSecret();
    std::filesystem::create_directories(file.parent_path());
    // reaches the disk at once and as a whole, because accounts depend on it
    const std::string draft = file.string() + ".new";
    const File out = create(draft, 0600);
    if (std::fputs(secret.c_str(), out.get()) < 0 || std::fflush(out.get()) != 0 ||
        fsync(fileno(out.get())) != 0)
        throw std::runtime_error(fmt::format("{} can't be written", file.string()));
    // Renaming within one folder replaces the name in one step and keeps the mode 0600. An
    // interrupted write leaves only the draft, which the next create() removes.
    std::filesystem::rename(draft, file);
    return secret;
}

// --- the certificate

namespace {

constexpr long ONE_DAY = 24 * 60 * 60;

bool isUsable(const Certificate& files) {
    const File file(std::fopen(files.certificate.c_str(), "r")), keyFile(std::fopen(files.key.c_str(), "r"));
    if (!file || !keyFile) return false;
    const std::unique_ptr<X509, Free> certificate(PEM_read_X509(file.get(), nullptr, nullptr, nullptr));
    const std::unique_ptr<EVP_PKEY, Free> key(PEM_read_PrivateKey(keyFile.get(), nullptr, nullptr, nullptr));
    time_t now = time(nullptr), soon = now + ONE_DAY;
    // X509_cmp_time() returns 0 on an error, so the strict comparisons also reject unreadable
    // dates. A certificate with less than a day left counts as expired.
    return certificate && key && X509_check_private_key(certificate.get(), key.get()) == 1 &&
           X509_cmp_time(X509_get0_notBefore(certificate.get()), &now) < 0 &&
           X509_cmp_time(X509_get0_notAfter(certificate.get()), &soon) > 0;
}

void make(const Certificate& files) {
    std::unique_ptr<EVP_PKEY, Free> key(EVP_EC_gen("P-256"));
    std::unique_ptr<X509, Free> made(X509_new());
    X509* certificate = made.get();
    X509_set_version(certificate, X509_VERSION_3);
    uint64_t serial = 0;
    RAND_bytes(reinterpret_cast<uint8_t*>(&serial), sizeof(serial));
    // The shift keeps the serial number below 2^63.
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate), serial >> 1);
    ASN1_TIME_set(X509_getm_notBefore(certificate), 0); // stays valid if the clock is set back
    X509_gmtime_adj(X509_getm_notAfter(certificate), 800 * ONE_DAY);
    X509_set_pubkey(certificate, key.get());
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                               reinterpret_cast<const uint8_t*>("Dunmire Slots on this machine"), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    // the certificate is valid for this computer's own names only, so trusting it is safe
    for (auto [id, text] : {std::pair(NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1"),
                            std::pair(NID_basic_constraints, "critical,CA:FALSE")}) {
        X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, id, text);
        // Adds a copy, so the original still has to be freed.
        X509_add_ext(certificate, extension, -1);
        X509_EXTENSION_free(extension);
    }
    // The signature covers all fields, so it comes after the last change to them.
    if (!X509_sign(certificate, key.get(), EVP_sha256()))
        throw std::runtime_error("the certificate could not be signed");

    // Each temporary File is closed at the end of its statement. If only the key gets written, it
    // doesn't match the old certificate, and isUsable() rejects the pair at the next start.
    PEM_write_PrivateKey(create(files.key, 0600).get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_X509(create(files.certificate, 0644).get(), certificate);
}

}

Certificate Certificate::in(const std::filesystem::path& folder) {
    Certificate files{.certificate = folder / "certificate.pem", .key = folder / "key.pem"};
    if (!isUsable(files)) make(files);
    return files;
}

}
