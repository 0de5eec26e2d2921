// An X.509 certificate from a DER file, to be read, not verified; for callers outside, as no driver here
// reads one. An object is used by one thread at a time. Without a certificate the results are kNotInitialised
// and the texts empty.
#pragma once

#include <openssl/x509.h>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/openssl_support.h"
#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "common/bytes.h"

namespace engine {

class MCertificate {
public:
    // After a failure, the system's or OpenSSL's, there is no certificate.
    Result Load(const MString& path);
    void Free() { certificate_.reset(); }

    // As stored: 0 for version 1, 2 for version 3.
    Result GetVersion() const;
    // Up to four bytes as a number, "-1A2"; a longer one byte by byte in lower case, behind "00" or
    // "(Negative)".
    MString GetSerialNumber() const;
    // Its full name, or its dotted numbers when OpenSSL has none.
    MString GetSignatureAlgorithm() const;
    // "/C=CN/O=...".
    MString GetIssuer() const;
    MString GetSubject() const;
    // The digits are taken as China time, whatever zone they name. kBadArgument at the first that is no time
    // or beyond what an MDateTime holds; that one and the next are left as they are.
    Result GetValidity(MDateTime& notBefore, MDateTime& notAfter) const;
    // As DER; of an RSA key what MRsa takes. Gives the length, for a null buffer nothing else. kBadArgument
    // when the buffer is too small.
    Result GetPublicKey(common::MutableBytes out = {}) const;

private:
    Owned<X509, X509_free> certificate_;
};

}  // namespace engine
