#pragma once

#include <openssl/ssl.h>

#include <filesystem>
#include <memory>

using TlsContext = std::shared_ptr<SSL_CTX>;

// A host makes its own certificate at its first start and keeps it in `folder`.
TlsContext hostTls(const std::filesystem::path& folder);

// A client takes any certificate: what counts is that it is the same one every time (see KnownHosts).
TlsContext clientTls();
