// What the wrappers of this folder share: ownership of OpenSSL's objects, and its failures as results.
#pragma once

#include <openssl/err.h>
#include <openssl/evp.h>

#include <memory>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace engine {

template <auto kFree>
struct FreeWith {
    void operator()(auto* object) const { kFree(object); }
};

template <class Object, auto kFree>
using Owned = std::unique_ptr<Object, FreeWith<kFree>>;

using OwnedKey = Owned<EVP_PKEY, EVP_PKEY_free>;

// Spans one operation. OpenSSL queues the errors of a thread: those of earlier calls are not this
// operation's, and its own are not left to the next.
class OpenSslErrors {
public:
    OpenSslErrors() { ERR_clear_error(); }
    ~OpenSslErrors() { ERR_clear_error(); }

    // As a system error; platform::kBadArgument for a failure of which OpenSSL knows nothing.
    Result First() const {
        const auto code = static_cast<uint32_t>(ERR_peek_error());
        return code == 0 ? platform::kBadArgument : MErrorCode::FromSystemError(code);
    }
};

}  // namespace engine
