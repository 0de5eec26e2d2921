/*
 * Checks the ciphers and digests against published vectors, and RSA against itself and the bare
 * arithmetic. The table kVectors pairs the two directions of each symmetric cipher, so that one
 * loop covers results and tails and another the refusals. The RSA tests share a fixture that makes
 * a new pair of keys for each test; its Raised and Padded work without MRsa, to look inside a
 * block MRsa made and to make blocks it would not.
 */
#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"

#include <gtest/gtest.h>
#include <openssl/bn.h>
#include <openssl/provider.h>
#include <openssl/rsa.h>

#include <numeric>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/openssl_support.h"
#include "common/text.h"

namespace engine {
namespace {

using common::Bytes;
using common::BytesOf;
using common::ToHex;
using Buffer = std::vector<uint8_t>;
using Operation = Result (*)(Bytes, common::MutableBytes, Bytes);

// Two digits make a byte, so "F0" gives 240; the number of digits must be even.
Buffer FromHex(const std::string& hex) {
    Buffer bytes;
    for (size_t i = 0; i < hex.size(); i += 2) bytes.push_back(std::stoi(hex.substr(i, 2), nullptr, 16));
    return bytes;
}

// Goes by the range of the number alone. The platform::kBadArgument that OpenSslErrors gives for
// an empty queue has to fall into it too, for the block of 117 bytes below.
bool IsOpenSslError(Result result) { return Failed(result) && result < kNoMemory; }

// One row is a key with a plain text and its cipher text, in hex with capitals, as ToHex writes
// them.
const struct Vector {
    Operation encrypt, decrypt;
    std::string key, plain, cipher;
} kVectors[] = {
    // FIPS 81, then the same key with the wrong parity, then a weak key (NIST SP 800-17).
    {MDes::EncryptEcb, MDes::DecryptEcb, "0123456789ABCDEF", ToHex(BytesOf("Now is the time for all ")),
     "3FA40E8A984D48156A271787AB8883F9893D51EC4B563B53"},
    {MDes::EncryptEcb, MDes::DecryptEcb, "0022446688AACCEE", ToHex(BytesOf("Now is t")), "3FA40E8A984D4815"},
    {MDes::EncryptEcb, MDes::DecryptEcb, "0101010101010101", "8000000000000000", "95F8A5E5DD31D900"},
    // NIST SP 800-67.
    {MDes::Encrypt3Ecb, MDes::Decrypt3Ecb, "0123456789ABCDEF23456789ABCDEF01456789ABCDEF0123",
     ToHex(BytesOf("The qufck brown fox jump")), "A826FD8CE53B855FCCE21C8112256FE668D5C05DD9B6B900"},
    // FIPS 197.
    {MAes::Encrypt128, MAes::Decrypt128, "000102030405060708090A0B0C0D0E0F",
     "00112233445566778899AABBCCDDEEFF", "69C4E0D86A7B0430D8CDB78070B4C55A"},
    {MAes::Encrypt192, MAes::Decrypt192, "000102030405060708090A0B0C0D0E0F1011121314151617",
     "00112233445566778899AABBCCDDEEFF", "DDA97CA4864CDFE06EAF70A0EC0D7191"},
    {MAes::Encrypt256, MAes::Decrypt256, "000102030405060708090A0B0C0D0E0F101112131415161718191A1B1C1D1E1F",
     "00112233445566778899AABBCCDDEEFF", "8EA2B7CA516745BFEAFC49904B496089"},
    // The cipher's reference vectors: keys of 1, 24 and 8 bytes. Then the last key, longer than counts.
    {MBlowfish::Encrypt, MBlowfish::Decrypt, "F0", "FEDCBA9876543210", "F9AD597C49DB005E"},
    {MBlowfish::Encrypt, MBlowfish::Decrypt, "F0E1D2C3B4A5968778695A4B3C2D1E0F0011223344556677",
     "FEDCBA9876543210", "05044B62FA52D080"},
    {MBlowfish::Encrypt, MBlowfish::Decrypt, "0000000000000000", "0000000000000000", "4EF997456198DD78"},
    {MBlowfish::Encrypt, MBlowfish::Decrypt, std::string(144, '0') + "FF", "0000000000000000",
     "4EF997456198DD78"},
};

TEST(Ciphers, GiveThePublishedVectorsAndCopyTheTail) {
    for (const Vector& vector : kVectors) {
        const std::string tail = "01020304050607";
        // The tail of 7 bytes is shorter than the smallest block, 8 bytes, so it must come out
        // unchanged, alone or after whole blocks. The doubled plain text must give the cipher text
        // twice, as a block does not depend on the one before.
        const std::pair<std::string, std::string> cases[] = {
            {vector.plain, vector.cipher},
            {vector.plain + vector.plain + tail, vector.cipher + vector.cipher + tail},
            {tail, tail},
            {"", ""},
        };
        for (const auto& [plain, cipher] : cases) {
            Buffer data(plain.size() / 2);
            EXPECT_EQ(vector.encrypt(FromHex(plain), data, FromHex(vector.key)), data.size());
            EXPECT_EQ(ToHex(data), cipher) << vector.key;
            // Input and output are the same buffer here, which tests working in place.
            EXPECT_EQ(vector.decrypt(data, data, FromHex(vector.key)), data.size());
            EXPECT_EQ(ToHex(data), plain) << vector.key;
        }
    }
    // Blowfish has loaded the legacy module by now, but into contexts of its own; that of the
    // process must still be without it.
    EXPECT_FALSE(OSSL_PROVIDER_available(nullptr, "legacy"));
}

TEST(Ciphers, WriteNothingWithoutRoomOrKey) {
    for (const Vector& vector : kVectors) {
        // The filling shows a stray write. First the room is one byte short and the key good, then
        // the room suffices and the key is empty, so each refusal has one cause.
        Buffer out(99, 0xEE);
        EXPECT_EQ(vector.encrypt(Buffer(100), out, FromHex(vector.key)), kBadArgument);
        EXPECT_EQ(vector.encrypt(Buffer(99), out, {}), kBadArgument);
        EXPECT_EQ(out, Buffer(99, 0xEE));
    }
}

TEST(Digests, GiveThePublishedVectors) {
    uint8_t md5[16], sha1[20];
    // Empty input has a digest too, and a span without data must be taken.
    EXPECT_EQ(MDigest::Md5({}, md5), 16);
    EXPECT_EQ(ToHex(md5), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(MDigestSha1::Sha1(BytesOf("abc"), sha1), 20);
    EXPECT_EQ(ToHex(sha1), "A9993E364706816ABA3E25717850C26C9CD0D89D");
}

TEST(MCrypto, LoadsTheErrorTexts) {
    EXPECT_EQ(MCrypto::Init(), kSuccess);
    // The code holds a library number and no reason; its name is found once the texts are loaded.
    EXPECT_STREQ(ERR_lib_error_string(ERR_PACK(ERR_LIB_RSA, 0, 0)), "rsa routines");
}

class Rsa : public testing::Test {
protected:
    // ASSERT_EQ needs a function it can return from, hence SetUp and not the constructor.
    void SetUp() override {
        uint16_t publicLength = 140, privateLength = 1024;
        ASSERT_EQ(MRsa::GenerateKey(public_.data(), publicLength, private_.data(), privateLength), kSuccess);
        ASSERT_EQ(publicLength, 140);
        // The buffer began as 0xEE, so the zeros behind the key come from GenerateKey.
        EXPECT_EQ(Buffer(private_.begin() + privateLength, private_.end()), Buffer(1024 - privateLength));
        private_.resize(privateLength);
        // 1 to 250 with no value twice, so that swapped or repeated blocks would show.
        std::iota(plain_.begin(), plain_.end(), 1);
    }

    // The bare power of a block with the public key, by the numbers in its DER.
    Buffer Raised(Bytes block) const {
        using Number = Owned<BIGNUM, BN_free>;
        const Number base(BN_bin2bn(block.data(), 128, nullptr));
        // The modulus stands behind 3 bytes of sequence header and 4 of its own: tag, two for the
        // length, a zero. Then 7 + 128 + 2 gives 137 for the exponent.
        const Number modulus(BN_bin2bn(&public_[7], 128, nullptr));
        const Number exponent(BN_bin2bn(&public_[137], 3, nullptr));
        const Number power(BN_new());
        const Owned<BN_CTX, BN_CTX_free> context(BN_CTX_new());
        EXPECT_EQ(BN_get_word(exponent.get()), 65537u);
        BN_mod_exp(power.get(), base.get(), exponent.get(), modulus.get(), context.get());
        Buffer raised(128);
        // A padded block starts with a zero byte, which BN_bn2bin would drop; this call keeps the
        // full 128 bytes.
        BN_bn2binpad(power.get(), raised.data(), 128);
        return raised;
    }

    // Type 1 is the padding of the private key, 2 that of the public one.
    static Buffer Padded(uint8_t type, Bytes data) {
        // Zero, type, filling, zero, data. With 100 bytes the data starts at 28 and the second
        // zero is at 27; with 117 that zero is at 10, which leaves the 8 filling bytes that PKCS
        // #1 asks for at least.
        Buffer block(128, 0xFF);
        block[0] = block[127 - data.size()] = 0;
        block[1] = type;
        std::ranges::copy(data, block.end() - std::ssize(data));
        return block;
    }

    Buffer public_ = Buffer(140), private_ = Buffer(1024, 0xEE), plain_ = Buffer(250);
};

TEST_F(Rsa, EachKeyUndoesTheOther) {
    Buffer cipher(306), back(250);
    EXPECT_EQ(MRsa::PublicEncrypt(plain_, cipher, public_), 306);
    EXPECT_EQ(MRsa::PrivateDecrypt(cipher, back, private_), 250);
    EXPECT_EQ(back, plain_);

    // Cleared, or the result of the first half would pass for that of the second.
    back.assign(250, 0);
    EXPECT_EQ(MRsa::PrivateEncrypt(plain_, cipher, private_), 306);
    EXPECT_EQ(MRsa::PublicDecrypt(cipher, back, public_), 250);
    EXPECT_EQ(back, plain_);
    // Raising the second block to the public exponent bares its padding: type 1 in front of the
    // plain bytes 100 to 199. The last 50 bytes of the output are the plain tail itself.
    EXPECT_EQ(Raised(Bytes(cipher).subspan(128)), Padded(1, Bytes(plain_).subspan(100, 100)));
    EXPECT_EQ(ToHex(Bytes(cipher).last(50)), ToHex(Bytes(plain_).last(50)));
}

TEST_F(Rsa, RefusesSmallBuffers) {
    // One byte short both ways: 250 plain bytes need 2 * 128 + 50 = 306, and 390 = 3 * 128 + 6
    // need 3 * 100 + 6 = 306.
    Buffer out(305, 0xEE);
    EXPECT_EQ(MRsa::PublicEncrypt(plain_, out, public_), kBadArgument);
    EXPECT_EQ(MRsa::PublicDecrypt(Buffer(390), out, public_), kBadArgument);
    // Both keys can point to the same buffer, since nothing is to be written.
    for (auto [publicLength, privateLength] : {std::pair<uint16_t, uint16_t>{139, 1024}, {140, 1023}})
        EXPECT_EQ(MRsa::GenerateKey(out.data(), publicLength, out.data(), privateLength), kBadArgument);
    EXPECT_EQ(out, Buffer(305, 0xEE));
}

// The sanitizers watch the outputs, which have room for one regular block.
TEST_F(Rsa, RefusesForeignKeysAndBlocks) {
    const Bytes block = Bytes(plain_).first(100);
    Buffer back(100), cipher(128);
    // A block made by hand must be accepted first; then the 117 bytes, the most that PKCS #1
    // allows here, are refused for their length and not for their padding.
    EXPECT_EQ(MRsa::PrivateDecrypt(Raised(Padded(2, block)), back, private_), 100);
    EXPECT_TRUE(IsOpenSslError(MRsa::PrivateDecrypt(Raised(Padded(2, Buffer(117))), back, private_)));
    // Next come a block without proper padding, a public key where a private one belongs, and no
    // key at all.
    EXPECT_TRUE(IsOpenSslError(MRsa::PublicDecrypt(Buffer(128, 1), back, public_)));
    EXPECT_TRUE(IsOpenSslError(MRsa::PrivateEncrypt(block, cipher, public_)));
    EXPECT_TRUE(IsOpenSslError(MRsa::PrivateEncrypt(block, cipher, {})));

    // 1536 bits give blocks of 192 bytes, more than cipher holds. The DER takes 204 of the 300
    // bytes; the decoder goes by the length in its header and leaves the rest alone.
    Buffer largeKey(300);
    uint8_t* next = largeKey.data();
    ASSERT_GT(i2d_PublicKey(OwnedKey(EVP_RSA_gen(1536)).get(), &next), 0);
    EXPECT_TRUE(IsOpenSslError(MRsa::PublicEncrypt(block, cipher, largeKey)));
}

TEST_F(Rsa, AFailureIsNotThatOfAnEarlierCall) {
    Buffer out(1);
    // The header promises more bytes than the 100 left, so decoding fails in the ASN.1 part. The
    // input is a mere tail, yet the key is decoded.
    const Bytes cutKey = Bytes(public_).first(100);
    const Result failure = MRsa::PublicEncrypt(BytesOf("x"), out, cutKey);
    EXPECT_EQ(ERR_GET_LIB(failure & INT32_MAX), ERR_LIB_ASN1);
    EXPECT_EQ(ERR_peek_error(), 0u);
    // An error from elsewhere is put into the queue; had the call not cleared it, First would
    // return this one.
    ERR_raise(ERR_LIB_BIO, ERR_R_INTERNAL_ERROR);
    EXPECT_EQ(MRsa::PublicEncrypt(BytesOf("x"), out, cutKey), failure);
}

}  // namespace
}  // namespace engine
