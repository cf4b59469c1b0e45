#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace dunmire::server {

/// 32 random letters and digits from a cryptographic generator.
std::string newSecret();
/// A hash of a secret. It is enough to recognise the secret, and the secret can't be computed from it.
std::string fingerprint(std::string_view secret);

/// Reads a secret from a file. If the file is missing, it is created with a new secret; only its owner can read
/// it.
std::string secretIn(const std::filesystem::path& file);

/// The certificate by which clients recognise this server, and its private key.
struct Certificate {
    std::filesystem::path certificate, key;
    /// Reads the files in the folder. Creates a new certificate for "localhost" and 127.0.0.1 if there is none,
    /// or if it isn't valid now.
    static Certificate in(const std::filesystem::path& folder);
};

}
