/*
 * Proves that a player holds the secret key of an account, with Ed25519 signatures. The player's
 * side loads or makes a 32-byte secret and signs the account's name together with a challenge. The
 * proof carries the public key in front of the signature, so checkProof needs nothing else to
 * verify it. Both sides build the signed text with signedText; a change there makes old and new
 * programs refuse each other.
 */
#include "net/AccountKey.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "net/Random.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace {

constexpr std::size_t keySize = 32;
constexpr std::size_t signatureSize = 64;

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

const unsigned char* bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

// The length keeps "ab" + "c" apart from "a" + "bc".
std::string signedText(std::string_view account, std::string_view challenge)
{
    // Account "ab" with challenge "c" gives "realm login 2 abc", account "a" with "bc" gives
    // "realm login 1 abc".
    return "realm login " + std::to_string(account.size()) + " " + std::string{account} + std::string{challenge};
}

} // namespace

AccountKey AccountKey::make()
{
    AccountKey key;
    // Any 32 bytes are a valid Ed25519 secret, so random ones need no further check.
    randomBytes(keySize).copy(key.secret_.data(), keySize);
    return key;
}

AccountKey AccountKey::loadOrMake(const std::filesystem::path& file)
{
    AccountKey key;
    const std::string kept = std::filesystem::exists(file) ? engine::readFile(file) : std::string{};
    // Only the exact size counts as a key. A missing or empty file leads straight to a new one,
    // and any other size is moved aside first, so that writing the new key doesn't destroy it.
    if (kept.size() == keySize) {
        kept.copy(key.secret_.data(), keySize);
        return key;
    }
    if (!kept.empty()) {
        engine::logWarning("the account key in {} is damaged; it is kept beside the new one", file.string());
        std::filesystem::path damaged = file;
        std::filesystem::rename(file, damaged += ".damaged");
    }
    key = make();
    std::filesystem::create_directories(file.parent_path());
    engine::writeFile(file, {key.secret_.data(), keySize});
    return key;
}

std::string AccountKey::prove(std::string_view account, std::string_view challenge) const
{
    const Key key{EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, bytes({secret_.data(), keySize}), keySize), EVP_PKEY_free};
    const Context context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
    // 32 bytes of public key, then 64 of signature: 96 in all.
    std::string proof(keySize + signatureSize, '\0');
    auto* out = reinterpret_cast<unsigned char*>(proof.data());
    // Both sizes go in as the room that is left and come back as what was written.
    std::size_t publicSize = keySize;
    std::size_t size = signatureSize;
    const std::string text = signedText(account, challenge);
    // The order matters: the key is tested before it is used. No digest is named, because Ed25519
    // does its own hashing and signs the whole text in one call.
    if (!key || EVP_PKEY_get_raw_public_key(key.get(), out, &publicSize) != 1 ||
        EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), out + keySize, &size, bytes(text), text.size()) != 1)
        throw std::runtime_error{"the account key can't sign"};
    return proof;
}

std::optional<std::string> checkProof(std::string_view account, std::string_view challenge, std::string_view proof)
{
    // Checked first, as the cuts below and the 32 bytes read for the key rely on it.
    if (proof.size() != keySize + signatureSize)
        return std::nullopt;
    const std::string_view publicHalf = proof.substr(0, keySize);
    const std::string_view signature = proof.substr(keySize);
    const Key key{EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, bytes(publicHalf), keySize), EVP_PKEY_free};
    const Context context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
    const std::string text = signedText(account, challenge);
    if (!key || EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestVerify(context.get(), bytes(signature), signature.size(), bytes(text), text.size()) != 1)
        return std::nullopt;
    // Tells which key signed. Whether that key belongs to the account is for the caller to
    // compare.
    return std::string{publicHalf};
}
