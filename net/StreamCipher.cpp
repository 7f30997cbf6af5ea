/*
 * Turns a text into hexadecimal cipher and back with AES-256-GCM. What is sent is the nonce, the
 * seal and the cipher in this order, so deciphered() finds each by its place. Both ways begin in
 * beginCipher(), and without a key both hand the text back unchanged.
 */
#include "net/StreamCipher.h"

#include "engine/base/Hexadecimal.h"
#include "net/Random.h"

#include <openssl/evp.h>

#include <charconv>
#include <memory>
#include <stdexcept>

namespace {

constexpr std::size_t nonceSize = 12, sealSize = 16;

using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* cipherBytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

unsigned char* cipherBytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

// AES-256-GCM, with a key made of whatever words somebody has written into a file.
CipherContext beginCipher(std::string_view key, std::string_view nonce, bool isSealing)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    CipherContext context{EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
    // SHA-256 gives 32 bytes for words of any length, just what AES-256 takes. The nonce has GCM's
    // usual 12 bytes, so its length needn't be set.
    if (EVP_Digest(key.data(), key.size(), digest, nullptr, EVP_sha256(), nullptr) != 1 ||
        EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, digest, cipherBytes(nonce), isSealing) != 1)
        throw std::runtime_error{"there is no cipher"};
    return context;
}

} // namespace

std::string enciphered(std::string_view text, std::string_view key)
{
    if (key.empty())
        return std::string{text};
    // GCM breaks when a key meets the same nonce twice, so each text draws a fresh one.
    const std::string nonce = randomBytes(nonceSize);
    const CipherContext context = beginCipher(key, nonce, true);
    std::string cipher(text.size(), '\0'), seal(sealSize, '\0');
    int size = 0;
    EVP_CipherUpdate(context.get(), cipherBytes(cipher), &size, cipherBytes(text), static_cast<int>(text.size()));
    EVP_CipherFinal_ex(context.get(), cipherBytes(cipher) + size, &size);
    // The seal is known only after the final step.
    EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, sealSize, seal.data());
    const std::string sent = nonce + seal + cipher;
    return engine::hexadecimal({cipherBytes(sent), sent.size()});
}

std::string deciphered(std::string_view text, std::string_view key)
{
    if (key.empty())
        return std::string{text};
    std::string sent;
    for (std::size_t i = 0; i < text.size(); i += 2) {
        const std::string_view pair = text.substr(i, 2);
        unsigned char byte = 0;
        // A digit without a partner, or a character that isn't one, makes the whole text count as
        // not enciphered.
        if (pair.size() < 2 || std::from_chars(pair.data(), pair.data() + 2, byte, 16).ptr != pair.data() + 2)
            return {};
        sent += static_cast<char>(byte);
    }
    if (sent.size() < nonceSize + sealSize)
        return {};
    std::string seal = sent.substr(nonceSize, sealSize);
    const std::string cipher = sent.substr(nonceSize + sealSize);
    // GCM takes its nonce from the first 12 bytes of what was sent.
    const CipherContext context = beginCipher(key, sent, false);
    std::string plain(cipher.size(), '\0');
    int size = 0;
    EVP_CipherUpdate(context.get(), cipherBytes(plain), &size, cipherBytes(cipher), static_cast<int>(cipher.size()));
    EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, sealSize, seal.data());
    // The final step compares the seal that was set just before, and only a match lets the text
    // out.
    return EVP_CipherFinal_ex(context.get(), cipherBytes(plain) + size, &size) == 1 ? plain : std::string{};
}
