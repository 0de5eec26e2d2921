/*
 * Reads a DER-encoded X.509 certificate from a file with OpenSSL and gives out its fields as text,
 * dates or bytes. Load comes first and replaces the certificate held before; without one, the
 * getters return an empty text or kNotInitialised. The names, times and key they ask OpenSSL for
 * still belong to the certificate and aren't freed here.
 */
#include "PublicLibrary/EngineLib/UnitCode/Crypto/certificate.h"

#include <cstdlib>

#include "common/text.h"
#include "platform/files.h"

namespace engine {

namespace {

constexpr size_t kMaxText = 8191;
constexpr size_t kMaxSerialAsNumber = 4;
constexpr int kFirstShortYearOf1900 = 50;

common::Bytes ContentOf(const ASN1_STRING* value) {
    return common::BytesOf(ASN1_STRING_get0_data(value), ASN1_STRING_length(value));
}

MString NameText(const X509_NAME* name) {
    // Given no buffer, OpenSSL allocates the line itself, so it is freed here after the text has
    // been copied.
    char* const line = X509_NAME_oneline(name, nullptr, 0);
    const MString text = std::string_view(line ? line : "").substr(0, kMaxText);
    OPENSSL_free(line);
    return text;
}

// YYYYMMDDhhmm or YYMMDDhhmm, then the seconds where there are any.
Result ConvertTime(const ASN1_TIME* stored, MDateTime& converted) {
    const int type = ASN1_STRING_type(stored);
    if (type != V_ASN1_GENERALIZEDTIME && type != V_ASN1_UTCTIME) return kBadArgument;
    const size_t yearDigits = type == V_ASN1_UTCTIME ? 2 : 4;
    const std::string_view text = common::TextOf(ContentOf(stored));
    const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789"));
    // The date, hour and minute must be there: 10 digits with a short year, 12 with a long one.
    if (digits.size() < yearDigits + 8) return kBadArgument;

    const auto field = [&](size_t index) {
        const std::string_view pair = digits.substr(yearDigits + 2 * index, 2);
        // Without seconds, the fifth pair starts exactly at the end of the digits, comes out empty
        // and counts as 0.
        return pair.size() == 2 ? common::ParseInt(pair) : 0;
    };
    int year = common::ParseInt(digits.substr(0, yearDigits));
    // A short year of 49 means 2049, and 50 means 1950.
    if (type == V_ASN1_UTCTIME) year += year < kFirstShortYearOf1900 ? 2000 : 1900;
    const common::CalendarTime time{year, field(0), field(1), field(2), field(3), field(4)};
    const int32_t seconds = common::Seconds32Of(time);
    if (time.month < 1 || time.month > 12 || seconds < 0) return kBadArgument;
    converted = MDateTime(seconds);
    return kSuccess;
}

}  // namespace

Result MCertificate::Load(const MString& path) {
    Free();
    std::string content;
    if (const Result read = platform::ReadFile(path, content); Failed(read)) return read;
    const OpenSslErrors errors;
    // d2i_X509 moves the pointer it is given, so it gets one of its own.
    const uint8_t* der = common::BytesOf(content).data();
    certificate_.reset(d2i_X509(nullptr, &der, std::ssize(content)));
    return certificate_ ? kSuccess : errors.First();
}

Result MCertificate::GetVersion() const {
    // OpenSSL counts from zero: a version 3 certificate gives 2.
    return certificate_ ? static_cast<Result>(X509_get_version(certificate_.get())) : kNotInitialised;
}

MString MCertificate::GetSerialNumber() const {
    if (!certificate_) return {};
    const ASN1_INTEGER* serial = X509_get0_serialNumber(certificate_.get());
    const bool negative = ASN1_STRING_type(serial) == V_ASN1_NEG_INTEGER;
    const common::Bytes magnitude = ContentOf(serial);
    // Up to four bytes are written as a number, so 0x0A1B gives "A1B" and minus 26 gives "-1A".
    // Longer serials are written byte by byte behind a prefix.
    if (magnitude.size() > kMaxSerialAsNumber)
        return (negative ? "(Negative)" : "00") + common::ToLower(common::ToHex(magnitude));
    return MString::FormatString("%s%lX", negative ? "-" : "", std::abs(ASN1_INTEGER_get(serial)));
}

MString MCertificate::GetSignatureAlgorithm() const {
    if (!certificate_) return {};
    const ASN1_OBJECT* algorithm = nullptr;
    X509_ALGOR_get0(&algorithm, nullptr, nullptr, X509_get0_tbs_sigalg(certificate_.get()));
    char text[kMaxText + 1];
    return i2t_ASN1_OBJECT(text, sizeof(text), algorithm) > 0 ? text : "";
}

MString MCertificate::GetIssuer() const {
    return certificate_ ? NameText(X509_get_issuer_name(certificate_.get())) : MString();
}

MString MCertificate::GetSubject() const {
    return certificate_ ? NameText(X509_get_subject_name(certificate_.get())) : MString();
}

Result MCertificate::GetValidity(MDateTime& notBefore, MDateTime& notAfter) const {
    if (!certificate_) return kNotInitialised;
    const Result first = ConvertTime(X509_get0_notBefore(certificate_.get()), notBefore);
    // notBefore is already written when notAfter turns out to be unusable.
    return Failed(first) ? first : ConvertTime(X509_get0_notAfter(certificate_.get()), notAfter);
}

Result MCertificate::GetPublicKey(common::MutableBytes out) const {
    if (!certificate_) return kNotInitialised;
    const OpenSslErrors errors;
    const EVP_PKEY* key = X509_get0_pubkey(certificate_.get());
    const int length = key ? i2d_PublicKey(key, nullptr) : 0;
    if (length <= 0) return errors.First();
    // A null buffer asks for the length alone, so a caller can call twice and allocate in between.
    if (!out.data()) return length;
    if (std::ssize(out) < length) return kBadArgument;
    uint8_t* next = out.data();
    return i2d_PublicKey(key, &next) == length ? length : errors.First();
}

}  // namespace engine
