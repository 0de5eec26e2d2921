// Ciphers and digests over OpenSSL. The relay drivers use MDes; the others are for callers outside. Nothing
// is kept between calls, and any thread may call.
//
// A cipher takes whole blocks, each by itself (ECB), and copies a shorter tail as it is. It gives the length
// of the output; kBadArgument, with nothing written, when the output has no room; or OpenSSL's code as a
// system error.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/bytes.h"

namespace engine {

struct MCrypto {
    // Loads OpenSSL's error texts and algorithms. Nothing here depends on it.
    static Result Init();
    static void Cleanup() {}
};

// The symmetric ciphers also work in place. A key of another length than theirs is refused with kBadArgument.
struct MDes {
    // A key of 8 bytes, whatever their parity.
    static Result EncryptEcb(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result DecryptEcb(common::Bytes in, common::MutableBytes out, common::Bytes key);
    // A key of 24 bytes: three DES keys in a row.
    static Result Encrypt3Ecb(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Decrypt3Ecb(common::Bytes in, common::MutableBytes out, common::Bytes key);
};

struct MAes {
    static Result Encrypt128(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Decrypt128(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Encrypt192(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Decrypt192(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Encrypt256(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Decrypt256(common::Bytes in, common::MutableBytes out, common::Bytes key);
};

// A key of one byte or more; 72 of them count. Needs OpenSSL's "legacy" module at run time.
struct MBlowfish {
    static Result Encrypt(common::Bytes in, common::MutableBytes out, common::Bytes key);
    static Result Decrypt(common::Bytes in, common::MutableBytes out, common::Bytes key);
};

// Keys of 1024 bits as DER (PKCS #1). A plain block of 100 bytes is padded (PKCS #1 v1.5) and becomes one of
// 128. Input and output must not overlap.
struct MRsa {
    // The lengths give the sizes of the buffers, at least 140 and 1024, and then those of the keys.
    static Result GenerateKey(uint8_t* publicKey, uint16_t& publicLength, uint8_t* privateKey,
                              uint16_t& privateLength);

    static Result PublicEncrypt(common::Bytes in, common::MutableBytes out, common::Bytes publicKey);
    static Result PrivateDecrypt(common::Bytes in, common::MutableBytes out, common::Bytes privateKey);
    static Result PrivateEncrypt(common::Bytes in, common::MutableBytes out, common::Bytes privateKey);
    static Result PublicDecrypt(common::Bytes in, common::MutableBytes out, common::Bytes publicKey);
};

// Both give the length of the digest.
struct MDigest {
    static Result Md5(common::Bytes data, std::span<uint8_t, 16> digest);
};

struct MDigestSha1 {
    static Result Sha1(common::Bytes data, std::span<uint8_t, 20> digest);
};

}  // namespace engine
