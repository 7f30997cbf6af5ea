/*
 * Sets up TLS for both ends of a line. For a host it looks for a key and a certificate in its
 * folder, makes a self-signed pair if one is absent or empty, and then loads both from disk, so a
 * first start and a later one end in the same way. The key outlives the certificate: a new
 * certificate is built around the kept key if that can still be read. Both ends refuse anything
 * below TLS 1.2.
 */
#include "net/Certificate.h"

#include "engine/base/Files.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

#include <stdexcept>
#include <string_view>

namespace {

// Years of 365 days, without leap days: 315,360,000 seconds, which fits even a long of 32 bits.
constexpr long tenYears = 10L * 365 * 24 * 3600;

using Memory = std::unique_ptr<BIO, decltype(&BIO_free)>;

// The view points into the memory's own buffer, so it is good as long as the memory lives and
// isn't written again.
std::string_view textOf(const Memory& memory)
{
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &text);
    return {text, static_cast<std::size_t>(size)};
}

bool isKept(const std::filesystem::path& file)
{
    // For a missing file file_size gives the largest number there is, which is above 0, so the
    // error has to be asked too. An empty file counts as not kept.
    std::error_code none;
    return std::filesystem::file_size(file, none) > 0 && !none;
}

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

// Players know the host by its key, so a new certificate gets the old one as long as there is any.
Key keptKey(const std::filesystem::path& file)
{
    // The memory below reads this text in place, so the text has to be declared first and outlive
    // it. Empty text holds no key and gives null, which tells the caller to make one.
    const std::string text = isKept(file) ? engine::readFile(file) : std::string{};
    const Memory memory{BIO_new_mem_buf(text.data(), static_cast<int>(text.size())), BIO_free};
    return {PEM_read_bio_PrivateKey(memory.get(), nullptr, nullptr, nullptr), EVP_PKEY_free};
}

void makeCertificate(const std::filesystem::path& keyFile, const std::filesystem::path& certificateFile)
{
    Key key = keptKey(keyFile);
    if (!key)
        key.reset(EVP_EC_gen("P-256"));
    const std::unique_ptr<X509, decltype(&X509_free)> certificate{X509_new(), X509_free};
    if (!key || !certificate)
        throw std::runtime_error{"no certificate can be made"};
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), tenYears);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("realm-host"), -1, -1, 0);
    // Issuer and subject are the same name and the key signs itself. The signature covers all
    // fields set above, so it has to come after them.
    X509_set_issuer_name(certificate.get(), name);
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    const Memory keyText{BIO_new(BIO_s_mem()), BIO_free};
    const Memory certificateText{BIO_new(BIO_s_mem()), BIO_free};
    // Both texts are complete before either file is touched: a failure here leaves the old files
    // as they were.
    if (!PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
        !PEM_write_bio_X509(certificateText.get(), certificate.get()))
        throw std::runtime_error{"no certificate can be made"};
    // The certificate last: where one is, its key is too.
    engine::writeFile(keyFile, textOf(keyText));
    engine::writeFile(certificateFile, textOf(certificateText));
}

} // namespace

TlsContext hostTls(const std::filesystem::path& folder)
{
    const std::filesystem::path key = folder / "host-key.pem";
    const std::filesystem::path certificate = folder / "host-certificate.pem";
    std::filesystem::create_directories(folder);
    if (!isKept(key) || !isKept(certificate))
        makeCertificate(key, certificate);
    TlsContext context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    // The certificate goes first, so that OpenSSL compares the key with it: a pair that doesn't
    // belong together fails here as well.
    if (SSL_CTX_use_certificate_file(context.get(), certificate.c_str(), SSL_FILETYPE_PEM) != 1 ||
        SSL_CTX_use_PrivateKey_file(context.get(), key.c_str(), SSL_FILETYPE_PEM) != 1)
        throw std::runtime_error{"the certificate in " + folder.string() + " can't be read"};
    return context;
}

TlsContext clientTls()
{
    TlsContext context{SSL_CTX_new(TLS_client_method()), SSL_CTX_free};
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    SSL_CTX_set_verify(context.get(), SSL_VERIFY_NONE, nullptr);
    return context;
}
