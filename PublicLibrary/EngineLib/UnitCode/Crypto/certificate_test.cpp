/*
 * Checks MCertificate against certificates made on the spot. The fixture holds one X509 object,
 * which a test changes and SaveAndLoad then signs, writes as DER and loads through the object
 * under test, so that a value takes the whole way from ASN.1 to text, number or time. The made
 * object lives as long as its test; a loop overwrites one field of it and saves again.
 */
#include "PublicLibrary/EngineLib/UnitCode/Crypto/certificate.h"

#include <gtest/gtest.h>
#include <openssl/rsa.h>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"
#include "platform/files.h"
#include "platform/test_folder.h"

namespace engine {
namespace {

using common::BytesOf;
using Buffer = std::vector<uint8_t>;

class Certificate : public testing::Test {
protected:
    // Issuer and subject differ, so that a mix-up shows. The end of validity, 300102030405Z, is
    // the 2030-01-02 03:04:05 that Validity expects.
    Certificate() {
        X509_set_version(made_.get(), X509_VERSION_3);
        X509_set_pubkey(made_.get(), key_.get());
        AddName(X509_get_issuer_name(made_.get()), "C", "CN");
        AddName(X509_get_issuer_name(made_.get()), "O", "Issuer");
        AddName(X509_get_subject_name(made_.get()), "CN", "feed");
        SetTime(X509_getm_notBefore(made_.get()), V_ASN1_UTCTIME, "200102030405Z");
        SetTime(X509_getm_notAfter(made_.get()), V_ASN1_UTCTIME, "300102030405Z");
    }

    // The first -1 lets OpenSSL measure the text, the second appends the entry, so the parts of a
    // name come out in the order of the calls.
    static void AddName(X509_NAME* name, const char* field, const char* text) {
        X509_NAME_add_entry_by_txt(name, field, MBSTRING_ASC, BytesOf(text).data(), -1, -1, 0);
    }
    // Type and characters are set directly, without the checks of ASN1_TIME_set_string, as some
    // cases need a malformed time.
    static void SetTime(ASN1_TIME* time, int type, const char* text) {
        time->type = type;
        ASN1_STRING_set(time, text, -1);
    }
    // Signing comes after the changes, since the signature covers the encoded fields; it also
    // fills in the algorithm that Fields reads.
    Result SaveAndLoad() {
        EXPECT_GT(X509_sign(made_.get(), key_.get(), EVP_sha256()), 0);
        // The call with null gives the length. The second one moves its pointer past the end, so
        // it gets a copy and der keeps the start.
        Buffer der(i2d_X509(made_.get(), nullptr));
        uint8_t* next = der.data();
        i2d_X509(made_.get(), &next);
        platform::ReplaceFile("feed.cer", common::TextOf(der));
        return certificate_.Load(".\\FEED.cer");
    }

    platform::TestFolder folder_;
    OwnedKey key_{EVP_RSA_gen(1024)};
    Owned<X509, X509_free> made_{X509_new()};
    MCertificate certificate_;
    MDateTime notBefore_, notAfter_;
};

TEST_F(Certificate, Fields) {
    SaveAndLoad();
    EXPECT_EQ(certificate_.GetVersion(), 2);
    EXPECT_STREQ(certificate_.GetSignatureAlgorithm().GetBuffer(), "sha256WithRSAEncryption");
    EXPECT_STREQ(certificate_.GetIssuer().GetBuffer(), "/C=CN/O=Issuer");
    EXPECT_STREQ(certificate_.GetSubject().GetBuffer(), "/CN=feed");

    // The key's DER takes exactly 140 bytes, so 139 tests the refusal one byte below. The last
    // line shows that MRsa takes the bytes as they are.
    Buffer key(140), tooSmall(139), cipher(128);
    EXPECT_EQ(certificate_.GetPublicKey(), 140);
    EXPECT_EQ(certificate_.GetPublicKey(tooSmall), kBadArgument);
    EXPECT_EQ(certificate_.GetPublicKey(key), 140);
    EXPECT_EQ(MRsa::PublicEncrypt(Buffer(100), cipher, key), 128);
}

TEST_F(Certificate, SerialNumbers) {
    // The border lies between four bytes and five: 010203 is printed as one number and loses its
    // leading zero, while 010203040A keeps the zero of each byte and gets "00" in front. The 200
    // bytes of the last case must come out uncut.
    const std::pair<std::string, std::string> cases[] = {
        {"0", "0"},
        {"010203", "10203"},
        {"-1A2", "-1A2"},
        {"FFFFFFFE", "FFFFFFFE"},
        {"010203040A", "00010203040a"},
        {"-F10203040A", "(Negative)f10203040a"},
        {std::string(400, 'A'), "00" + std::string(400, 'a')},
    };
    for (const auto& [serial, text] : cases) {
        // From a null pointer BN_hex2bn makes a new number, which is freed below;
        // BN_to_ASN1_INTEGER writes into the certificate's own serial number.
        BIGNUM* number = nullptr;
        BN_hex2bn(&number, serial.c_str());
        BN_to_ASN1_INTEGER(number, X509_get_serialNumber(made_.get()));
        BN_free(number);
        SaveAndLoad();
        EXPECT_EQ(certificate_.GetSerialNumber().GetBuffer(), text);
    }
}

TEST_F(Certificate, Validity) {
    // Days and hours past their end carry over: 30 February 1999, 24:00, is 3 March, and the zone
    // +0100 changes nothing. A lone digit of seconds and a fraction are dropped, but the minutes
    // need both digits. Two-digit years from 50 on belong to the 1900s, so 49 is 2049 and 50 is
    // 1950, both refused.
    const struct {
        int type;
        const char* stored;
        // Null when it is refused.
        const char* expected;
        // Then newer versions of OpenSSL may refuse the whole certificate.
        bool isMalformed = false;
    } cases[] = {
        {V_ASN1_UTCTIME, "371231235959Z", "2037-12-31 23:59:59"},
        {V_ASN1_UTCTIME, "9902302400+0100", "1999-03-03 00:00:00", true},
        {V_ASN1_GENERALIZEDTIME, "201001011200Z", "2010-01-01 12:00:00", true},
        {V_ASN1_GENERALIZEDTIME, "2010010112007Z", "2010-01-01 12:00:00", true},
        {V_ASN1_GENERALIZEDTIME, "20100101120007.5Z", "2010-01-01 12:00:07"},
        {V_ASN1_GENERALIZEDTIME, "20100101120", nullptr, true},
        {V_ASN1_UTCTIME, "1001x1120000Z", nullptr, true},
        {V_ASN1_UTCTIME, "101301120000Z", nullptr, true},
        {V_ASN1_UTCTIME, "100001120000Z", nullptr, true},
        {V_ASN1_UTCTIME, "491231235959Z", nullptr},
        {V_ASN1_UTCTIME, "500101000000Z", nullptr},
    };
    for (const auto& [type, stored, expected, isMalformed] : cases) {
        SetTime(X509_getm_notBefore(made_.get()), type, stored);
        if (Failed(SaveAndLoad())) {
            EXPECT_TRUE(isMalformed) << stored;
            continue;
        }
        // Cleared because the case before may have filled it: a refused notBefore must leave it
        // empty.
        notAfter_.Clear();
        EXPECT_EQ(certificate_.GetValidity(notBefore_, notAfter_), expected ? kSuccess : kBadArgument)
            << stored;
        EXPECT_EQ(notAfter_, expected ? MDateTime(2030, 1, 2, 3, 4, 5) : MDateTime()) << stored;
        if (expected) {
            EXPECT_STREQ(notBefore_.FormatDateTime().GetBuffer(), expected);
        }
    }
}

TEST_F(Certificate, AFailedLoadLeavesNone) {
    // A good load comes first, so that a certificate left over from it would show below.
    SaveAndLoad();
    EXPECT_EQ(certificate_.Load("missing.cer"), platform::kNotFound);
    EXPECT_EQ(certificate_.GetVersion(), kNotInitialised);

    platform::ReplaceFile("text.cer", "no certificate");
    // The mask takes off the top bit and leaves OpenSSL's packed code, from which the library is
    // read.
    EXPECT_EQ(ERR_GET_LIB(certificate_.Load("text.cer") & INT32_MAX), ERR_LIB_ASN1);
    EXPECT_EQ(certificate_.GetValidity(notBefore_, notAfter_), kNotInitialised);
    EXPECT_EQ(certificate_.GetPublicKey(), kNotInitialised);
    for (const MString& text : {certificate_.GetSerialNumber(), certificate_.GetSignatureAlgorithm(),
                                certificate_.GetIssuer(), certificate_.GetSubject()})
        EXPECT_TRUE(text.IsEmpty());
}

}  // namespace
}  // namespace engine
