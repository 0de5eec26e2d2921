/*
 * Brings the public ciphers down to two functions over OpenSSL's EVP interface. The symmetric ones
 * end in RunCipher, DES and Blowfish after a step that prepares the key or the library context;
 * the RSA ones end in RunRsa, which an RsaOperation tells what to call and how long the blocks
 * are. Both check the room first, then open an OpenSslErrors, so that a reported failure belongs
 * to this call, and copy what is left behind the last whole block. OpenSSL's objects are made and
 * freed within a call.
 */
#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"

#include <openssl/provider.h>
#include <openssl/rsa.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <array>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/openssl_support.h"
#include "PublicLibrary/EngineLib/UnitCode/checksum.h"

namespace engine {

namespace {

using common::Bytes;
using common::MutableBytes;

// As OpenSSL counts them.
enum Direction { kDecrypt = 0, kEncrypt = 1 };

// What RunCipher needs to know of a cipher: the name under which OpenSSL fetches it, the one key
// length accepted, and the library context to fetch it from.
struct Cipher {
    const char* name;
    size_t keySize;
    // Null for the process's own.
    OSSL_LIB_CTX* library = nullptr;
};

constexpr size_t kDesKeySize = 8;
constexpr Cipher kTripleDes{"DES-EDE3-ECB", 3 * kDesKeySize};
constexpr Cipher kAes128{"AES-128-ECB", 16};
constexpr Cipher kAes192{"AES-192-ECB", 24};
constexpr Cipher kAes256{"AES-256-ECB", 32};
// Blowfish mixes the key into 18 words of four bytes, so bytes after the 72nd have no effect.
constexpr size_t kMaxBlowfishKeySize = 72;

constexpr size_t kRsaBits = 1024;
// PKCS #1 v1.5 takes at least 11 of the 128 bytes for padding, so up to 117 would fit. Both
// directions must cut at the same 100, as RunRsa refuses a block that opens to another length.
constexpr size_t kRsaPlainBlock = 100;
constexpr size_t kRsaCipherBlock = kRsaBits / 8;
// The DER of a 1024-bit key with the exponent 65537: 3 bytes of header, 4 + 128 for the modulus, 5
// for the exponent.
constexpr size_t kRsaPublicKeyRoom = 140;
constexpr size_t kRsaPrivateKeyRoom = 1024;

// The limit of INT32_MAX keeps the later casts exact: lengths go to OpenSSL as int and come back
// as a Result.
bool HasRoom(MutableBytes out, size_t length) { return length <= std::min<size_t>(out.size(), INT32_MAX); }

Result RunCipher(const Cipher& cipher, Direction direction, Bytes in, MutableBytes out, Bytes key) {
    // The sizes are checked before OpenSSL is called, so this refusal leaves the output as it was.
    if (!HasRoom(out, in.size()) || key.size() != cipher.keySize) return kBadArgument;
    const OpenSslErrors errors;
    const Owned<EVP_CIPHER, EVP_CIPHER_free> method(EVP_CIPHER_fetch(cipher.library, cipher.name, nullptr));
    const Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    // The key's length must be known before the key.
    if (!method || !context ||
        !EVP_CipherInit_ex2(context.get(), method.get(), nullptr, nullptr, direction, nullptr) ||
        EVP_CIPHER_CTX_set_key_length(context.get(), static_cast<int>(key.size())) <= 0 ||
        !EVP_CipherInit_ex2(context.get(), nullptr, key.data(), nullptr, direction, nullptr) ||
        !EVP_CIPHER_CTX_set_padding(context.get(), 0))
        return errors.First();

    // With padding off, EVP_CipherUpdate turns the whole blocks at once and holds nothing back, so
    // no final call is needed. Of 31 bytes with AES, 16 go through the cipher and 15 are copied.
    const size_t whole = in.size() - in.size() % EVP_CIPHER_get_block_size(method.get());
    int written = 0;
    if (!EVP_CipherUpdate(context.get(), out.data(), &written, in.data(), static_cast<int>(whole)))
        return errors.First();
    for (size_t i = whole; i < in.size(); ++i) out[i] = in[i];
    return static_cast<Result>(in.size());
}

// OpenSSL has DES only in its legacy module, but triple DES with three equal keys is the same cipher.
Result RunDes(Direction direction, Bytes in, MutableBytes out, Bytes key) {
    // Checked here because RunCipher sees just the 24 bytes made below, whose length is right
    // whatever came in; a shorter key would also be read past its end.
    if (key.size() != kDesKeySize) return kBadArgument;
    std::array<uint8_t, kTripleDes.keySize> keys;
    // Bytes 0, 8 and 16 are all key[0]. Triple DES enciphers, deciphers and enciphers, so with
    // equal keys the first two steps cancel out and one DES remains.
    for (size_t i = 0; i < keys.size(); ++i) keys[i] = key[i % kDesKeySize];
    return RunCipher(kTripleDes, direction, in, out, keys);
}

// The legacy module goes into a context of this call's own: loaded into that of the process, it would take
// the default algorithms away from the host and from other drivers.
Result RunBlowfish(Direction direction, Bytes in, MutableBytes out, Bytes key) {
    // RunCipher would let an empty key through, as it is given the key's own length to compare
    // with.
    if (key.empty()) return kBadArgument;
    const OpenSslErrors errors;
    // Declared before the provider and thus freed after it; the cipher fetched in RunCipher is
    // gone by then too.
    const Owned<OSSL_LIB_CTX, OSSL_LIB_CTX_free> library(OSSL_LIB_CTX_new());
    if (!library) return errors.First();
    const Owned<OSSL_PROVIDER, OSSL_PROVIDER_unload> legacy(OSSL_PROVIDER_load(library.get(), "legacy"));
    if (!legacy) return errors.First();
    // Cut before the Cipher is built, whose keySize is taken from it: a key of 73 bytes gives the
    // same result as its first 72.
    key = key.first(std::min(key.size(), kMaxBlowfishKeySize));
    return RunCipher({"BF-ECB", key.size(), library.get()}, direction, in, out, key);
}

// One RSA operation as data. The four can share RunRsa because OpenSSL gives their key decoders,
// start functions and block functions the same signatures.
struct RsaOperation {
    decltype(&d2i_PublicKey) decodeKey;
    decltype(&EVP_PKEY_encrypt_init) start;
    decltype(&EVP_PKEY_encrypt) turnBlock;
    size_t inBlock;
    size_t outBlock;
};

// Signing without a digest pads and enciphers the bare block.
constexpr RsaOperation kPublicEncrypt{d2i_PublicKey, EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, kRsaPlainBlock,
                                      kRsaCipherBlock};
constexpr RsaOperation kPrivateDecrypt{d2i_PrivateKey, EVP_PKEY_decrypt_init, EVP_PKEY_decrypt,
                                       kRsaCipherBlock, kRsaPlainBlock};
constexpr RsaOperation kPrivateEncrypt{d2i_PrivateKey, EVP_PKEY_sign_init, EVP_PKEY_sign, kRsaPlainBlock,
                                       kRsaCipherBlock};
// Recovering a signature takes off the padding that signing put on, so this undoes kPrivateEncrypt
// as kPrivateDecrypt undoes kPublicEncrypt.
constexpr RsaOperation kPublicDecrypt{d2i_PublicKey, EVP_PKEY_verify_recover_init, EVP_PKEY_verify_recover,
                                      kRsaCipherBlock, kRsaPlainBlock};

Result RunRsa(const RsaOperation& operation, Bytes in, MutableBytes out, Bytes keyBytes) {
    // 250 plain bytes are two blocks and 50 more: 2 * 128 + 50 = 306. On the way back 306 / 128 is
    // 2 with 50 left, thus 2 * 100 + 50 = 250.
    const size_t length = in.size() / operation.inBlock * operation.outBlock + in.size() % operation.inBlock;
    if (!HasRoom(out, length)) return kBadArgument;
    const OpenSslErrors errors;
    // The decoder moves this pointer on, hence a copy. The key is decoded even when the input is
    // shorter than a block, so a bad key fails there too.
    const uint8_t* der = keyBytes.data();
    const OwnedKey key(operation.decodeKey(EVP_PKEY_RSA, nullptr, &der, std::ssize(keyBytes)));
    if (!key) return errors.First();
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new(key.get(), nullptr));
    if (!context || operation.start(context.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) <= 0)
        return errors.First();

    // A larger key or a foreign block gives more than the output has room for.
    std::vector<uint8_t> block(EVP_PKEY_get_size(key.get()));
    auto next = out.begin();
    for (; in.size() >= operation.inBlock; in = in.subspan(operation.inBlock)) {
        // Set anew for each block: it goes in as the room in block and comes back as the length
        // written.
        size_t size = block.size();
        // The length is compared before the copy: a key of 1536 bits gives 192 bytes where out has
        // 128 for the block. When OpenSSL has queued no error for such a block, First gives
        // platform::kBadArgument.
        if (operation.turnBlock(context.get(), block.data(), &size, in.data(), operation.inBlock) <= 0 ||
            size != operation.outBlock)
            return errors.First();
        next = std::copy_n(block.begin(), size, next);
    }
    std::ranges::copy(in, next);
    return static_cast<Result>(length);
}

}  // namespace

Result MCrypto::Init() {
    OPENSSL_init_ssl(OPENSSL_INIT_LOAD_SSL_STRINGS | OPENSSL_INIT_LOAD_CRYPTO_STRINGS |
                         OPENSSL_INIT_ADD_ALL_CIPHERS | OPENSSL_INIT_ADD_ALL_DIGESTS,
                     nullptr);
    return kSuccess;
}

Result MDes::EncryptEcb(Bytes in, MutableBytes out, Bytes key) { return RunDes(kEncrypt, in, out, key); }

Result MDes::DecryptEcb(Bytes in, MutableBytes out, Bytes key) { return RunDes(kDecrypt, in, out, key); }

Result MDes::Encrypt3Ecb(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kTripleDes, kEncrypt, in, out, key);
}

Result MDes::Decrypt3Ecb(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kTripleDes, kDecrypt, in, out, key);
}

Result MAes::Encrypt128(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes128, kEncrypt, in, out, key);
}

Result MAes::Decrypt128(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes128, kDecrypt, in, out, key);
}

Result MAes::Encrypt192(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes192, kEncrypt, in, out, key);
}

Result MAes::Decrypt192(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes192, kDecrypt, in, out, key);
}

Result MAes::Encrypt256(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes256, kEncrypt, in, out, key);
}

Result MAes::Decrypt256(Bytes in, MutableBytes out, Bytes key) {
    return RunCipher(kAes256, kDecrypt, in, out, key);
}

Result MBlowfish::Encrypt(Bytes in, MutableBytes out, Bytes key) {
    return RunBlowfish(kEncrypt, in, out, key);
}

Result MBlowfish::Decrypt(Bytes in, MutableBytes out, Bytes key) {
    return RunBlowfish(kDecrypt, in, out, key);
}

Result MRsa::GenerateKey(uint8_t* publicKey, uint16_t& publicLength, uint8_t* privateKey,
                         uint16_t& privateLength) {
    if (publicLength < kRsaPublicKeyRoom || privateLength < kRsaPrivateKeyRoom) return kBadArgument;
    // The lengths still hold the buffer sizes here, so the bytes behind the keys end up zero.
    // After a failure below the lengths are unchanged.
    std::fill_n(publicKey, publicLength, 0);
    std::fill_n(privateKey, privateLength, 0);
    const OpenSslErrors errors;
    const OwnedKey key(EVP_RSA_gen(kRsaBits));
    if (!key) return errors.First();
    // i2d moves the pointer on behind the key; the pointers are this method's own copies, so the
    // caller's stay. The private key takes little more than 600 bytes and fits the 1024 checked
    // above.
    const int publicSize = i2d_PublicKey(key.get(), &publicKey);
    const int privateSize = i2d_PrivateKey(key.get(), &privateKey);
    if (publicSize <= 0 || privateSize <= 0) return errors.First();
    publicLength = static_cast<uint16_t>(publicSize);
    privateLength = static_cast<uint16_t>(privateSize);
    return kSuccess;
}

Result MRsa::PublicEncrypt(Bytes in, MutableBytes out, Bytes publicKey) {
    return RunRsa(kPublicEncrypt, in, out, publicKey);
}

Result MRsa::PrivateDecrypt(Bytes in, MutableBytes out, Bytes privateKey) {
    return RunRsa(kPrivateDecrypt, in, out, privateKey);
}

Result MRsa::PrivateEncrypt(Bytes in, MutableBytes out, Bytes privateKey) {
    return RunRsa(kPrivateEncrypt, in, out, privateKey);
}

Result MRsa::PublicDecrypt(Bytes in, MutableBytes out, Bytes publicKey) {
    return RunRsa(kPublicDecrypt, in, out, publicKey);
}

// Comes from MMD5, not from OpenSSL, so there is no error queue to handle.
Result MDigest::Md5(Bytes data, std::span<uint8_t, 16> digest) {
    MMD5::Calc(data, digest);
    return static_cast<Result>(digest.size());
}

Result MDigestSha1::Sha1(Bytes data, std::span<uint8_t, 20> digest) {
    const OpenSslErrors errors;
    // No length is asked for: SHA-1 gives 20 bytes, which the type of digest already fixes.
    if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_sha1(), nullptr))
        return errors.First();
    return static_cast<Result>(digest.size());
}

}  // namespace engine
