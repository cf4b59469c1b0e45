#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace dunmire::server {

/// 32 letters and digits that nobody can guess.
std::string newSecret();
/// What is stored of a secret: enough to know it again, too little to use it.
std::string fingerprint(std::string_view secret);

/// What the file holds. If there is no such file, it is made with a new secret, which only its owner can read.
std::string secretIn(const std::filesystem::path& file);

/// The certificate by which clients know this server, and its key.
struct Certificate {
    std::filesystem::path certificate, key;
    /// Those in the folder, made now when there are none or they have run out. For "localhost" and 127.0.0.1.
    static Certificate in(const std::filesystem::path& folder);
};

}
